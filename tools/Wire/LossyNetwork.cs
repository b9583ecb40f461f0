using System.Net;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Wire;

/// <summary>The real network, but some of the datagrams get lost in either direction.</summary>
internal sealed class LossyNetwork(double loss) : IDatagramNetwork
{
    private readonly UdpNetwork network = new();

    public IDatagrams Connect(IPEndPoint server, KcpPeerConfig config) => new LossyDatagrams(network.Connect(server, config), loss);

    public IDatagrams Listen(ushort port, KcpPeerConfig config) => new LossyDatagrams(network.Listen(port, config), loss);

    private sealed class LossyDatagrams(IDatagrams datagrams, double loss) : IDatagrams
    {
        private readonly Random random = new();

        public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
        {
            while (datagrams.TryReceive(datagram, sender, out length))
            {
                if (random.NextDouble() >= loss)
                    return true;
            }
            return false;
        }

        public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
        {
            if (random.NextDouble() >= loss)
                datagrams.Send(datagram, receiver);
        }

        public void Dispose() => datagrams.Dispose();
    }
}
