using System.Globalization;
using System.Net;
using Microsoft.AspNetCore.Connections;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Limits how many connections are open. Each takes memory, and is a file of this process: without a free one the server can't even read its
/// database. One network address can't take the places of all others. Nor can several together: when all places are taken, and an address with
/// fewer connections wants one, the address with the most loses its oldest.
/// </summary>
/// <param name="most">How many can be open.</param>
/// <param name="isBehindProxy">Whether all connections come from a proxy. Then only the proxy can limit each network address.</param>
/// <param name="time">The clock.</param>
internal sealed class Connections(int most, bool isBehindProxy, TimeProvider time)
{
    private const int MostOfAll = 20_000;

    /// <summary>In bytes. An idle connection takes 8 KB, and one whose device sends what nobody reads, or reads nothing itself, up to this.</summary>
    private const int LargestSize = 100 * 1024;

    private const int SecondsBetweenWarnings = 60;

    /// <summary>The connections of each network address, the oldest first.</summary>
    private readonly Dictionary<string, List<ConnectionContext>> open = [];
    private int all;
    private long? lastWarning;

    private int MostOfOne => most / 4;

    /// <summary>How many connections leave half of this machine's memory to everything else, and files to those that are turned away.</summary>
    public static int FindMost() =>
        (int)Math.Min(Math.Min(MostOfAll, FindFreeFiles() * 3L / 4), GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 2 / LargestSize);

    /// <summary>Serves a connection until its end, or closes it at once.</summary>
    public async Task Serve(ConnectionContext connection, ConnectionDelegate serve)
    {
        var address = isBehindProxy ? null : (connection.RemoteEndPoint as IPEndPoint)?.Address;
        var network = address is null ? "" : NetworkAddress.Of(address);
        if (!TryEnter(connection, network, address))
            return;
        try
        {
            await serve(connection);
        }
        finally
        {
            Leave(connection, network);
        }
    }

    private bool TryEnter(ConnectionContext connection, string network, IPAddress? address)
    {
        ConnectionContext? replaced = null;
        lock (open)
        {
            var ofOne = open.GetValueOrDefault(network)?.Count ?? 0;
            if (address is not null && ofOne >= MostOfOne)
            {
                Warn($"{address} has {ofOne} open, as many as one network address can have.");
                return false;
            }
            if (all >= most)
            {
                Warn($"{all} are open, as many as this server can have.");
                var (crowd, theirs) = open.MaxBy(one => one.Value.Count);
                if (theirs.Count <= ofOne + 1)
                    return false;
                replaced = theirs[0];
                Remove(replaced, crowd);
            }
            if (!open.TryGetValue(network, out var own))
                open.Add(network, own = []);
            own.Add(connection);
            all++;
        }
        replaced?.Abort();
        return true;
    }

    private void Leave(ConnectionContext connection, string network)
    {
        lock (open)
            Remove(connection, network);
    }

    /// <summary>A connection that was replaced has been removed already when it ends.</summary>
    private void Remove(ConnectionContext connection, string network)
    {
        if (!open.TryGetValue(network, out var own) || !own.Remove(connection))
            return;
        all--;
        if (own.Count == 0)
            open.Remove(network);
    }

    private void Warn(string reason)
    {
        if (lastWarning is { } last && time.GetElapsedTime(last).TotalSeconds < SecondsBetweenWarnings)
            return;
        lastWarning = time.GetTimestamp();
        Log.Warning($"Connections were turned away: {reason}");
    }

    /// <summary>
    /// How many connections this process has files for. .NET has raised the number of files as far as the system allows. Without a free one, it
    /// ends the process.
    /// </summary>
    public static int FindFreeFiles()
    {
        const string Limits = "/proc/self/limits", Line = "Max open files";
        // Other systems than Linux allow at least as many files. Some 230 are the program's own, most of them libraries.
        const int Usual = 10_240, Own = 300;
        var most = File.Exists(Limits)
            && File.ReadLines(Limits).FirstOrDefault(line => line.StartsWith(Line, StringComparison.Ordinal)) is { } line
            && int.TryParse(line[Line.Length..].Split(' ', StringSplitOptions.RemoveEmptyEntries)[0], CultureInfo.InvariantCulture, out var found)
                ? found
                : Usual;
        return Math.Max(1, most - Own);
    }
}
