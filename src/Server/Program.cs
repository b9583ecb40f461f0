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
catch (Exception error)
{
    Log.Error($"The server cannot start. {error.Message}");
    return 1;
}
