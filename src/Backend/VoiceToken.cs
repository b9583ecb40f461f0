using System.Globalization;

namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that the backend lets somebody talk in a channel, until some time. Both know the same password, and
/// nobody else can make such a token.
/// </summary>
public static class VoiceToken
{
    public static string Create(string password, string channel, uint uid, DateTimeOffset end) =>
        $"{end.ToUnixTimeSeconds()}.{Signature.Of(Text(channel, uid, end.ToUnixTimeSeconds()), password)}";

    public static bool IsValid(string token, string password, string channel, uint uid, DateTimeOffset now) =>
        token.Split('.', 2) is [var text, var signature]
        && long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var end)
        && Signature.IsValid(signature, Text(channel, uid, end), password)
        && now.ToUnixTimeSeconds() < end;

    private static string Text(string channel, uint uid, long end) => $"{channel}\n{uid}\n{end}";
}
