using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices on which a user receives events. A request that contains a push token registers its device.</summary>
internal static class Devices
{
    /// <summary>An SQL query for the tokens of the devices of "@userId".</summary>
    public const string OfUser = "SELECT token FROM device JOIN session ON session.id = session_id WHERE user_id = @userId";

    /// <summary>The name of a device in the <see cref="EventHub"/>.</summary>
    public static string NameOf(string pushToken) => Convert.ToHexString(Sessions.Digest(pushToken));

    /// <summary>
    /// Registers a device for the user who sent the request, until the user signs out there. If it was another user's, the events that
    /// it has missed are deleted. A session has one device, so a new token replaces the old one.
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

    /// <summary>The user who is signed in on a device; null if there is none.</summary>
    public static long? FindUser(DbConnection data, string pushToken) => data.ExecuteScalar<long?>(
        "SELECT user_id FROM device JOIN session ON session.id = session_id WHERE token = @Token", new { Token = Sessions.Digest(pushToken) });

    public static IReadOnlyList<string> Of(Call call, long userId) =>
        [.. call.Data.Query<byte[]>(OfUser, new { userId }).Select(Convert.ToHexString)];
}
