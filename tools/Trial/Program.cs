using System.Globalization;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Trial;

// Whole games between computer players, without a window and in no real time. The same seed gives the same game.
const string Usage = """
    Usage: dotnet run --project tools/Trial -- GAME [--seed N] [--games N] [--capped] [--quick] [--cards N] [--record | --summary]
      GAME       spades, hearts or solitaire
      --seed     which game to play (1); with more games, the first of them
      --games    how many games to play (1)
      --capped   end after four rounds whatever the score, as public games do
      --quick    play the short game: one round of spades, two of hearts
      --cards    how many cards to draw at a time in solitaire (3)
      --record   print the game as people write it down
      --summary  print one line of JSON about all games
    Without --record and --summary, every push, action and answer is printed.
    """;

var games = new Dictionary<string, Func<TrialOptions, TextWriter, TrialResult>>
{
    ["spades"] = (options, output) => TrialGame.Play(new SpadesDefinition(), players: 4, new SpadesRecord(output), options, output),
    ["hearts"] = (options, output) => TrialGame.Play(new HeartsDefinition(), players: 4, new HeartsRecord(output), options, output),
    ["solitaire"] = (options, output) => TrialGame.Play(new SolitaireDefinition(), players: 1, new SolitaireRecord(output), options, output),
};

if (args is not [var name, .. var rest] || !games.TryGetValue(name, out var play) || TrialOptions.Parse(rest) is not { } chosen)
{
    Console.Error.WriteLine(Usage);
    return 2;
}

// Standard output belongs to the games; whatever goes wrong is told beside it.
Log.ToConsole = false;
using var problems = Log.Listen(entry =>
{
    if (entry.Level != LogLevel.Info)
        Console.Error.WriteLine(entry.Message);
});
using var console = new StreamWriter(Console.OpenStandardOutput());

var total = new TrialSummary();
foreach (var (result, text) in Enumerable.Range(chosen.Seed, chosen.Games).AsParallel().AsOrdered().Select(PlayOne))
{
    total.Add(result);
    console.Write(text);
}
if (chosen.Summary)
    console.WriteLine(total.ToJson());
return 0;

(TrialResult Result, string Text) PlayOne(int seed)
{
    using var loop = new GameLoop(new ManualTime());
    var text = new StringWriter(CultureInfo.InvariantCulture);
    return (play(chosen with { Seed = seed }, text), text.ToString());
}
