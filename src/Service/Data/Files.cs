using System.Collections.Concurrent;
using System.Security.Cryptography;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Texts and pictures that come with the program, for apps to load.</summary>
internal static class Files
{
    private const string Place = "/file/";

    /// <summary>The size of each file that apps were told of, and a number that changes with its content.</summary>
    private static readonly ConcurrentDictionary<string, (uint Id, int Size)?> Known = new();

    /// <summary>Null if there is no such file.</summary>
    public static AssetDTO? Asset(Call call, string name) => Known.GetOrAdd(name, Measure) is not var (id, size) ? null : new AssetDTO
    {
        MediaId = id,
        // Apps keep what they have loaded from an address, so a changed file needs a new address.
        Url = $"{AddressOf(call, name)}?{id}",
        SizeInBytes = size,
    };

    public static string AddressOf(Call call, string name) => call.Request.BasePath + Place + name;

    /// <summary>The file, if the request is for one.</summary>
    public static Reply? Answer(Call call)
    {
        var target = call.Request.Target;
        return call.Request.Method == HttpMethod.Get && target.StartsWith(Place, StringComparison.Ordinal)
            && Find(target[Place.Length..]) is { } file
            ? new Reply(200, TypeOf(file), Packaged.Bytes(file))
            : null;
    }

    private static string TypeOf(string file) =>
        Path.GetExtension(file) switch { ".jpg" => "image/jpeg", ".png" => "image/png", _ => "text/markdown" };

    private static (uint Id, int Size)? Measure(string name)
    {
        if (Find(name) is not { } file)
            return null;
        var content = Packaged.Bytes(file);
        return (BitConverter.ToUInt32(SHA256.HashData(content)), content.Length);
    }

    private static string? Find(string name) =>
        new[] { $"service/games/{name}", $"service/avatars/{name}", $"legal/{name}" }.FirstOrDefault(Packaged.Has);
}
