using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// The file that holds everything. Its tables are those of the files in "service/schema": to change them, add the next one.
/// Several processes may use the same file.
/// </summary>
internal sealed class Database(string folder)
{
    private const string Schema = "service/schema/";

    private readonly string path = Path.Combine(folder, "backend.db");
    private volatile bool ready;

    static Database() => DefaultTypeMap.MatchNamesWithUnderscores = true;

    public SqliteConnection Open()
    {
        if (!ready)
            CreateFile();
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = path, ForeignKeys = true }.ToString());
        try
        {
            connection.Open();
            // A change is on the disk before it counts as made, and whoever finds another one under way waits for it.
            connection.Execute("PRAGMA synchronous = FULL; PRAGMA busy_timeout = 10000");
            if (!ready)
                CreateTables(connection);
            ready = true;
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    /// <summary>For nobody else on this machine to read.</summary>
    private void CreateFile()
    {
        Directory.CreateDirectory(folder);
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = FileAccess.ReadWrite, Share = FileShare.ReadWrite };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        new FileStream(path, options).Dispose();
    }

    private static void CreateTables(SqliteConnection connection)
    {
        connection.Execute("PRAGMA journal_mode = WAL");
        using var change = connection.BeginTransaction();
        var version = connection.ExecuteScalar<int>("PRAGMA user_version");
        while (Packaged.Has($"{Schema}{version + 1}.sql"))
        {
            version++;
            connection.Execute($"{Packaged.Text($"{Schema}{version}.sql")}; PRAGMA user_version = {version}");
        }
        change.Commit();
    }
}
