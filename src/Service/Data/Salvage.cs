using Dapper;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Replaces a damaged database by a new one with all rows that can still be read.</summary>
internal static class Salvage
{
    /// <summary>SQLite's option with which even a file that is no database counts as an empty one.</summary>
    private const int ResetDatabase = 1009;

    /// <summary>The sessions, as far as the table's indexes have them.</summary>
    private const string IndexedSessions =
        """
        WITH owner AS MATERIALIZED (SELECT id, user_id FROM session INDEXED BY session_by_user),
            secret AS MATERIALIZED (SELECT id, refresh_token FROM session INDEXED BY sqlite_autoindex_session_1)
        SELECT user_id, refresh_token, unixepoch() AS used_at FROM owner JOIN secret USING (id)
        """;

    /// <summary>
    /// Locks a database until its connection is closed. SQLite refuses to lock some that are damaged, unless they count as empty meanwhile.
    /// </summary>
    /// <param name="damaged">A connection that keeps its locks.</param>
    /// <returns>False if another app uses the database.</returns>
    public static bool TryLock(SqliteConnection damaged)
    {
        raw.sqlite3_db_config(damaged.Handle, ResetDatabase, 1, out _);
        var result = raw.sqlite3_exec(damaged.Handle, "BEGIN EXCLUSIVE; ROLLBACK");
        raw.sqlite3_db_config(damaged.Handle, ResetDatabase, 0, out _);
        return result != Database.Busy;
    }

    /// <param name="damaged">The damaged database. No other connection can use it meanwhile.</param>
    /// <param name="earlier">The place of an earlier copy. It takes over if no account can be read any more, or else gives back lost ones.</param>
    /// <param name="find">The SQL that makes a version of the tables from the one before.</param>
    public static void Replace(SqliteConnection damaged, string earlier, Func<int, string?> find)
    {
        using var rest = Read(damaged, find);
        using var whole = HasAccounts(rest) ? null : ReadCopy(earlier, find);
        if (whole is null)
            GiveBack(rest, earlier);
        DeleteOrphans(whole ?? rest);
        Write(whole ?? rest, damaged);
    }

    /// <summary>
    /// Puts a database in the place of another, which may be damaged. SQLite writes it as one change: if the process ends before that is complete,
    /// the other one is still there, whole.
    /// </summary>
    public static void Write(SqliteConnection anew, SqliteConnection other)
    {
        raw.sqlite3_db_config(other.Handle, ResetDatabase, 1, out _);
        anew.BackupDatabase(other);
    }

    private static bool HasAccounts(SqliteConnection data)
    {
        var found = false;
        Try(() => found = data.ExecuteScalar<bool>("SELECT EXISTS (SELECT 1 FROM user)"));
        return found;
    }

    /// <summary>Null if there is no copy, or none with accounts that can be read.</summary>
    private static SqliteConnection? ReadCopy(string earlier, Func<int, string?> find)
    {
        if (!File.Exists(earlier))
            return null;
        try
        {
            using var copy = Database.OpenAlone(earlier);
            var whole = Read(copy, find);
            if (HasAccounts(whole))
                return whole;
            whole.Dispose();
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The copy of the database in {earlier} can't be read: {error.Message}");
        }
        return null;
    }

    /// <summary>
    /// Gives back lost accounts from an earlier copy, and the items and sessions of users who have lost all of theirs. A damaged account can look
    /// like a sound one, so an account also counts as lost if something differs that never changes. If nothing is left of it, it was closed. If all
    /// differs but the id, the database is from another device.
    /// </summary>
    private static void GiveBack(SqliteConnection rest, string earlier)
    {
        try
        {
            rest.Execute(
                """
                ATTACH @earlier AS earlier;
                REPLACE INTO user SELECT * FROM earlier.user
                WHERE (id, hash, link_secret, created_at) NOT IN (SELECT id, hash, link_secret, created_at FROM main.user)
                    AND id IN (SELECT user_id FROM main.user_item UNION SELECT user_id FROM main.session)
                    AND id NOT IN (SELECT id FROM main.user
                        WHERE hash NOT IN (SELECT hash FROM earlier.user) AND link_secret NOT IN (SELECT link_secret FROM earlier.user));
                INSERT INTO user_item (user_id, item_id, amount, active) SELECT user_id, item_id, amount, active FROM earlier.user_item
                WHERE user_id IN (SELECT id FROM main.user EXCEPT SELECT user_id FROM main.user_item);
                REPLACE INTO session (user_id, refresh_token, used_at, outdated) SELECT user_id, refresh_token, used_at, outdated FROM earlier.session
                WHERE user_id IN (SELECT id FROM main.user JOIN earlier.user USING (id, hash) EXCEPT SELECT user_id FROM main.session)
                """,
                new { earlier });
        }
        catch (SqliteException)
        {
            // There is no copy, or it is damaged, too.
        }
    }

