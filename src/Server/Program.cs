/*
 * Runs the backend host until it ends and returns its result as the exit code. An IOException from
 * the first run leads to a second one on port 0 if the arguments allow it; any other exception
 * there is logged with a remedy and gives 1.
 */
using System.Net.Sockets;
using Microsoft.AspNetCore.Connections;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Server;

if (args.Contains("--help"))
{
    Console.WriteLine(Options.Help);
    return 0;
}
try
{
    return await Run(args);
}
catch (IOException error) when (Options.PlaysGamesOnly(args))
{
    // For a server that only plays games, this port only tells whether the server is up, so another one will do.
    return await Run([.. args, "--port", "0"], $"{error.Message} The games are played all the same.");
}
catch (Exception error)
{
    var remedy = error switch
    {
        { InnerException: AddressInUseException } => " Perhaps this server is running already. Otherwise, choose another port.",
        SocketException { SocketErrorCode: SocketError.AccessDenied } => ": only root can use ports below 1024.",
        _ => "",
    };
    Log.Error($"The server cannot start. {error.Message}{remedy}");
    return 1;
}

// A run that fails has disposed its server before a catch block goes on, so the second try builds
// a new one.
static async Task<int> Run(string[] args, string? trouble = null)
{
    await using var server = BackendHost.Create(args);
    using var log = new HostLog(server.Services.GetRequiredService<ILoggerFactory>());
    if (trouble is not null)
        Log.Error(trouble);
    await server.StartAsync();
    return await BackendHost.WaitForEnd(server);
}
