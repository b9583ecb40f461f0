/*
 * Runs Tables.Update on the database file of an in-process service through a second connection,
 * then checks by API calls what the service makes of the result. Change plays the part of the next
 * schema version, so a test can apply any SQL as an update. The ranking test instead feeds the
 * packaged scripts up to a fixed version and fills the tables before its first request.
 */
using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Data;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>A new version changes the tables of a database that is in use.</summary>
public sealed class TablesTests
{
    /// <summary>Rebuilds a table as SQLite recommends it. Sessions refer to users, and access tokens are deleted with their session.</summary>
    private const string Rebuild = """
        CREATE TABLE new_session (
            id INTEGER PRIMARY KEY,
            user_id INTEGER REFERENCES user,
            refresh_token BLOB NOT NULL UNIQUE,
            used_at INTEGER NOT NULL CHECK (used_at > 0),
            outdated INTEGER NOT NULL DEFAULT 0
        ) STRICT;
        INSERT INTO new_session SELECT id, user_id, refresh_token, used_at, outdated FROM session;
        DROP TABLE session;
        ALTER TABLE new_session RENAME TO session;
        CREATE INDEX session_by_user ON session (user_id);
        """;

    [Fact]
    public async Task A_table_can_be_rebuilt_and_rows_that_refer_to_it_stay()
    {
        await using var service = await TestService.Start(Door.InProcess);
        var guest = await service.Person();
        using (var database = service.OpenDatabase())
        {
            Change(database, Rebuild);
            // The delete fails only while foreign keys are enforced, so this shows that they are
            // enforced on this connection after the rebuild.
            Assert.Throws<SqliteException>(() => database.Execute("DELETE FROM user"));
        }

        Assert.Equal(guest.Id, (await guest.App.Call(UserApi.GetCurrentUser)).UserId);
        // A client whose access token is gone can get a new one with its refresh token, so the
        // call above could succeed regardless. Only the absence of a 401 shows that dropping the
        // old session table left the access tokens in place.
        Assert.DoesNotContain(service.Wire, line => line.Contains("401"));
    }

    [Fact]
    public async Task A_change_that_deletes_referenced_rows_is_undone()
    {
        await using var service = await TestService.Start(Door.InProcess);
        var guest = await service.Person();
        using (var database = service.OpenDatabase())
        {
            Assert.Contains("access_token to session", Assert.Throws<IOException>(() => Change(database, "DELETE FROM session")).Message);
            // Rows that were missing before the change don't prevent it.
            database.Execute("PRAGMA foreign_keys = OFF; INSERT INTO friend VALUES (1, 2)");
            // Passes although the friend row was inserted with foreign keys off.
            Change(database, Rebuild);
        }
        Assert.Equal(guest.Id, (await guest.App.Call(UserApi.GetCurrentUser)).UserId);
    }

    [Fact]
    public async Task Places_in_the_rankings_are_right_in_a_database_of_an_older_version_and_after_each_change()
    {
        await using var service = await TestService.Start(Door.InProcess);
        using var database = service.OpenDatabase();
        // Null from version 16 on withholds the later scripts.
        Tables.Update(database, version => version <= 15 ? Packaged.Text($"service/schema/{version}.sql") : null);
        database.Execute(
            """
            INSERT INTO user (id, hash, preferences, hard_coins, created_at) SELECT value, value, '{}', 0, 9999999999 FROM json_each('[1, 2, 3, 4]');
            INSERT INTO rating (game_id, user_id, rating, ranked) SELECT 14, id, 400 + id % 2, 1 FROM user
            """);
        // Users 1 and 3 have 401, users 2 and 4 have 400. Equal ratings share a place and the next
        // one is skipped: 1, 3, 1, 3.
        Assert.Equal([1, 3, 1, 3], await Places());
        database.Execute("UPDATE rating SET rating = 500 WHERE user_id = 4");
        Assert.Equal([2, 4, 2, 1], await Places());
        database.Execute("UPDATE rating SET ranked = 0 WHERE user_id = 1");
        // An unranked user gets -1 and no longer counts for the others, so user 3 rises to 2 and
        // user 2 to 3.
        Assert.Equal([-1, 3, 2, 1], await Places());
        database.Execute("DELETE FROM rating WHERE user_id = 4");
        Assert.Equal([-1, 2, 1, null], await Places());
        database.Execute("INSERT INTO rating (game_id, user_id, rating, ranked) VALUES (14, 4, 401, 1)");
        Assert.Equal([-1, 3, 1, 1], await Places());

        // WhenAll keeps the order of the users, whichever reply comes first. A user without a
        // rating yields null.
        async Task<IEnumerable<int?>> Places() => await Task.WhenAll(Enumerable.Range(1, 4).Select(async user =>
            (await service.App().Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.GinRummy, user)))?.Ranking));
    }

    /// <summary>Changes the tables like a new file in "service/schema" with this content.</summary>
    private static void Change(SqliteConnection database, string sql)
    {
        // Read before the update, as the lookup is relative to it: at version 20, 21 yields the
        // SQL and 22 yields null.
        var version = database.ExecuteScalar<int>("PRAGMA user_version");
        Tables.Update(database, wanted => wanted == version ? "" : wanted == version + 1 ? sql : null);
    }
}
