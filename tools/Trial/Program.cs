/*
 * Chooses a kind of run from the command line: an app that plays games in turn, a server full of
 * rooms, the players for a server in another process, or games whose texts are printed. The first
 * two are tried before the names of games, and what fits nothing gets the usage and exit code 2.
 * Printed games come in the order of their seeds, whether they run here in parallel or online, and
 * the first one without a result ends the run with exit code 1.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Trial;

// Plays whole games between computer players, without a window and without waiting. The same seed gives the same game.
var games = Games.All.ToDictionary(game => game.Code.Split('_')[0].ToLowerInvariant());
var usage = $"""
    Usage: dotnet run --project tools/Trial -- GAME [OPTION]...
      GAME       {string.Join(", ", games.Keys)}
      --seed     which game to play (1); with more games, the first of them
      --games    how many games to play (1)
      --capped   end after four rounds whatever the score, as public games do
      --quick    play the short game: one round of spades, two of hearts
      --cards    how many cards to draw at a time in solitaire (3)
      --players  random: players who decide by chance; in euchre also compliant: players who never make trump unless they must;
                 not with --online
      --test     deal the hands that euchre and gin have for trying something out
      --rule     any rule that a host could choose, such as score_limit=500
      --online   every player at a device of its own, behind a socket, and the game on a server in another process
      --loss     how much of what these devices send and receive gets lost, from 0 to 1 (0)
      --delay    how many milliseconds later they receive the rest (0)
      --record   print the game as people write it down
      --summary  print one line of JSON about all games
    Without --record and --summary, every push, action and answer is printed.

    dotnet run --project tools/Trial -c Release -- rooms --count 1000
      prints what half a minute of play in so many rooms of four costs a game server
    dotnet run --project tools/Trial -c Release -- app --games 300 [--size 1280x720]
      prints the memory of an app that plays so many games, all kinds in turn
    """;

// A count or size that can't be read makes the condition false, and the words go on to the checks
// below.
if (args is ["app", "--games", var many, .. var window] && int.TryParse(many, out var inTurn)
    && DesktopWindow.ReadSize(window is ["--size", var chosenSize] ? chosenSize : "1280x720") is { } size)
{
    Log.Output = null;
    return AppTrial.Play(inTurn, size);
}
if (args is ["rooms", "--count", var number] && int.TryParse(number, out var count) && count > 0)
{
    Log.IsRead = _ => false;
    Log.Output = null;
    Console.WriteLine(OnlineTrial.MeasureRooms(count));
    return 0;
}
// Past this check, both game and chosen are set: each part of the condition has to succeed before
// the next is tried.
if (args is not [var name, .. var rest] || !games.TryGetValue(name, out var game) || TrialOptions.Parse(rest) is not { } chosen)
{
    Console.Error.WriteLine(usage);
    return 2;
}

// Standard output holds only the games, so errors go to standard error. Those of a game in this process are told with its seed.
Log.IsRead = _ => false;
Log.Output = entry =>
{
    // Only errors of games played in this process are held back here. PlayOne collects them, and
    // the loop below prints them with the seed.
    if (entry.Level != LogLevel.Error || chosen.Online || chosen.Port > 0)
        Console.Error.WriteLine(entry.Message);
};
// This writer buffers, and its disposal at any return below writes out the rest. So the games
// before a failed one still appear.
using var console = new StreamWriter(Console.OpenStandardOutput());

// OnlineTrial.Invite starts processes with a port. They play seats and print no games, since the
// server does that.
if (chosen.Port > 0)
{
    Players.Play(game, chosen);
    return 0;
}

var total = new TrialSummary();
// Seed 5 with three games plays 5, 6 and 7 on several threads. AsOrdered hands the results over in
// that order, and only this thread touches total and console.
var played = chosen.Online
    ? OnlineTrial.PlayGames(name, chosen)
    : Enumerable.Range(chosen.Seed, chosen.Games).AsParallel().AsOrdered().Select(PlayOne).AsEnumerable();
foreach (var (result, text) in played)
{
    if (result is null)
    {
        Console.Error.WriteLine(text);
        return 1;
    }
    total.Add(result);
    console.Write(text);
}
if (chosen.Summary)
    console.WriteLine(total.ToJson());
return 0;

// Without a result, the text ends with the first error in the log, such as that of a computer player. The others follow from it.
(TrialResult? Result, string Text) PlayOne(int seed)
{
    // Games in parallel share one log, so a game counts only the errors that its own thread
    // writes.
    var (thread, problem) = (Environment.CurrentManagedThreadId, "");
    using var listening = Log.Listen(entry =>
    {
        if (entry.Level == LogLevel.Error && Environment.CurrentManagedThreadId == thread && problem.Length == 0)
            problem = entry.Message;
    });
    using var loop = new GameLoop(new ManualTime());
    var text = new StringWriter(CultureInfo.InvariantCulture);
    TrialResult? result = null;
    try
    {
        result = game.Accept(new TrialGame(chosen with { Seed = seed }, text));
    }
    catch (Exception error)
    {
        // An error already in the log came before the exception and is the likelier cause, so it
        // is kept.
        problem = problem.Length == 0 ? $"{error}" : problem;
    }
    // A logged error fails the game even if a result was returned.
    return problem.Length == 0 ? (result, text.ToString()) : (null, $"{text}The game with --seed {seed} has failed: {problem}");
}
