using Dapper;
using Microsoft.Data.Sqlite;

namespace Tavorin.Zorvik.Crowd;

/// <summary>
/// Fills a database. A few people sign up and play by sending requests to the backend, so that all tables hold what the backend writes today.
/// Then every row is copied, with new keys.
/// </summary>
internal static class Filling
{
    /// <summary>How many people sign up, and how many of them stay guests.</summary>
    private const int People = 50, Guests = 10;

    /// <summary>The backend's numbers of the games for four, and for two.</summary>
    public static readonly (long Id, int Players)[] Games = [(11, 4), (12, 4), (13, 4), (14, 2)];

    /// <param name="folder">The folder of the new database.</param>
    /// <param name="accounts">About how many accounts it gets.</param>
    /// <param name="games">About how many games they have played.</param>
    public static async Task Fill(string folder, int accounts, int games)
    {
        var sample = Directory.CreateTempSubdirectory("crowd").FullName;
        try
        {
            await Play(new Backend(sample, new ManualTime()), (int)((long)games * People / accounts));
            new Backend(folder, new ManualTime()).Start();
            Copy(sample, folder, times: accounts / People);
        }
        finally
        {
            SqliteConnection.ClearAllPools();
            Directory.Delete(sample, recursive: true);
        }
    }

    /// <summary>For work that needs no protection: it can be done again.</summary>
    public static SqliteConnection Open(string folder)
    {
        var data = new SqliteConnection($"Data Source={Path.Combine(folder, "backend.db")};Pooling=False;Command Timeout=0");
        data.Open();
        data.Execute("PRAGMA synchronous = OFF; PRAGMA foreign_keys = OFF; PRAGMA cache_size = -1000000");
        return data;
    }

    private static async Task Play(Backend backend, int games)
    {
        var people = new Person[People];
        for (var i = 0; i < People; i++)
            people[i] = i < Guests ? await backend.Guest() : await backend.Member();
        var random = new Random(1);
        for (var i = 0; i < games; i++)
        {
            var game = Games[i % Games.Length];
            random.Shuffle(people);
            var players = people[..game.Players];
            await backend.End(await backend.Begin(game.Id, players), players);
        }
    }

    /// <summary>
    /// Copies all rows of one database into another, again and again. Keys, and what refers to them, are numbers that grow with each copy, or texts
    /// and tokens that end in its number.
    /// </summary>
    private static void Copy(string from, string to, int times)
    {
        using var data = Open(to);
        data.Execute(
            """
            ATTACH @Sample AS sample;
            CREATE TEMP TABLE copy AS WITH RECURSIVE next AS (SELECT 1 AS number UNION ALL SELECT number + 1 FROM next WHERE number < @times)
                SELECT number FROM next
            """,
            new { Sample = Path.Combine(from, "backend.db"), times });
        // Triggers fill the table "rating_step".
        var tables = data.Query<string>(
            "SELECT name FROM sample.sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'rating_step'").AsList();
        // More than any number in the sample.
        var step = data.ExecuteScalar<long>("SELECT MAX(seq) + (SELECT COUNT(*) FROM sample.player) FROM sample.sqlite_sequence");
        using var transaction = data.BeginTransaction();
        foreach (var table in tables)
        {
            // Keys are numbered rows, references to other rows, and columns without two equal values.
            var columns = data.Query<(string Name, string Type, bool IsKey)>(
                """
                SELECT name, type, type = 'INTEGER' AND pk = 1 AND (SELECT MAX(pk) FROM pragma_table_info(@table)) = 1
                    OR name IN (SELECT "from" FROM pragma_foreign_key_list(@table))
                    OR name IN (SELECT MAX(part.name) FROM pragma_index_list(@table) AS list JOIN pragma_index_info(list.name) AS part
                        WHERE list."unique" GROUP BY list.name HAVING COUNT(*) = 1)
                FROM pragma_table_info(@table)
                """,
                new { table }).AsList();
            var values = columns.Select(column =>
                !column.IsKey ? column.Name
                : column.Type == "INTEGER" ? $"{column.Name} + number * {step}"
                : $"CAST({column.Name} || number AS {column.Type})");
            data.Execute(
                $"""
                INSERT INTO main.{table} ({string.Join(", ", columns.Select(column => column.Name))})
                SELECT {string.Join(", ", values)} FROM copy CROSS JOIN sample.{table}
                """);
        }
        // The copies of a player would all share a place.
        data.Execute("UPDATE rating SET rating = MAX(1, rating + random() % 150 + random() % 150)");
        transaction.Commit();
    }
}
