using System.Diagnostics;
using Dapper;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Data;

namespace Tavorin.Zorvik.Crowd;

/// <summary>Measures how long the backend takes for what depends on the size of its database.</summary>
internal sealed class Measures(string folder, TextWriter output)
{
    private const long Spades = 11;

    /// <summary>Each is done as often as this, and the middle one counts.</summary>
    private const int Times = 5;

    private readonly ManualTime time = new();

    public async Task Run()
    {
        var backend = new Backend(folder, time);
        output.WriteLine("| | ms |\n|---|---|");
        await Measure("start of the server", () => Task.Run(backend.Start));
        var people = new List<Person> { await backend.Member(), await backend.Member(), await backend.Member(), await backend.Member() };
        await Measure("the first sign-up of a new day", async () =>
        {
            time.Advance(24 * 3600);
            await backend.Guest();
        });
        await Measure("the regular clean-up, every 5 s", async () =>
        {
            time.Advance(5);
            await backend.App().Call(GameApi.GetGamesList);
        }, Times);
        await Measure("a sign-up", async () => await backend.Guest(), Times);
        var ends = new List<double>();
        for (var i = 0; i < Times; i++)
        {
            var room = await backend.Begin(Spades, people);
            ends.Add(await Take(() => backend.End(room, people)));
        }
        Tell("the end of a game, while nobody else can write", ends);
        await Measure("the best 50 of a game", () => backend.App().Call(LeaderboardApi.GetLeaderboardTopX.With(Spades)), Times);
        foreach (var game in Filling.Games)
            await backend.End(await backend.Begin(game.Id, people[..game.Players]), people[..game.Players]);
        Befriend(FindOthers(people[0], 500).Select(other => (people[0].Id, other)));
        await Measure("all boards of a player with 500 friends", () =>
            people[0].App.Call(LeaderboardApi.GetUserLeaderboards.With(people[0].Id)));
        await MeasureBackup(people[0]);
        await MeasureVanishing(backend, people[0]);
    }

    private static async Task<double> Take(Func<Task> work)
    {
        var start = Stopwatch.GetTimestamp();
        await work();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    private async Task Measure(string what, Func<Task> work, int times = 1)
    {
        var taken = new List<double>();
        while (taken.Count < times)
            taken.Add(await Take(work));
        Tell(what, taken);
    }

    private void Tell(string what, List<double> taken)
    {
        output.WriteLine($"| {what} | {taken.Order().ElementAt(taken.Count / 2):0} |");
        output.Flush();
    }

    private List<long> FindOthers(Person person, int count)
    {
        using var data = Filling.Open(folder);
        return data.Query<long>(
            "SELECT id FROM user WHERE email IS NOT NULL AND id <> @Id ORDER BY random() LIMIT @count", new { person.Id, count }).AsList();
    }

    private void Befriend(IEnumerable<(long One, long Other)> pairs)
    {
        using var data = Filling.Open(folder);
        using var transaction = data.BeginTransaction();
        foreach (var (one, other) in pairs)
            data.Execute("INSERT INTO friend (user_id, friend_id) VALUES (@one, @other), (@other, @one)", new { one, other });
        transaction.Commit();
    }

    /// <summary>Backs the database up as the README tells, while a player changes something again and again.</summary>
    private async Task MeasureBackup(Person player)
    {
        var copy = Directory.CreateTempSubdirectory("crowd").FullName;
        try
        {
            using var end = new CancellationTokenSource();
            var play = Task.Run(async () =>
            {
                while (!end.IsCancellationRequested)
                    await player.App.Call(UserApi.SetUserDisplayName.With(player.Id, new() { DisplayName = "Countess" }));
            });
            await Measure("a backup, while people play", () => Task.Run(() =>
            {
                using var data = Filling.Open(folder);
                data.Execute("VACUUM INTO @Copy", new { Copy = Path.Combine(copy, "backend.db") });
            }));
            end.Cancel();
            await play;
            await Measure("start of a new version with other tables", () => Task.Run(() =>
            {
                new Backend(copy, time).Start();
                // The least that any change of the tables takes.
                using var data = Filling.Open(copy);
                var version = data.ExecuteScalar<int>("PRAGMA user_version");
                Tables.Update(data, wanted => wanted <= version + 1 ? "" : null);
            }));
        }
        finally
        {
            Directory.Delete(copy, recursive: true);
        }
    }

    /// <summary>
    /// A thousand hosts wait for a fourth player, each with two friends, and all of their apps fall silent at once. No two of these rooms can
    /// become one.
    /// </summary>
    private async Task MeasureVanishing(Backend backend, Person watcher)
    {
        var parties = new List<Person[]>();
        while (parties.Count < 1000)
            parties.Add([await backend.Guest(), await backend.Guest(), await backend.Guest()]);
        Befriend(parties.SelectMany(party => party[1..].Select(guest => (party[0].Id, guest.Id))));
        foreach (var party in parties)
            await Backend.Host(Spades, party[0], party[1..]);
        await Measure("a thousand waiting rooms whose players vanish", () => backend.Wait(seconds: 60, watcher));
    }
}
