using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Dapper;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// The sessions of users on their devices. A session has one refresh token, and access tokens that soon expire. A guest has nothing else
/// to sign in with, so a guest's session never ends.
/// </summary>
internal static class Sessions
{
    private const int DaysUnused = 90;

    /// <summary>The most sessions of a user, and the most access tokens of a session. With one more, the oldest ends.</summary>
    private const int MostSessions = 100, MostTokens = 10;

    /// <param name="call">The request.</param>
    /// <param name="userId">Null for a game server.</param>
    public static Oauth2TokensDTO Begin(Call call, long? userId)
    {
        call.Data.Execute(
            $"""
            DELETE FROM session WHERE user_id IS @userId AND used_at < @Oldest;
            DELETE FROM session WHERE id IN (
                SELECT id FROM session WHERE user_id = @userId ORDER BY used_at DESC, id DESC LIMIT -1 OFFSET {MostSessions - 1})
            """,
            new { userId, Oldest = Oldest(call) });
        var refreshToken = NewToken();
        var session = call.Data.ExecuteScalar<long>(
            "INSERT INTO session (user_id, refresh_token, used_at) VALUES (@userId, @Token, @Now) RETURNING id",
            new { userId, Token = Digest(refreshToken), call.Now });
        return new Oauth2TokensDTO { AccessToken = NewAccessToken(call, session, userId), RefreshToken = refreshToken };
    }

    /// <summary>
    /// Gives a new access token. The refresh token stays as it is, because the reply may get lost, and the app must not be locked out then.
    /// </summary>
    public static Oauth2TokensDTO Renew(Call call, RefreshTokensDTO tokens)
    {
        var (session, userId) = call.Data.QuerySingleOrDefault<(long, long?)>(
            """
            UPDATE session SET used_at = @Now
            WHERE refresh_token = @Token
                AND (used_at >= @Oldest OR EXISTS (SELECT 1 FROM user WHERE user.id = user_id AND email IS NULL))
            RETURNING id, user_id
            """,
            new { call.Now, Token = Digest(tokens.RefreshToken ?? ""), Oldest = Oldest(call) });
        if (session == 0)
            throw Refusal.Unauthorized;
        call.Data.Execute(
            $"""
            DELETE FROM access_token WHERE session_id = @session AND expires_at <= @Now;
            DELETE FROM access_token WHERE token IN (
                SELECT token FROM access_token WHERE session_id = @session ORDER BY expires_at DESC LIMIT -1 OFFSET {MostTokens - 1})
            """,
            new { session, call.Now });
        var refreshToken = tokens.RefreshToken;
        if (tokens.InvalidateToken)
        {
            refreshToken = NewToken();
            call.Data.Execute(
                "UPDATE session SET refresh_token = @Token WHERE id = @session", new { session, Token = Digest(refreshToken) });
        }
        return new Oauth2TokensDTO { AccessToken = NewAccessToken(call, session, userId), RefreshToken = refreshToken };
    }

    /// <summary>
    /// Ends the session of the request, even if its token has expired. A guest's refresh token remains, because a guest has no password.
    /// </summary>
    public static void End(Call call)
    {
        var session = Of(call);
        // The user leaves the room, so that the others don't wait.
        if (call.Data.ExecuteScalar<long?>(
            "SELECT user_id FROM player JOIN device ON token = device WHERE present AND session_id = @session", new { session }) is { } seated)
            Rooms.Leave(call, seated);
        if (call.Data.ExecuteScalar<long?>("SELECT user_id FROM session WHERE id = @session", new { session }) is { } user)
            call.Presence.Left(user, call.Token);
        call.Data.Execute(
            """
            DELETE FROM access_token WHERE session_id = @session;
            DELETE FROM device WHERE session_id = @session;
            DELETE FROM session WHERE id = @session AND NOT EXISTS (SELECT 1 FROM user WHERE user.id = user_id AND email IS NULL)
            """,
            new { session });
    }

