using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// The database. The files in "service/schema" make its tables, one after the other. To change the tables, add the next file.
/// Several processes may use the same database.
/// </summary>
internal sealed class Database(string folder)
{
    private const string Schema = "service/schema/";

    /// <summary>Error codes of SQLite.</summary>
    public const int Mistake = 1, Busy = 5, Corrupt = 11, Constraint = 19, NoDatabase = 26;

    /// <summary>How many seconds a change waits for another program that is changing the database.</summary>
    private const int LongestWait = 10;

    /// <summary>In bytes.</summary>
    private const long LongLog = 64 * 1024 * 1024;

    private readonly string path = Path.Combine(folder, "backend.db");
    private volatile bool ready;

    static Database() => DefaultTypeMap.MatchNamesWithUnderscores = true;

    /// <summary>
    /// Whether the log of the last changes has grown long. SQLite begins it anew only at a moment in which no request reads it, and on a busy server
    /// there may be none.
    /// </summary>
    public bool HasLongLog => new FileInfo($"{path}-wal") is { Exists: true, Length: > LongLog };

    public SqliteConnection Open()
    {
        if (!ready)
            CreateFile();
        var connection = new SqliteConnection(
            new SqliteConnectionStringBuilder { DataSource = path, ForeignKeys = true, DefaultTimeout = LongestWait }.ToString());
        try
        {
            connection.Open();
            // A change is on the disk before it counts as made. Deleted data can't be read from the file, nor from copies of it.
            connection.Execute($"PRAGMA synchronous = FULL; PRAGMA busy_timeout = {LongestWait * 1000}; PRAGMA secure_delete = ON");
            if (!ready)
            {
                connection.Execute("PRAGMA journal_mode = WAL");
                Tables.Update(connection, FindChange);
            }
            ready = true;
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    /// <summary>Throws if the database is damaged.</summary>
    /// <exception cref="IOException">The message says what the operator can do.</exception>
    public void Check()
    {
        if (FindDamage() is { } damage)
        {
            throw new IOException(
                $"The database {path} is damaged. Put a copy in its place, without the files {path}-wal and {path}-shm. ({damage})");
        }
    }

    /// <summary>Moves a damaged file aside, and begins a new database. If the file can't be opened for another reason, it stays.</summary>
    public void Renew()
    {
        if (FindDamage() is not { } damage)
            return;
        SqliteConnection.ClearAllPools();
        var aside = $"{path}.damaged";
        foreach (var part in new[] { "", "-wal", "-shm" }.Where(part => File.Exists(path + part)))
            File.Move(path + part, aside + part, overwrite: true);
        ready = false;
        Log.Error($"The database was damaged and starts anew; what was left of it is in {aside}. ({damage})");
    }

    /// <summary>Reads the whole database. Null if it is sound.</summary>
    private string? FindDamage()
    {
        try
        {
            using var connection = Open();
            var found = connection.ExecuteScalar<string>("PRAGMA quick_check(1)");
            return found == "ok" ? null : $"{found}".Split('\n')[^1];
        }
        catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NoDatabase)
        {
            return error.Message;
        }
    }

    /// <summary>Makes a file that other users of this machine can't read.</summary>
    private void CreateFile()
    {
        Directory.CreateDirectory(folder);
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = FileAccess.ReadWrite, Share = FileShare.ReadWrite };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        new FileStream(path, options).Dispose();
    }

    private static string? FindChange(int version)
    {
        var file = $"{Schema}{version}.sql";
        return Packaged.Has(file) ? Packaged.Text(file) : null;
    }
}
