/*
 * Runs two KcpControlBlock instances against each other in simulated milliseconds, with no socket
 * or real clock. Connect joins the output of each block to Travel, which puts copies of a packet
 * into travelling with a time of arrival. Run moves now ahead by one at a time, hands over what is
 * due, reads finished messages and updates the blocks. The tests share loss and now with these
 * helpers, so a test changes loss between two runs, and the second run goes on at the time where
 * the first stopped.
 */
using Tavorin.Zorvik.Net.Transport.Kcp;

namespace Tavorin.Zorvik.Net.Tests.Transport;

/// <summary>Two ends of a conversation, and a network between them that loses, doubles and delays.</summary>
public sealed class KcpTests
{
    /// <summary>
    /// A KCP header takes 24 bytes, so 1195 leaves 1171 for data, the piece size that the tests
    /// count with. Tests change values through a with expression, which copies, so this shared
    /// instance stays as it is.
    /// </summary>
    private static readonly KcpSettings Settings = new() { Mtu = 1195, Interval = 10, NoDelay = true, CongestionControl = false };

    private readonly List<(uint At, KcpControlBlock To, byte[] Packet)> travelling = [];
    private readonly Random random = new(7);
    private double loss;
    /// <summary>
    /// Starts shortly before the largest uint: after 1001 steps the time is 0, so longer runs also
    /// cover times that are compared across the overflow.
    /// </summary>
    private uint now = uint.MaxValue - 1000;

    [Theory]
    [InlineData(true, false, 4096)]
    [InlineData(true, true, 128)]
    [InlineData(false, true, 128)]
    public void Everything_arrives_once_and_in_order_over_a_bad_network(bool noDelay, bool congestionControl, int window)
    {
        var (left, right) = Connect(Settings with
        {
            NoDelay = noDelay,
            FastResend = 2,
            CongestionControl = congestionControl,
            DeadLink = 1000,
            SendWindow = window,
            ReceiveWindow = window,
        });
        loss = 1 / 3.0;
        // 1171 bytes just fill one piece and 1172 need two. 100,000 bytes need 86 pieces, which
        // still fit into the smaller window of 128.
        var messages = new[] { 1, 1171, 1172, 100_000 }.Concat(Enumerable.Range(1, 300)).Select(RandomBytes).ToArray();
        foreach (var message in messages)
        {
            left.Send(message);
            right.Send(message);
        }

        var arrived = Run(seconds: 300, left, right, until: all => all.All(one => one.Count == messages.Length));
        Assert.All(arrived, end => Assert.Equal(messages, end));
        // Another minute must bring no message a second time. It also lets the last
        // acknowledgements arrive, without which the counts below would not be 0.
        Assert.All(Run(60, left, right), Assert.Empty);
        Assert.Equal(0, left.SendBufferCount + left.SendQueueCount + left.ReceiveBufferCount + left.ReceiveQueueCount);
        Assert.Equal(KcpControlBlock.Never, left.Check(now));
    }

    [Fact]
    public void The_largest_message_has_255_pieces_which_leave_at_once()
    {
        var (left, right) = Connect(Settings with { SendWindow = 4096, ReceiveWindow = 4096 });
        // A KCP segment carries the free window of its sender, so the answer to this small message
        // tells left how much room there is before 255 pieces leave in a single update.
        left.Send([1]);
        Run(1, left, right);
        var largest = RandomBytes(255 * 1171);
        left.Send(largest);
        left.Update(now);
        Assert.Equal(0, left.SendQueueCount);
        Assert.Equal([largest], Run(1, left, right, until: all => all[1].Count == 1)[1]);
        Assert.Throws<ArgumentException>(() => left.Send(new byte[largest.Length + 1]));
        Assert.Throws<ArgumentException>(() => left.Send([]));
    }

    [Fact]
    public void A_receiver_that_pauses_stops_the_sender_and_gets_the_rest_later()
    {
        var (left, right) = Connect(Settings with { ReceiveWindow = 32 });
        for (var i = 0; i < 100; i++)
            left.Send([(byte)i]);
        // Only left is read, so right keeps what it gets: 32 messages of one piece fill its
        // window, and 100 - 32 = 68 stay with left.
        Run(5, left);
        Assert.Equal((32, 0), (right.ReceiveQueueCount, right.ReceiveBufferCount));
        Assert.Equal(68, left.SendQueueCount + left.SendBufferCount);

        // The message that there is room again gets lost, so the sender has to ask.
        loss = 1;
        var first = Run(1, right)[0];
        loss = 0;
        var rest = Run(20, left, right, until: all => all[1].Count == 68)[1];
        Assert.Equal(Enumerable.Range(0, 100), first.Concat(rest).Select(message => (int)message[0]));
    }

    [Fact]
    public void A_connection_without_another_end_is_a_dead_link()
    {
        var (left, _) = Connect(Settings with { DeadLink = 5 });
        loss = 1;
        left.Send([1]);
        Run(1, left);
        Assert.False(left.IsDead);
        Run(10, left);
        Assert.True(left.IsDead);
    }