    /// <summary>The session of the request; null if it comes with a name and a password in place of a token.</summary>
    public static long? Of(Call call) => call.Data.ExecuteScalar<long?>(
        "SELECT session_id FROM access_token WHERE token = @Token", new { Token = Digest(call.Token ?? "") });

    /// <summary>
    /// Gives new tokens to a guest who has just registered. The old ones end with the first request of the new ones that does more than read.
    /// They don't end at once, because the reply may get lost, and the app must not be locked out then.
    /// </summary>
    public static Oauth2TokensDTO BeginAnew(Call call)
    {
        call.Data.Execute("UPDATE session SET outdated = 1 WHERE user_id = @UserId", new { call.UserId });
        return Begin(call, call.UserId);
    }

    /// <summary>Ends all sessions of a user but that of the request.</summary>
    public static void EndOthers(Call call, long userId) => call.Data.Execute(
        "DELETE FROM session WHERE user_id = @userId AND id IS NOT @own", new { userId, own = Of(call) });

    /// <summary>
    /// Makes all game servers sign in again. Their password may have been changed since, and a game server with the old one lets no user in.
    /// </summary>
    public static void EndThoseOfGameServers(Call call) => call.Data.Execute("DELETE FROM session WHERE user_id IS NULL");

    /// <summary>Finds the user who sent the request, by a token or by name and password; null if there is none.</summary>
    public static long? FindUser(Call call) => call.Basic is { } given
        ? given.Split(':', 2) is [var email, var password] ? Prove(call, email, password).Id : null
        : FindByToken(call);

    public static long? FindByToken(Call call)
    {
        var (userId, hasOutdated) = call.DataBefore.QueryFirstOrDefault<(long?, bool)>(
            $"""
            SELECT user_id, NOT outdated AND EXISTS (SELECT 1 FROM session old WHERE old.user_id = session.user_id AND old.outdated)
            {FromTokens}
            """,
            Given(call));
        if (hasOutdated && !call.Request.OnlyReads)
            call.Data.Execute("DELETE FROM session WHERE user_id = @userId AND outdated", new { userId });
        return userId;
    }

    public static bool IsGameServer(Call call) =>
        call.DataBefore.ExecuteScalar<long>($"SELECT COUNT(*) {FromTokens} AND user_id IS NULL", Given(call)) > 0;

    /// <summary>Finds a user by address and password. A wrong address takes as long as a wrong password.</summary>
    public static User Prove(Call call, string? email, string? password)
    {
        call.Count(Limit.Passwords);
        // Keyboards that complete an address add a space, which the user doesn't see.
        email = email?.Trim();
        var user = call.DataBefore.QuerySingleOrDefault<User>("SELECT * FROM user WHERE email = @email", new { email });
        // The stored password stands for the account, so that the count begins anew with a new password.
        var (account, network) = (user?.Password ?? email?.ToUpperInvariant() ?? "", call.Request.Sender);
        var slips = new Use(Limit.WrongPasswordsForOne, $"{account} {network}");
        Guess(
            call, () => call.Passwords.IsRight(password ?? "", user?.Password),
            new(Limit.WrongPasswords, network), slips,
            // Strangers who guess this user's password don't lock the user out of familiar networks.
            new(Limit.WrongPasswordsForOneFromAll, IsFamiliar(call, user?.Id) ? null : account));
        call.Usage.Forget(slips);
        return user!;
    }

    /// <summary>
    /// Refuses the request if the password that <see cref="Prove"/> has checked was replaced before the transaction. Otherwise, a new password
    /// wouldn't lock out a stranger who signs in with the old one at the same moment.
    /// </summary>
    public static void ProveStill(Call call, User user)
    {
        if (call.Data.ExecuteScalar<string?>("SELECT password FROM user WHERE id = @Id", new { user.Id }) != user.Password)
            throw Refusal.WrongCredentials;
    }

