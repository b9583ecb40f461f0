using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that the backend lets somebody talk in a channel, until some time. Both know the same password, and
/// nobody else can make such a token.
/// </summary>
public static class VoiceToken
{
    public static string Create(string password, string channel, uint uid, DateTimeOffset end) =>
        $"{end.ToUnixTimeSeconds()}.{Sign(password, channel, uid, end.ToUnixTimeSeconds())}";

    public static bool IsValid(string token, string password, string channel, uint uid, DateTimeOffset now) =>
        token.Split('.', 2) is [var text, var signature]
        && long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var end)
        && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(signature), Encoding.UTF8.GetBytes(Sign(password, channel, uid, end)))
        && now.ToUnixTimeSeconds() < end;

    private static string Sign(string password, string channel, uint uid, long end) => Base64Url.EncodeToString(
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(password), Encoding.UTF8.GetBytes($"{channel}\n{uid}\n{end}")));
}
