namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Proves to a game server that the backend has seated a user in a match. Whether he still sits there is for the backend to say. It opens
/// nothing else: no channel to talk in is called a seat.
/// </summary>
public static class SeatToken
{
    public static string Create(string password, Guid match, string userId) => Signature.Of(Text(match, userId), password);

    public static bool IsValid(string token, string password, Guid match, string userId) =>
        Signature.IsValid(token, Text(match, userId), password);

    private static string Text(Guid match, string userId) => $"seat\n{match}\n{userId}";
}
