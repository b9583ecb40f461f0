using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Connections;
using Tavorin.Nimbrel.Engine;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Turns connections away while enough are open. Each is a file of this process, and without a free one the server can't even read its database.
/// One network address can't take the places of all others.
/// </summary>
/// <param name="files">The number of files that this process may open.</param>
/// <param name="isBehindProxy">Whether all connections come from a proxy. Then only the proxy can limit each network address.</param>
/// <param name="time">The clock.</param>
internal sealed class Connections(int files, bool isBehindProxy, TimeProvider time)
{
    /// <summary>An idle connection takes 8 KB, and one with half a request up to 70 KB.</summary>
    private const int MostOfAll = 20_000;

    private const int SecondsBetweenWarnings = 60;

    private readonly int most = Math.Min(MostOfAll, files / 4 * 3);
    private readonly Dictionary<string, int> open = [];
    private int all;
    private long? lastWarning;

    private int MostOfOne => most / 4;

    /// <summary>The number of files that this process may open. .NET has raised it as far as the system allows.</summary>
    public static int FindMostFiles()
    {
        const string Limits = "/proc/self/limits", Line = "Max open files";
        // Other systems than Linux allow at least as many.
        const int Usual = 10_240;
        return File.Exists(Limits)
            && File.ReadLines(Limits).FirstOrDefault(line => line.StartsWith(Line, StringComparison.Ordinal)) is { } line
            && int.TryParse(line[Line.Length..].Split(' ', StringSplitOptions.RemoveEmptyEntries)[0], CultureInfo.InvariantCulture, out var most)
                ? most
                : Usual;
    }

    /// <summary>The part of an address that stands for its user. Of an IPv6 address, many homes can choose all but the first 56 bits.</summary>
    internal static string? NetworkOf(IPAddress? sender) => sender switch
    {
        null => null,
        { IsIPv4MappedToIPv6: true } address => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } address => Convert.ToHexString(address.GetAddressBytes().AsSpan(0, 7)),
        var address => $"{address}",
    };

    /// <summary>Serves a connection until its end, or closes it at once.</summary>
    public async Task Serve(ConnectionContext connection, ConnectionDelegate serve)
    {
        var address = isBehindProxy ? null : (connection.RemoteEndPoint as IPEndPoint)?.Address;
        var network = NetworkOf(address) ?? "";
        if (!TryEnter(network, address))
            return;
        try
        {
            await serve(connection);
        }
        finally
        {
            Leave(network);
        }
    }

    private bool TryEnter(string network, IPAddress? address)
    {
        lock (open)
        {
            var ofOne = open.GetValueOrDefault(network);
            var isOneFull = address is not null && ofOne >= MostOfOne;
            if (all < most && !isOneFull)
            {
                (all, open[network]) = (all + 1, ofOne + 1);
                return true;
            }
            if (lastWarning is not { } last || time.GetElapsedTime(last).TotalSeconds >= SecondsBetweenWarnings)
            {
                lastWarning = time.GetTimestamp();
                Log.Warning("Connections were turned away: " + (isOneFull
                    ? $"{address} has {ofOne} open, as many as one network address can have."
                    : $"{all} are open, as many as this server can have."));
            }
            return false;
        }
    }

    private void Leave(string network)
    {
        lock (open)
        {
            all--;
            if (--open[network] == 0)
                open.Remove(network);
        }
    }
}
