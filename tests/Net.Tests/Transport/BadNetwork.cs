using System.Net;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Tests.Transport;

/// <summary>A network within the test that loses, doubles and delays, by the test's clock.</summary>
internal sealed class BadNetwork : IDatagramNetwork
{
    private readonly Random random = new(11);
    private readonly Dictionary<int, Node> nodes = [];
    private int nextPort = 50000;

    public double Loss { get; set; }

    /// <summary>Chooses datagrams that always get lost, by the port of the receiver and their bytes.</summary>
    public Func<int, byte[], bool>? Loses { get; set; }

    public double Doubling { get; set; }

    /// <summary>The longest delay in seconds. Each datagram has its own.</summary>
    public double Delay { get; set; }

    /// <summary>Where the node at a port seems to be. By default, it is on this machine.</summary>
    public Dictionary<int, IPAddress> Places { get; } = [];

    /// <summary>All datagrams that were sent, by the port of the sender.</summary>
    public List<(int From, byte[] Bytes)> Sent { get; } = [];

    public IDatagrams Connect(IPEndPoint server, KcpPeerConfig config) => new Node(this, nextPort++, server.Port);

    public IDatagrams Listen(ushort port, KcpPeerConfig config) => new Node(this, port, 0);

    private sealed class Node : IDatagrams
    {
        private readonly List<(TimeSpan At, int From, byte[] Bytes)> arriving = [];
        private readonly BadNetwork network;
        private readonly int port;
        private readonly int server;

        public Node(BadNetwork network, int port, int server)
        {
            (this.network, this.port, this.server) = (network, port, server);
            network.nodes.Add(port, this);
        }

        public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
        {
            length = 0;
            var next = arriving.FindIndex(one => one.At <= Clock.WallTime);
            if (next < 0)
                return false;
            var (_, from, bytes) = arriving[next];
            arriving.RemoveAt(next);
            length = bytes.Length;
            bytes.CopyTo(datagram);
            var address = new IPEndPoint(network.Places.GetValueOrDefault(from, IPAddress.IPv6Loopback), from).Serialize();
            address.Buffer.CopyTo(sender.Buffer);
            return true;
        }

        public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
        {
            var to = server > 0 ? server : ((IPEndPoint)new IPEndPoint(IPAddress.IPv6Any, 0).Create(receiver)).Port;
            network.Sent.Add((port, datagram.ToArray()));
            if (network.Loses?.Invoke(to, datagram.ToArray()) == true)
                return;
            for (var copies = network.random.NextDouble() < network.Doubling ? 2 : 1; copies > 0; copies--)
            {
                if (network.random.NextDouble() >= network.Loss && network.nodes.TryGetValue(to, out var node))
                    node.arriving.Add((Clock.WallTime + TimeSpan.FromSeconds(network.random.NextDouble() * network.Delay), port, datagram.ToArray()));
            }
        }

        public void Dispose() => network.nodes.Remove(port);
    }
}
