using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Server;

if (args.Contains("--help"))
{
    Console.WriteLine(BackendHost.Help);
    return 0;
}
try
{
    await BackendHost.Create(args).RunAsync();
    return 0;
}
catch (IOException error) when (BackendHost.PlaysGamesOnly(args))
{
    // Nobody needs this port but whoever asks whether the server is up, so another one will do.
    Log.Error($"{error.Message} The games are played all the same.");
    await BackendHost.Create([.. args, "--port", "0"]).RunAsync();
    return 0;
}
catch (Exception error)
{
    Log.Error($"The server cannot start. {error.Message}");
    return 1;
}
