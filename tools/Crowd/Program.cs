using Tavorin.Zorvik.Crowd;

// Shows how quick the backend is when many people play on it.
const string Usage = """
    Usage: dotnet run --project tools/Crowd -c Release -- FOLDER [--accounts 200000] [--games 2000000]
      FOLDER      where the database is. If there is none, it is made and filled first
      --accounts  about how many accounts it gets
      --games     about how many games they have played online
    Prints a table of what takes the backend how long. It adds accounts, so give it a copy of a database that people play on.
    """;

var (accounts, games) = (200_000, 2_000_000);
var isUnderstood = args is [var first, ..] && !first.StartsWith('-') && args.Length % 2 == 1;
for (var i = 1; i < args.Length && isUnderstood; i += 2)
{
    isUnderstood = int.TryParse(args[i + 1], out var number) && number >= 50 && args[i] is "--accounts" or "--games";
    if (args[i] == "--accounts")
        accounts = number;
    else
        games = number;
}
if (!isUnderstood)
{
    Console.Error.WriteLine(Usage);
    return 2;
}

// Standard output holds only the table, so errors go to standard error.
Log.IsRead = _ => false;
Log.Output = entry => Console.Error.WriteLine(entry.Message);
var folder = args[0];
if (!File.Exists(Path.Combine(folder, "backend.db")))
{
    Console.Error.WriteLine($"Filling the database in {folder}");
    await Filling.Fill(folder, accounts, games);
}
await new Measures(folder, Console.Out).Run();
await Siege.Measure(Console.Out);
return 0;
