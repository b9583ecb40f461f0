namespace Tavorin.Zorvik.Service;

/// <summary>A request, through whichever door it came.</summary>
/// <param name="Method">The HTTP method.</param>
/// <param name="Server">Scheme, host and port, as the asker knows them.</param>
/// <param name="Path">The path, still escaped.</param>
/// <param name="Authorization">What the header of this name says.</param>
/// <param name="ContentType">That of the body.</param>
/// <param name="Body">Empty if there is none.</param>
public sealed record Request(HttpMethod Method, string Server, string Path, string? Authorization, string? ContentType, byte[] Body)
{
    /// <summary>The network address that it comes from; none within the app.</summary>
    public string? Sender { get; init; }

    /// <summary>What <see cref="Configuration.FriendLinkHeader"/> says.</summary>
    public string? FriendLink { get; init; }

    /// <summary>Whether it comes with a name and a password in place of a token.</summary>
    internal bool HasPassword => Authorization?.StartsWith("Basic ", StringComparison.OrdinalIgnoreCase) == true;

    internal string BasePath => Server + ZorvikRemoteConfig.ServicePath;

    /// <summary>The path below that of the service; empty if the request is not for it.</summary>
    internal string Target => Path.StartsWith(ZorvikRemoteConfig.ServicePath + "/", StringComparison.Ordinal)
        ? Path[ZorvikRemoteConfig.ServicePath.Length..]
        : "";
}

public sealed record Reply(int Status, string ContentType, byte[] Body)
{
    internal static Reply Json(int status, object? value) => new(status, "application/json", value is null ? [] : RecordJson.Write(value));
}
