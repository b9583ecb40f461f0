using System.Security.Cryptography;
using Dapper;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// The profile pictures of users, which only their friends see. Each has an address of its own, so that apps can keep what they have
/// loaded. The address can't be guessed.
/// </summary>
internal static class Pictures
{
    /// <summary>The largest form in which a picture is sent.</summary>
    public const int LargestForm = LargestSize + 10_000;

    private const int LargestSize = 5 * 1024 * 1024;
    private const string Place = ZorvikService.PicturePath + "/";

    private static Refusal Refused => new("PICTURE_REFUSED", "A picture is a JPEG or PNG file of at most 5 MB and 2 million pixels.");

    public static AssetDTO? Of(Call call, long userId)
    {
        var (id, secret, size) = call.Data.QuerySingleOrDefault<(long, string, long)>(
            "SELECT id, secret, length(content) FROM picture WHERE user_id = @userId", new { userId });
        return id == 0 ? null : new AssetDTO { MediaId = id, Url = $"{call.Request.BasePath}{Place}{id}-{secret}", SizeInBytes = size };
    }

    /// <summary>Refuses a picture before it is read, if it is too large, or if too many have come.</summary>
    public static void Expect(Call call, long? length)
    {
        if (length > LargestForm)
            throw Refused;
        if (!call.Request.HasRoom())
            throw Refusal.Busy;
        call.Count(Limit.BytesOfPictures, (int)(length ?? LargestForm));
    }

    public static void Set(Call call, long userId, byte[] content)
    {
        if (content.Length > LargestSize || PictureFile.Read(content) is not (var type, > 0 and <= ProfilePhoto.MostPixels))
            throw Refused;
        call.Data.Execute(
            "INSERT OR REPLACE INTO picture (user_id, secret, type, content) VALUES (@userId, @Secret, @type, @content)",
            new { userId, Secret = RandomNumberGenerator.GetHexString(32), type, content });
    }

    public static void Remove(Call call, long userId) => call.Data.Execute("DELETE FROM picture WHERE user_id = @userId", new { userId });

    /// <summary>The picture, if the request is for one.</summary>
    public static Reply? Answer(Call call)
    {
        var target = call.Request.Target;
        if (call.Request.Method != HttpMethod.Get || !target.StartsWith(Place, StringComparison.Ordinal))
            return null;
        if (!call.Request.HasRoom())
            throw Refusal.Busy;
        var (type, content) = call.Data.QuerySingleOrDefault<(string?, byte[])>(
            "SELECT type, content FROM picture WHERE id = @Id AND @Name = id || '-' || secret",
            new { Id = target[Place.Length..].Split('-')[0], Name = target[Place.Length..] });
        return type is null ? null : new Reply(200, type, content);
    }
}
