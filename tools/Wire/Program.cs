/*
 * Chooses what to do by the first word and returns 0 for success, 1 for a run that failed or was
 * incomplete, and 2 for wrong usage. Voice comes first and apart, because VoiceTrial makes a loop
 * of its own with manual time. The other roles share one GameLoop, which has to exist before any
 * transport is created, since transports are placed in its scene.
 */
using System.Text.Json;
using Tavorin.Zorvik.Wire;

// Sends messages between two processes, over any of the transports.
const string Usage = """
    Usage: dotnet run --project tools/Wire -- server [--transport peer|kcp|tcp] [--port N]
           dotnet run --project tools/Wire -- client [--transport …] [--host H] [--port N] [--messages N] [--size N] [--loss 0.3] [--unreliable]
           dotnet run --project tools/Wire -- idle   [--transport …] [--port N] [--connections N] [--seconds N]
           dotnet run --project tools/Wire -- voice SPOKEN.wav HEARD.wav [--port N] [--loss 0.1] [--delay N] [--clock 0.001]
      server  returns every message that it gets, until it is ended
      client  sends messages, checks what comes back, and prints one line of JSON
      idle    starts a server, connects to it and sends nothing; prints how much of a processor the server takes
      voice   has one friend speak from a file, and writes what another hears; --clock makes the listener's sound card faster
      --loss  the part of the datagrams that get lost, in both directions; not for tcp
      --delay how many milliseconds late the others arrive, in both directions; only for voice
    """;

// Standard output holds only the result, so errors go to standard error.
Log.IsRead = _ => false;
Log.Output = entry => Console.Error.WriteLine(entry.Message);
// If the spoken file is missing or an option is wrong, this falls through to the next check, where
// "voice" is no role, so the usage is printed.
if (args is ["voice", var spoken, var heard, .. var wishes] && File.Exists(spoken) && WireOptions.Parse(wishes) is { } way)
{
    VoiceTrial.Run(spoken, heard, way);
    return 0;
}
if (args is not [var role and ("server" or "client" or "idle"), .. var rest] || WireOptions.Parse(rest) is not { } options)
{
    Console.Error.WriteLine(Usage);
    return 2;
}

using var loop = new GameLoop();
try
{
    switch (role)
    {
        case "server":
            var server = options.CreateTransport().Server;
            // The echo goes back on the channel it came by, so reliable messages stay reliable
            // both ways, as the client's check of their order needs.
            server.Received += (connection, data, channel) => server.Send(connection, data, channel);
            server.Start();
            loop.Run();
            return 0;
        case "client":
            var echoes = new EchoClient(options);
            // The limit depends on transport and channel, so it is asked of the client that
            // EchoClient has made. No message has gone out yet, as they are sent only while the
            // loop runs.
            if (options.Size > echoes.LargestMessage)
            {
                Console.Error.WriteLine($"Such messages have at most {echoes.LargestMessage} bytes with --transport {options.Transport}.");
                return 2;
            }
            loop.Run();
            // Nothing is sent before the client is connected, so 0 means that no connection came
            // about before it gave up. The result is still printed, with zeros, and the exit code
            // is 1.
            if (echoes.Result.Sent == 0)
                Console.Error.WriteLine($"No server answers at {options.Host}, port {options.Port}. Start a server there with the same --transport.");
            Console.WriteLine(JsonSerializer.Serialize(echoes.Result, JsonSerializerOptions.Web));
            // Complete means that all messages came back, so an unreliable run that loses a single
            // one also returns 1.
            return echoes.IsComplete ? 0 : 1;
        default:
            if (IdleServer.Measure(options) is not { } idle)
                return 1;
            Console.WriteLine(JsonSerializer.Serialize(idle, JsonSerializerOptions.Web));
            return 0;
    }
}
catch (System.Net.Sockets.SocketException error)
{
    Console.Error.WriteLine($"Port {options.Port} cannot be used: {error.Message}. Choose another one with --port.");
    return 1;
}
