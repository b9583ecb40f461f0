using System.Net;
using System.Net.Sockets;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// A client's way to a server whose name has several addresses, of which some may let nothing in. Datagrams go to all of them until one answers,
/// and then only there. An address that fails is left out, unless it is the last one.
/// </summary>
internal sealed class FirstToAnswer : IDatagrams
{
    private IDatagrams[] ways = [];

    /// <exception cref="SocketException">There is no way to any of the addresses.</exception>
    public FirstToAnswer(IPAddress[] addresses, Func<IPAddress, IDatagrams> connect)
    {
        foreach (var address in addresses)
        {
            try
            {
                ways = [.. ways, connect(address)];
            }
            catch (SocketException) when (ways.Length > 0 || address != addresses[^1])
            {
                // This device has no such network. Many have no IPv6.
            }
        }
    }

    public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
    {
        foreach (var way in ways)
        {
            try
            {
                if (!way.TryReceive(datagram, sender, out length))
                    continue;
                if (ways.Length > 1)
                    Close([.. ways.Except([way])]);
                return true;
            }
            catch (SocketException) when (ways.Length > 1)
            {
                Close(way);
            }
        }
        length = 0;
        return false;
    }

    public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
    {
        foreach (var way in ways)
        {
            try
            {
                way.Send(datagram, receiver);
            }
            catch (SocketException) when (ways.Length > 1)
            {
                Close(way);
            }
        }
    }

    public void Dispose() => Close(ways);

    private void Close(params IDatagrams[] left)
    {
        foreach (var way in left)
            way.Dispose();
        ways = [.. ways.Except(left)];
    }
}