    /// <summary>Otherwise, a stranger who reads nothing could have a server send the same for minutes.</summary>
    [Fact]
    public void An_end_that_acknowledges_nothing_is_sent_one_piece_again_and_again_and_the_rest_when_it_is_back()
    {
        var (left, right) = Connect(Settings with { SendWindow = 4096, ReceiveWindow = 4096, DeadLink = 1000 });
        loss = 1;
        var messages = Enumerable.Range(0, 200).Select(_ => RandomBytes(1000)).ToArray();
        foreach (var message in messages)
            left.Send(message);
        Run(20, left);
        var size = left.Size;
        // The lower bound is the content alone, 200 messages of 1000 bytes. The upper one allows
        // 400 bytes more for each message.
        Assert.InRange(size, 200 * 1000, 200 * 1400);

        loss = 0;
        var heard = 0;
        for (var i = 0; i < 20_000; i++, now++)
        {
            left.Update(now);
            // Counts what left sends and takes it away before it reaches right. If left repeated
            // its whole window, one round alone would give 200 or more instead of at most 10.
            heard += travelling.Count;
            travelling.Clear();
        }
        Assert.InRange(heard, 1, 10);
        Assert.Equal(messages, Run(10, left, right, until: all => all[1].Count == messages.Length)[1]);
        Run(1, left, right);
        Assert.InRange(left.Size, 0, size / 10);
    }

    [Fact]
    public void An_acknowledgement_that_comes_again_does_not_count()
    {
        var (left, right) = Connect(Settings with { FastResend = 2 });
        // Only the second message arrives.
        _ = Send(left, [1]);
        Assert.Equal(0, right.Input(Send(left, [2]), now));
        var acknowledgement = Send(right);
        // The acknowledgement of the second message passes over the first. If its repeats counted,
        // two of them would reach FastResend and the first message would leave again, only 30 ms
        // after it was sent.
        for (var i = 0; i < 10; i++)
            left.Input(acknowledgement, now);
        left.Update(now += 10);
        Assert.Empty(travelling);

        byte[] Send(KcpControlBlock end, params byte[][] messages)
        {
            foreach (var message in messages)
                end.Send(message);
            end.Update(now += 10);
            var packet = travelling[0].Packet;
            travelling.Clear();
            return packet;
        }
    }

    [Fact]
    public void Damaged_packets_do_no_harm()
    {
        var (left, right) = Connect(Settings);
        left.Send(RandomBytes(500));
        left.Update(now);
        var packet = travelling[0].Packet;
        // 23 bytes are one less than a header. The 300 bytes below have a whole header, but it
        // announces 500 bytes of data.
        Assert.Equal(-1, right.Input(packet.AsSpan(0, 23), now));
        Assert.Equal(-2, right.Input(packet.AsSpan(0, 300), now));
        for (var i = 0; i < 100_000; i++)
        {
            var damaged = (byte[])packet.Clone();
            // Leaves bytes 0 to 3, the conversation id, as they are, so that the damage gets past
            // that check. It hits the other header fields and the first six bytes of data.
            for (var damage = random.Next(1, 8); damage > 0; damage--)
                damaged[random.Next(4, 30)] = (byte)random.Next(256);
            right.Input(damaged, now);
            if (right.PeekSize() is >= 0 and var size)
                right.Receive(new byte[size]);
        }
        Assert.InRange(right.ReceiveQueueCount + right.ReceiveBufferCount, 0, 128);
    }

    private (KcpControlBlock Left, KcpControlBlock Right) Connect(KcpSettings settings)
    {
        var pool = PeerSegment.CreatePool();
        KcpControlBlock left = null!, right = null!;
        // Each lambda reads the variable of the other end only when a packet leaves, and by then
        // both are assigned.
        left = new KcpControlBlock(0, settings, pool, packet => Travel(right, packet));
        right = new KcpControlBlock(0, settings, pool, packet => Travel(left, packet));
        return (left, right);
    }

    private void Travel(KcpControlBlock to, ReadOnlySpan<byte> packet)
    {
        for (var copies = random.Next(10) == 0 ? 2 : 1; copies > 0; copies--)
        {
            // Each copy is lost on its own. NextDouble stays below 1, so a loss of 1 drops
            // everything and a loss of 0 nothing. Delays of 10 to 59 ms let a later packet
            // overtake an earlier one.
            if (random.NextDouble() >= loss)
                travelling.Add((now + (uint)random.Next(10, 60), to, packet.ToArray()));
        }
    }

    /// <summary>Lets time pass, and reads at the given ends only.</summary>
    private List<byte[]>[] Run(double seconds, params KcpControlBlock[] reading) => Run(seconds, reading, _ => false);

    private List<byte[]>[] Run(double seconds, KcpControlBlock left, KcpControlBlock right, Func<List<byte[]>[], bool> until) =>
        Run(seconds, [left, right], until);

    private List<byte[]>[] Run(double seconds, KcpControlBlock[] reading, Func<List<byte[]>[], bool> until)
    {
        var arrived = reading.Select(_ => new List<byte[]>()).ToArray();
        for (var end = now + (uint)(seconds * 1000); now != end && !until(arrived); now++)
        {
            // ToArray is needed because Update can send, which adds to travelling during the loop.
            // New packets are due at least 10 ms later, so RemoveAll below takes only those that
            // were handed over.
            foreach (var (_, to, packet) in travelling.Where(one => one.At == now).ToArray())
            {
                Assert.Equal(0, to.Input(packet, now));
                to.Update(now);
            }
            travelling.RemoveAll(one => one.At == now);
            foreach (var (kcp, messages) in reading.Zip(arrived))
            {
                for (var size = kcp.PeekSize(); size >= 0; size = kcp.PeekSize())
                {
                    var message = new byte[size];
                    Assert.Equal(size, kcp.Receive(message));
                    messages.Add(message);
                }
                kcp.Update(now);
            }
        }
        return arrived;
    }

    private byte[] RandomBytes(int count)
    {
        var bytes = new byte[count];
        random.NextBytes(bytes);
        return bytes;
    }
}
