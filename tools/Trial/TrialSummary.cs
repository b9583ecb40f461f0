/*
 * Collects the results of finished games and turns them into one JSON object with totals, wins by
 * seat and speed. The watch starts when the summary is created, so time spent before the first
 * game counts too.
 */
using System.Diagnostics;
using System.Text.Json;

namespace Tavorin.Zorvik.Trial;

internal sealed record TrialResult(int Rounds, int States, int Actions, bool[] Wins);

/// <summary>Adds up games and how long they took.</summary>
internal sealed class TrialSummary
{
    private readonly Stopwatch watch = Stopwatch.StartNew();
    private readonly List<TrialResult> games = [];

    public void Add(TrialResult game) => games.Add(game);

    public string ToJson()
    {
        var seconds = watch.Elapsed.TotalSeconds;
        // Needs at least one added game, since Max throws on an empty list, and equally many seats
        // in all games, since each Wins is read up to the longest.
        return JsonSerializer.Serialize(new
        {
            games = games.Count,
            rounds = games.Sum(game => game.Rounds),
            states = games.Sum(game => game.States),
            actions = games.Sum(game => game.Actions),
            winsBySeat = Enumerable.Range(0, games.Max(game => game.Wins.Length)).Select(seat => games.Count(game => game.Wins[seat])),
            seconds = Math.Round(seconds, 3),
            gamesPerSecond = Math.Round(games.Count / seconds, 1),
        });
    }
}
