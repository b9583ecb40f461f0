/*
 * Checks over a simulated network that FirstToAnswer sends to each address it could open until one
 * replies, and only there afterwards. Datagrams are counted in network.Sent, which includes those
 * that nobody receives.
 */
using System.Net;
using System.Net.Sockets;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Tests.Transport;

public sealed class FirstToAnswerTests : LoopTest
{
    private static readonly KcpPeerConfig Config = new();

    private readonly BadNetwork network = new();

    [Fact]
    public void Datagrams_go_to_all_addresses_of_a_server_until_one_answers()
    {
        var (unreachable, silent, right) = (IPAddress.Parse("::2"), IPAddress.Parse("::3"), IPAddress.Loopback);
        using var server = network.Listen(2, Config);
        // The first address fails on opening, the second leads to port 1, where nobody listens,
        // and the third to the server.
        using var client = new FirstToAnswer([unreachable, silent, right], address => address == unreachable
            ? throw new SocketException((int)SocketError.NetworkUnreachable)
            : network.Connect(new IPEndPoint(address, address == silent ? 1 : 2), Config));
        var (datagram, sender) = (new byte[1], new SocketAddress(AddressFamily.InterNetworkV6));

        client.Send([7], sender);
        client.Send([8], sender);
        // Two datagrams to two open addresses make four.
        Assert.Equal(4, network.Sent.Count);
        // Reading also fills sender with the client's address, which the reply needs.
        Assert.True(server.TryReceive(datagram, sender, out _));
        server.Send([9], sender);
        Assert.True(client.TryReceive(datagram, sender, out _));
        Assert.Equal([9], datagram);
        client.Send([10], sender);
        // The reply was the fifth. The last datagram adds only one, where two addresses would make
        // seven.
        Assert.Equal(6, network.Sent.Count);
    }

    [Fact]
    public void A_server_without_an_address_in_reach_is_an_error() =>
        Assert.Throws<SocketException>(() => new FirstToAnswer([IPAddress.Loopback, IPAddress.IPv6Loopback], _ => throw new SocketException()));
}