    /// <summary>
    /// Refuses the request unless it comes with the password of game servers. A game server that has a wrong one tries again and again. That
    /// doesn't keep the users in its network from signing in.
    /// </summary>
    public static void ProveGameServer(Call call)
    {
        var isRight = call.Settings.GameServer is { Length: > 0 } known
            && CryptographicOperations.FixedTimeEquals(Digest(known), Digest(call.Basic ?? ""));
        if (!isRight && call.Usage.TryTake(new Use(Limit.Complaints, "game servers")))
            Log.Warning($"A game server was refused: its ZORVIK_GAMESERVER is not the same as here.");
        Guess(call, () => isRight, new Use(Limit.WrongPasswordsOfGameServers, call.Request.Sender));
    }

    /// <summary>Whether a user has lately used the network address of the request.</summary>
    public static bool IsFamiliar(Call call, long? userId) => call.DataBefore.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM familiar_address WHERE user_id = @userId AND address = @Address AND used_at >= @Oldest)",
        new { userId, Address = AddressOf(call), Oldest = Oldest(call) });

    /// <summary>Notes that a user has used the network address of the request.</summary>
    public static void NoteAddress(Call call, long userId) => call.Data.Execute(
        "INSERT OR REPLACE INTO familiar_address (user_id, address, used_at) VALUES (@userId, @Address, @Now)",
        new { userId, Address = AddressOf(call), call.Now });

    /// <summary>The network address that a user has used last, in the form in which it is stored.</summary>
    public static string? LastAddress(Call call, long userId) => call.Data.ExecuteScalar<string?>(
        "SELECT hex(address) FROM familiar_address WHERE user_id = @userId ORDER BY used_at DESC", new { userId });

    /// <summary>Deletes the sessions and the network addresses that some users have not used for long. A guest's session stays.</summary>
    public static void ForgetUnused(Call call, long firstUser, long lastUser) => call.Data.Execute(
        """
        DELETE FROM familiar_address WHERE user_id BETWEEN @firstUser AND @lastUser AND used_at < @Oldest;
        DELETE FROM session WHERE user_id BETWEEN @firstUser AND @lastUser AND used_at < @Oldest
            AND EXISTS (SELECT 1 FROM user WHERE user.id = user_id AND email IS NOT NULL)
        """,
        new { firstUser, lastUser, Oldest = Oldest(call) });

    /// <summary>The form in which a token or a code is stored.</summary>
    public static byte[] Digest(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));

    /// <summary>Counts a guess as wrong until it proves right, because many guesses may be checked at the same time.</summary>
    private static void Guess(Call call, Func<bool> isRight, params Use[] uses)
    {
        if (!call.Usage.TryTake(uses))
            throw new Refusal("TOO_MANY_TRIES", "Too many passwords were wrong. Try again in a minute.");
        if (!isRight())
            throw Refusal.WrongCredentials;
        call.Usage.GiveBack(uses);
    }

    private const string FromTokens =
        "FROM access_token JOIN session ON session.id = session_id WHERE token = @Token AND expires_at > @Now";

    private static object Given(Call call) => new { Token = Digest(call.Token ?? ""), call.Now };

    /// <summary>Sessions and network addresses that were last used before this time no longer count.</summary>
    private static long Oldest(Call call) => call.Settings.IsWithinApp ? 0 : call.Now - (DaysUnused * 24 * 3600);

    private static byte[] AddressOf(Call call) => Digest(call.Request.Sender ?? "");

    private static string NewToken() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(32));

    private static string NewAccessToken(Call call, long session, long? userId)
    {
        var token = NewToken();
        call.Data.Execute(
            "INSERT INTO access_token (token, session_id, expires_at) VALUES (@Token, @session, @ExpiresAt)",
            new { Token = Digest(token), session, ExpiresAt = call.Now + (long)call.Settings.AccessTokenLife.TotalSeconds });
        if (userId is { } user)
            NoteAddress(call, user);
        return token;
    }
}
