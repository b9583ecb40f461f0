namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that the backend has given a user a seat in a match. Only the backend knows whether
/// the user still has the seat. The token can't open a voice channel, since no channel is named "seat".
/// </summary>
public static class SeatToken
{
    public static string Create(string password, Guid match, string userId) => Signature.Of(Text(match, userId), password);

    public static bool IsValid(string token, string password, Guid match, string userId) =>
        Signature.IsValid(token, Text(match, userId), password);

    private static string Text(Guid match, string userId) => $"seat\n{match}\n{userId}";
}
