/*
 * Wraps the datagrams of a UdpNetwork, for a client as well as for a server, and drops some at
 * random when they are sent and when they are received. With a loss of 0.3 on one side only, a
 * datagram and its answer both get through with a chance of 0.7 × 0.7 = 0.49. The delay is added
 * on receipt alone.
 */
using System.Net;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Wire;

/// <summary>The real network, but some of the datagrams get lost in both directions, and the others arrive later.</summary>
internal sealed class LossyNetwork(double loss, TimeSpan delay = default) : IDatagramNetwork
{
    private readonly UdpNetwork network = new();

    public IDatagrams Connect(IPEndPoint server, KcpPeerConfig config) => new LossyDatagrams(network.Connect(server, config), loss, delay);

    public IDatagrams Listen(ushort port, KcpPeerConfig config) => new LossyDatagrams(network.Listen(port, config), loss, delay);

    private sealed class LossyDatagrams(IDatagrams datagrams, double loss, TimeSpan delay) : IDatagrams
    {
        private readonly Random random = new();
        private readonly Queue<(TimeSpan At, byte[] Datagram, byte[] Sender)> late = [];

        public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
        {
            // With a delay, each call first empties the socket into the queue, because a
            // datagram's waiting time counts from when it is read here.
            while (datagrams.TryReceive(datagram, sender, out length))
            {
                if (random.NextDouble() < loss)
                    continue;
                if (delay == default)
                    return true;
                // The datagram and its sender are copied, since the next turn of the loop writes
                // into the same buffers.
                late.Enqueue((Clock.WallTime + delay, datagram[..length].ToArray(), sender.Buffer.ToArray()));
            }
            // The delay is the same for all, so the head of the queue is due first. With 50 ms, a
            // datagram read at 1.000 s is handed out by the first call from 1.050 s on.
            if (!late.TryPeek(out var next) || next.At > Clock.WallTime)
                return false;
            late.Dequeue();
            next.Datagram.CopyTo(datagram);
            next.Sender.CopyTo(sender.Buffer);
            length = next.Datagram.Length;
            return true;
        }

        public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
        {
            if (random.NextDouble() >= loss)
                datagrams.Send(datagram, receiver);
        }

        public void Dispose() => datagrams.Dispose();
    }
}
