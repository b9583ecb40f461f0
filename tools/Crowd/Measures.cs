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

    private const int Strangers = 100;

    private readonly ManualTime time = new();

    public async Task Run()
    {
        var backend = new Backend(folder, time);
        output.WriteLine("| | ms |\n|---|---|");
        await Measure("start of the server", () => Task.Run(backend.Start));
        var people = new List<Person> { await backend.Member(), await backend.Member(), await backend.Member(), await backend.Member() };
        LeaveRewards();
        await Measure("the first sign-up of a new day", async () =>
        {
            time.Advance(24 * 3600);
            await backend.Guest();
        });
        await Measure("the regular clean-up, every 5 s, while there are rewards to pay", async () =>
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
        await MeasureAmongStrangers(backend, people[0]);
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

    /// <summary>A tenth of all users have not collected the rewards of the goals that they have reached.</summary>
    private void LeaveRewards()
    {
        using var data = Filling.Open(folder);
        data.Execute("UPDATE progress SET claimed = random() % 10 <> 0");
    }

    /// <summary>A hundred strangers, each at a network address of its own, ask for the places of other players without end.</summary>
    private async Task MeasureAmongStrangers(Backend backend, Person player)
    {
        var others = FindOthers(player, 1000);
        using var end = new CancellationTokenSource();
        var answers = 0;
        var hasBegun = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        var strangers = Enumerable.Range(0, Strangers).Select(stranger => Task.Run(async () =>
        {
            for (var i = stranger; !end.IsCancellationRequested; i++)
            {
                await backend.Read($"stranger {stranger}", LeaderboardApi.GetLeaderboardUserRating.With(others[i % others.Count]));
                if (Interlocked.Increment(ref answers) == 2 * Strangers)
                    hasBegun.SetResult();
            }
        })).ToList();
        await hasBegun.Task;
        await Measure("a user's own profile, while a hundred strangers ask for places", () =>
            backend.Read("home", UserApi.GetCurrentUser, player), Times);
        var waits = new List<double>();
        while (waits.Count < Times)
        {
            var leaver = await backend.Member();
            var close = Task.Run(() => leaver.App.Call(AuthApi.DisableAccount.With(leaver.Id)));
            var longest = 0.0;
            while (!close.IsCompleted)
                longest = Math.Max(longest, await Take(() => Rename(player)));
            await close;
            waits.Add(longest);
        }
        Tell("a change, while they ask and another user closes an account", waits);
        end.Cancel();
        await Task.WhenAll(strangers);
    }

    private static Task Rename(Person person) =>
        person.App.Call(UserApi.SetUserDisplayName.With(person.Id, new() { DisplayName = "Countess" }));

    /// <summary>Backs the database up as HOSTING.md tells, while a player changes something again and again.</summary>
    private async Task MeasureBackup(Person player)
    {
        var copy = Directory.CreateTempSubdirectory("crowd").FullName;
        try
        {
            using var end = new CancellationTokenSource();
            var play = Task.Run(async () =>
            {
                while (!end.IsCancellationRequested)
                    await Rename(player);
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
