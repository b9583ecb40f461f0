using System.Globalization;

namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that the backend lets somebody talk in a channel. Both know the same password, and nobody else can make such a
/// token. Nobody can take one back either, so it soon ends.
/// </summary>
public static class VoiceToken
{
    /// <summary>For how long one is good.</summary>
    public const int Seconds = 300;

    public static string Create(string password, string channel, uint uid, DateTimeOffset now)
    {
        var end = now.ToUnixTimeSeconds() + Seconds;
        return $"{end}.{Signature.Of(Text(channel, uid, end), password)}";
    }

    /// <summary>When it ends; null if the backend has made no such token.</summary>
    public static DateTimeOffset? GetEnd(string token, string password, string channel, uint uid) =>
        token.Split('.', 2) is [var text, var signature]
        && long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var end)
        && Signature.IsValid(signature, Text(channel, uid, end), password)
            ? DateTimeOffset.FromUnixTimeSeconds(end)
            : null;

    private static string Text(string channel, uint uid, long end) => $"{channel}\n{uid}\n{end}";
}
