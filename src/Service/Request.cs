namespace Tavorin.Zorvik.Service;

/// <summary>A request, over HTTP or within an app.</summary>
/// <param name="Method">The HTTP method.</param>
/// <param name="Server">Scheme, host and port, as the sender knows them.</param>
/// <param name="Path">The path, still escaped.</param>
/// <param name="Authorization">The value of the header "Authorization".</param>
/// <param name="ContentType">The content type of the body.</param>
/// <param name="Body">Empty if there is none.</param>
public sealed record Request(HttpMethod Method, string Server, string Path, string? Authorization, string? ContentType, byte[] Body)
{
    /// <summary>The network address of the sender; null within an app.</summary>
    public string? Sender { get; init; }

    /// <summary>Is told of the user who has sent the request, if the user has proved it.</summary>
    public Action<long> Admitted { get; init; } = _ => { };

    /// <summary>Whether it comes from an app on the server's machine, and not through a proxy there.</summary>
    public bool IsFromHere { get; init; }

    /// <summary>The query after the path, with its "?" and still escaped.</summary>
    public string Query { get; init; } = "";

    /// <summary>The value of the header <see cref="Configuration.FriendLinkHeader"/>.</summary>
    public string? FriendLink { get; init; }

    /// <summary>Whether it comes with a name and a password in place of a token.</summary>
    internal bool HasPassword => Authorization?.StartsWith("Basic ", StringComparison.OrdinalIgnoreCase) == true;

    /// <summary>Whether it changes nothing in the database. That is so for every GET, except those for tokens and codes.</summary>
    internal bool OnlyReads => Method == HttpMethod.Get && !Target.StartsWith("/auth/", StringComparison.Ordinal);

    internal string BasePath => Server + ZorvikRemoteConfig.ServicePath;

    /// <summary>The path below that of the service; empty if the request is not for it.</summary>
    internal string Target => Path.StartsWith(ZorvikRemoteConfig.ServicePath + "/", StringComparison.Ordinal)
        ? Path[ZorvikRemoteConfig.ServicePath.Length..]
        : "";
}

public sealed record Reply(int Status, string ContentType, byte[] Body)
{
    /// <summary>In bytes. A larger piece would be copied as a whole before the device has read any of it.</summary>
    public const int LargestPiece = 16 * 1024;

    /// <summary>What is sent, piece by piece. A photo has no other body: each piece is read when the device has received the last.</summary>
    public IAsyncEnumerable<ReadOnlyMemory<byte>> Pieces { get; init; } = Cut(Body).ToAsyncEnumerable();

    /// <summary>The number of bytes in all pieces.</summary>
    public long Length { get; init; } = Body.Length;

    private static IEnumerable<ReadOnlyMemory<byte>> Cut(byte[] body)
    {
        for (var start = 0; start < body.Length; start += LargestPiece)
            yield return body.AsMemory(start, Math.Min(LargestPiece, body.Length - start));
    }

    /// <summary>How many bytes of it are in the memory at a time.</summary>
    public long Kept { get; init; } = Body.Length;

    internal static Reply Json(int status, object? value) => new(status, "application/json", value is null ? [] : RecordJson.Write(value));
}
