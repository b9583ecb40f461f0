using System.Globalization;

namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that a user may talk in a voice channel. Only the backend and its game servers know
/// the password, so only they can make one. It can't be revoked, so it expires soon.
/// </summary>
public static class VoiceToken
{
    /// <summary>The seconds for which a token is valid.</summary>
    public const int Seconds = 300;

    public static string Create(string password, string channel, uint uid, DateTimeOffset now)
    {
        var end = now.ToUnixTimeSeconds() + Seconds;
        return $"{end}.{Signature.Of(Text(channel, uid, end), password)}";
    }

    /// <summary>The time at which the token expires; null if the backend hasn't made it.</summary>
    public static DateTimeOffset? GetEnd(string token, string password, string channel, uint uid) =>
        token.Split('.', 2) is [var text, var signature]
        && long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var end)
        && Signature.IsValid(signature, Text(channel, uid, end), password)
            ? DateTimeOffset.FromUnixTimeSeconds(end)
            : null;

    private static string Text(string channel, uint uid, long end) => $"{channel}\n{uid}\n{end}";
}
