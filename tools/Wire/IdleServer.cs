/*
 * Starts this same program as a server in a second process, connects clients to it from this one,
 * and compares two readings of the server's processor time. The steps are timers on the current
 * loop, which has to exist already and which Measure runs itself. Clients connect after 1 second,
 * the first reading follows 3 seconds later, and the loop quits after the chosen number of
 * seconds.
 */
using System.Diagnostics;
using System.Globalization;

namespace Tavorin.Zorvik.Wire;

internal sealed record IdleResult(int Connections, double ProcessorPercent);

/// <summary>Measures a server in a process of its own, with connections that send nothing.</summary>
internal static class IdleServer
{
    private const int SettleSeconds = 3;

    /// <summary>Null if the server can't start; it prints the reason itself.</summary>
    public static IdleResult? Measure(WireOptions options)
    {
        var port = options.Port.ToString(CultureInfo.InvariantCulture);
        using var server = Process.Start(Environment.ProcessPath!, ["server", "--transport", options.Transport, "--port", port]);
        try
        {
            var loop = GameLoop.Current;
            var connected = 0;
            var used = TimeSpan.Zero;
            var since = 0L;
            loop.After(1, () =>
            {
                // A server that failed at its start has ended by now. Quitting makes Run return
                // early, and the check after it then gives null.
                if (server.HasExited)
                {
                    loop.Quit();
                    return;
                }
                for (var i = 0; i < options.Connections; i++)
                {
                    var client = options.CreateTransport().Client;
                    client.Connected += _ => connected++;
                    client.Disconnected += _ => connected--;
                    client.Connect("127.0.0.1");
                }
            });
            // The first reading waits until the connections have settled, so that the work of
            // accepting them is not counted as idle cost.
            loop.After(1 + SettleSeconds, () => (used, since) = (Used(server), Stopwatch.GetTimestamp()));
            loop.After(1 + SettleSeconds + options.Seconds, loop.Quit);
            loop.Run();
            // The percentage is of one processor: 0.5 seconds of processor time within 10 seconds
            // give 5, and two busy cores give about 200.
            return server.HasExited ? null : new IdleResult(connected, Math.Round(100 * (Used(server) - used) / Stopwatch.GetElapsedTime(since), 1));
        }
        finally
        {
            server.Kill();
        }
    }

    private static TimeSpan Used(Process process)
    {
        // A Process keeps the values it has read, so without this the second reading could repeat
        // the first.
        process.Refresh();
        return process.TotalProcessorTime;
    }
}
