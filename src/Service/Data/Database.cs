using System.Data.Common;
using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// The database. The files in "service/schema" make its tables, one after the other. To change the tables, add the next file.
/// Several processes may use the same database.
/// </summary>
/// <param name="folder">Where its file is.</param>
/// <param name="isWithinApp">
/// Whether it belongs to an app, whose folder may be on another machine. A server's has a log of the last changes, with which requests don't wait
/// for each other.
/// </param>
/// <param name="writing">Held while a request changes the database.</param>
internal sealed class Database(string folder, bool isWithinApp, Lock writing)
{
    private const string FileName = "backend.db", Schema = "service/schema/";

    /// <summary>Error codes of SQLite.</summary>
    public const int Mistake = 1, Busy = 5, Corrupt = 11, Constraint = 19, NoDatabase = 26;

    /// <summary>What SQLite says of a damaged length, for which it has no memory or no room.</summary>
    private const int NoMemory = 7, TooBig = 18;

    /// <summary>What SQLite says of a part of the disk that can't be read: on Windows, and elsewhere.</summary>
    private const int ReadError = 266, DiskError = 8458;

    /// <summary>How many seconds a change waits for another program that is changing the database, and an app's start for another app.</summary>
    private const int LongestWait = 10, ShortWait = 1;

    /// <summary>In bytes.</summary>
    private const long LongLog = 64 * 1024 * 1024;

    private readonly string path = Path.Combine(folder, FileName);
    private volatile bool ready;

    static Database() => DefaultTypeMap.MatchNamesWithUnderscores = true;

    /// <summary>The place of the last damaged database of an app.</summary>
    public static string DamagedIn(string folder) => Path.Combine(folder, "damaged", FileName);

    /// <summary>The place of an app's database as it was at the last start, or at the last change of an account or a password after that.</summary>
    private static string EarlierIn(string folder) => Path.Combine(folder, "earlier", FileName);

    /// <summary>Deletes an app's copies of its database, because they have a user who is to be erased.</summary>
    public static void DeleteCopies(string folder)
    {
        foreach (var place in new[] { DamagedIn(folder), EarlierIn(folder) }.Select(copy => Path.GetDirectoryName(copy)!).Where(Directory.Exists))
            Array.ForEach(Directory.GetFiles(place, $"{FileName}*"), File.Delete);
    }

    /// <summary>
    /// Copies an app's database unless it is damaged, for a start at which its accounts or items are lost. If that fails, the app goes on without.
    /// </summary>
    public static void KeepCopy(DbConnection data, string folder)
    {
        try
        {
            if (data.ExecuteScalar<string>("PRAGMA quick_check(1)") != "ok")
                return;
            // The disk may no longer be able to read the last copy. Then SQLite can't write there, either.
            var (last, next) = (EarlierIn(folder), $"{EarlierIn(folder)}.next");
            using (var copy = OpenAlone(next))
                Salvage.Write((SqliteConnection)data, copy);
            // Version 1.4.0 has written into the last copy, and may have been ended meanwhile.
            File.Delete($"{last}-journal");
            File.Move(next, last, overwrite: true);
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning($"There is no new copy of the database in {EarlierIn(folder)}: {error.Message}");
        }
    }

