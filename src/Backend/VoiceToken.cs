using System.Globalization;

namespace Tavorin.Zorvik.Backend;

/// <summary>What a token allows a user in a voice channel.</summary>
/// <param name="End">The time at which the token expires.</param>
/// <param name="PictureRate">How many kilobits of pictures the user may send in a second; 0 if the user can't be seen, and sees nobody.</param>
public readonly record struct VoiceRights(DateTimeOffset End, int PictureRate);

/// <summary>
/// Proves to a game server that a user may talk in a voice channel. Only the backend and its game servers know
/// the password, so only they can make one. It can't be revoked, so it expires soon.
/// </summary>
public static class VoiceToken
{
    /// <summary>The seconds for which a token is valid.</summary>
    public const int Seconds = 300;

    public static string Create(string password, string channel, uint uid, DateTimeOffset now, int pictureRate = 0)
    {
        var end = now.ToUnixTimeSeconds() + Seconds;
        var rights = pictureRate > 0 ? $"{end}-{pictureRate}" : $"{end}";
        return $"{rights}.{Signature.Of(Text(channel, uid, rights), password)}";
    }

    /// <summary>The rights that the backend has given with this token; null if it hasn't made it.</summary>
    public static VoiceRights? Read(string token, string password, string channel, uint uid) =>
        token.Split('.', 2) is [var rights, var signature]
        && Signature.IsValid(signature, Text(channel, uid, rights), password)
        && rights.Split('-') is [var end, .. var pictures]
        && Number(end) is { } seconds
            ? new VoiceRights(DateTimeOffset.FromUnixTimeSeconds(seconds), (int)(Number(pictures.FirstOrDefault("0")) ?? 0))
            : null;

    private static string Text(string channel, uint uid, string rights) => $"{channel}\n{uid}\n{rights}";

    private static long? Number(string digits) =>
        long.TryParse(digits, NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : null;
}