    /// <summary>Makes a new database in the memory with all rows that can be read.</summary>
    private static SqliteConnection Read(SqliteConnection damaged, Func<int, string?> find)
    {
        var anew = new SqliteConnection("Data Source=:memory:");
        anew.Open();
        // If a part of the list of tables is damaged, this keeps the part before it.
        Try(() => damaged.Execute("PRAGMA writable_schema = ON"));
        var version = 0;
        Try(() => version = Tables.FindVersion(damaged, find));
        Tables.Update(anew, next => next <= version ? find(next) : null);
        anew.Execute("PRAGMA foreign_keys = OFF");
        if (version > 0)
            TakeOver(damaged, anew);
        return anew;
    }

    private static void TakeOver(SqliteConnection damaged, SqliteConnection anew)
    {
        // With the last numbers in use, which come first, later rows get new ones.
        anew.Execute("DELETE FROM sqlite_sequence");
        foreach (var table in anew.Query<string>("SELECT name FROM sqlite_schema WHERE type = 'table' ORDER BY name <> 'sqlite_sequence', rowid"))
        {
            // Whatever follows a damaged page can be read from the end.
            var all = $"SELECT * FROM {table} NOT INDEXED";
            if (!Try(() => Copy(table, all)))
                Try(() => Copy(table, all, fromEnd: true));
        }
        // A guest can sign in with nothing else.
        Try(() => Copy("session", IndexedSessions));

        void Copy(string table, string query, bool fromEnd = false)
        {
            damaged.Execute($"PRAGMA reverse_unordered_selects = {fromEnd}");
            using var rows = damaged.ExecuteReader(query);
            using var insert = anew.CreateCommand();
            var columns = Enumerable.Range(0, rows.FieldCount).ToList();
            insert.CommandText =
                $"""
                INSERT OR IGNORE INTO {table} ({string.Join(", ", columns.Select(rows.GetName))})
                VALUES ({string.Join(", ", columns.Select(column => $"@{column}"))})
                """;
            while (rows.Read())
            {
                insert.Parameters.Clear();
                columns.ForEach(column => insert.Parameters.AddWithValue($"@{column}", rows.GetValue(column)));
                if (!columns.Any(column => insert.Parameters[column].Value is byte[] content && DamagedFile.HasLostPart(content)))
                    Try(() => insert.ExecuteNonQuery());
            }
        }
    }

    /// <summary>Deletes the rows that refer to lost ones, such as the session of a user who is gone.</summary>
    private static void DeleteOrphans(SqliteConnection anew)
    {
        var references = anew.Query<(string Table, string Column, string Other, string Key)>(
            """
            SELECT child.name, reference."from", reference."table", key.name
            FROM sqlite_schema child, pragma_foreign_key_list(child.name) reference, pragma_table_info(reference."table") key
            WHERE child.type = 'table' AND key.pk = 1
            """).AsList();
        while (references.Sum(one => anew.Execute($"DELETE FROM {one.Table} WHERE {one.Column} NOT IN (SELECT {one.Key} FROM {one.Other})")) > 0)
        {
            // Others may have referred to the rows that are gone now.
        }
    }

    /// <summary>False if the database is too damaged for this, doesn't know the table any more, or refuses a damaged row.</summary>
    private static bool Try(Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (SqliteException error)
            when (Database.IsDamage(error.SqliteErrorCode) || error.SqliteErrorCode is Database.Mistake or Database.Constraint)
        {
            return false;
        }
    }
}