    /// <summary>Opens a file that other users of this machine can't read, and makes it if it isn't there.</summary>
    public static FileStream CreateFile(string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = FileAccess.ReadWrite, Share = FileShare.ReadWrite };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return new FileStream(path, options);
    }

    /// <summary>
    /// Whether the log of the last changes has grown long. SQLite begins it anew only at a moment in which no request reads it, and on a busy server
    /// there may be none.
    /// </summary>
    public bool HasLongLog => new FileInfo($"{path}-wal") is { Exists: true, Length: > LongLog };

    public SqliteConnection Open()
    {
        // During a change, another program may put a new file in the place of an app's database. If that were opened before the change ends, SQLite
        // would undo the change in there, and damage the file.
        using var turn = isWithinApp ? writing.EnterScope() : default;
        var connection = Connect();
        try
        {
            // A change is on the disk before it counts as made. Deleted data can't be read from the file, nor from copies of it.
            connection.Execute("PRAGMA synchronous = EXTRA; PRAGMA secure_delete = ON");
            if (!ready)
            {
                if (!isWithinApp)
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

    /// <summary>Throws if the database is damaged, or another program keeps it locked.</summary>
    /// <exception cref="IOException">The message says what the operator can do.</exception>
    public void Check()
    {
        try
        {
            // SQLite opens a file that this user can't write, too, and fails only at the first change.
            if (!ready)
                CreateFile(path).Dispose();
            using var connection = Connect();
            if (FindDamage(connection) is { } damage)
            {
                throw new IOException(
                    $"The database {path} is damaged. Put a copy in its place, without the files {path}-wal and {path}-shm. ({damage})");
            }
            Open().Dispose();
        }
        catch (SqliteException error) when (error.SqliteErrorCode == Busy)
        {
            throw new IOException(Condition.Locked, error);
        }
    }

    /// <summary>
    /// Prepares the database of an app. If it is damaged, a new one takes over all that can still be read, and the damaged one is kept beside it. If
    /// the file can't be opened for another reason, it stays as it is.
    /// </summary>
    public void Mend()
    {
        try
        {
            if (!TryPrepare())
            {
                Replace();
                TryPrepare();
            }
        }
        catch (SqliteException error) when (error.SqliteErrorCode == Busy)
        {
            // Another app is using the database, and has checked it.
        }
        using var data = Open();
        KeepCopy(data, folder);
    }

    /// <summary>
    /// Ends the log of the last changes, which older versions have begun. It needs memory that machines don't share, so that changes get lost if the
    /// folder is on another one. False if the database is damaged.
    /// </summary>
    private bool TryPrepare()
    {
        try
        {
            using var connection = OpenAlone(path);
            if (FindDamage(connection) is not null)
                return false;
            connection.Execute("PRAGMA journal_mode = DELETE");
            return true;
        }
        catch (SqliteException error) when (TellsOfDamage(error))
        {
            return false;
        }
    }

    /// <summary>Puts a new database in the place of the damaged one, unless another app has just done so.</summary>
    private void Replace()
    {
        var aside = DamagedIn(folder);
        var copy = $"{aside}.{Environment.ProcessId}";
        Directory.CreateDirectory(Path.GetDirectoryName(aside)!);
        try
        {
            // It is copied before it is locked: on Unix, a process that closes a file loses its locks on it.
            DamagedFile.Copy(path, copy);
            using var connection = OpenAlone(path);
            if (!Salvage.TryLock(connection) || FindDamage(connection) is not { } damage)
                return;
            Salvage.Replace(connection, EarlierIn(folder), FindChange);
            // The app tells its user of the damage as soon as this file is there.
            File.Move(copy, aside, overwrite: true);
            Log.Error($"The database was damaged. All that could be rescued is in a new one, and the damaged one in {aside}. ({damage})");
        }
        finally
        {
            File.Delete(copy);
        }
    }

    /// <summary>
    /// Opens a database for nobody else. That way, a log of the last changes can be read even where it can't be used, as on another machine.
    /// </summary>
    public static SqliteConnection OpenAlone(string path)
    {
        CreateFile(path).Dispose();
        var connection = Connect(path, ShortWait);
        // Without spilling, SQLite writes a change only at its end. If the disk is full then, it takes back all of it.
        connection.Execute("PRAGMA locking_mode = EXCLUSIVE; PRAGMA cache_spill = OFF");
        return connection;
    }

    private SqliteConnection Connect()
    {
        // On Unix, a process that closes a file loses its locks on it, also those of its other connections.
        if (!ready && !File.Exists(path))
            CreateFile(path).Dispose();
        // Another program may put a new file in the place of an app's database. A connection that is kept would go on with the old one.
        return Connect(path, LongestWait, isKept: !isWithinApp);
    }

    /// <param name="path">The file of a database.</param>
    /// <param name="wait">How many seconds it waits for another program that is using the database.</param>
    /// <param name="isKept">Whether it stays open for later requests.</param>
    private static SqliteConnection Connect(string path, int wait, bool isKept = false)
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder
        {
            DataSource = path,
            Mode = SqliteOpenMode.ReadWrite,
            ForeignKeys = true,
            DefaultTimeout = wait,
            Pooling = isKept,
        }.ToString());
        connection.Open();
        connection.Execute($"PRAGMA busy_timeout = {wait * 1000}");
        return connection;
    }

    /// <summary>
    /// Reads the whole database. Null if it is sound. Only for an app, whose database is small, it also compares the indexes with the tables.
    /// </summary>
    private string? FindDamage(SqliteConnection connection)
    {
        try
        {
            if (File.Exists(EarlierIn(folder)) && connection.ExecuteScalar<int>("PRAGMA page_count") == 0)
                return "The file is empty.";
            var found = connection.ExecuteScalar<string>($"PRAGMA {(isWithinApp ? "integrity_check" : "quick_check")}(1)");
            return found == "ok" ? null : $"{found}".Split('\n')[^1];
        }
        catch (SqliteException error) when (TellsOfDamage(error))
        {
            return error.Message;
        }
    }

    private static bool TellsOfDamage(SqliteException error) =>
        IsDamage(error.SqliteErrorCode) || error.SqliteExtendedErrorCode is ReadError or DiskError;

    /// <summary>Whether SQLite has read something that can't be right.</summary>
    public static bool IsDamage(int code) => code is Corrupt or NoDatabase or NoMemory or TooBig;

    private static string? FindChange(int version)
    {
        var file = $"{Schema}{version}.sql";
        return Packaged.Has(file) ? Packaged.Text(file) : null;
    }
}
