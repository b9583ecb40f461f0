using Dapper;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>Where a user is told of events: on each device whose push token came along with a request of theirs.</summary>
internal static class Devices
{
    /// <summary>Their tokens, in a statement about "@userId".</summary>
    public const string OfUser = "SELECT token FROM device JOIN session ON session.id = session_id WHERE user_id = @userId";

    /// <summary>The name of a device in the <see cref="EventHub"/>.</summary>
    public static string NameOf(string pushToken) => Convert.ToHexString(Sessions.Digest(pushToken));

    /// <summary>
    /// From now on the device belongs to whoever sent the request, until they sign out there. What it has missed goes with whom it was for.
    /// Each session is on one device: whatever that was called before, it is no more.
    /// </summary>
    public static void Add(Call call, string? pushToken)
    {
        if (string.IsNullOrEmpty(pushToken) || Sessions.Of(call) is not { } session)
            return;
        call.Data.Execute(
            """
            DELETE FROM device WHERE token = @Token AND session_id <> @session OR session_id = @session AND token <> @Token;
            INSERT OR IGNORE INTO device (token, session_id) VALUES (@Token, @session)
            """,
            new { Token = Sessions.Digest(pushToken), session });
    }

    public static IReadOnlyList<string> Of(Call call, long userId) =>
        [.. call.Data.Query<byte[]>(OfUser, new { userId }).Select(Convert.ToHexString)];
}
