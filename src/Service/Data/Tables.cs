using Dapper;
using Microsoft.Data.Sqlite;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Brings the tables of a database up to date, all changes at once or none.</summary>
internal static class Tables
{
    private const string References = "FROM pragma_foreign_key_check";

    /// <param name="connection">The database, without an open transaction.</param>
    /// <param name="find">The SQL that makes a version of the tables from the one before; null if this program doesn't know that version.</param>
    public static void Update(SqliteConnection connection, Func<int, string?> find)
    {
        // A change that rebuilds a table drops the old one, and with it everything that refers to its rows, unless foreign keys are off.
        // That can only be switched outside a transaction.
        connection.Execute("PRAGMA foreign_keys = OFF");
        using (var transaction = connection.BeginTransaction())
        {
            var version = FindVersion(connection, find);
            if (find(version + 1) is not null)
                Change(connection, version, find);
            transaction.Commit();
        }
        connection.Execute("PRAGMA foreign_keys = ON");
    }

    /// <exception cref="IOException">This program doesn't know the version.</exception>
    public static int FindVersion(SqliteConnection connection, Func<int, string?> find)
    {
        var version = connection.ExecuteScalar<int>("PRAGMA user_version");
        return version == 0 || find(version) is not null
            ? version
            : throw new IOException($"The database {connection.DataSource} is from a newer version of this program. Start that one.");
    }

    private static void Change(SqliteConnection connection, int version, Func<int, string?> find)
    {
        for (; find(version + 1) is { } sql; version++)
            connection.Execute($"{sql}; PRAGMA user_version = {version + 1}");
        var missing = CountMissing(connection);
        if (missing == 0)
            return;
        // Some may have been missing already: operators look into a database with the program sqlite3, which doesn't check references.
        // Another connection still sees the tables as they were.
        using var before = new SqliteConnection(connection.ConnectionString);
        before.Open();
        if (missing > CountMissing(before))
        {
            var tables = connection.Query<string>($"""SELECT DISTINCT "table" || ' to ' || parent {References}""");
            throw new IOException(
                $"The tables of {connection.DataSource} were not changed: rows would refer to others that are gone ({string.Join(", ", tables)}).");
        }
    }

    private static long CountMissing(SqliteConnection connection) => connection.ExecuteScalar<long>($"SELECT COUNT(*) {References}");
}
