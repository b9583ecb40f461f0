namespace Tavorin.Zorvik.Net.Transport.Kcp;

/// <summary>
/// One end of a KCP conversation: messages arrive whole, once and in order, over packets that get lost, come twice or late.
/// It has neither a socket nor a clock. Its owner passes packets on in both directions, and gives it the time in
/// milliseconds, which may wrap around.
/// </summary>
public sealed class KcpControlBlock(uint conversation, KcpSettings settings, PeerPool<PeerSegment> pool, KcpOutput output)
{
    /// <summary>What <see cref="Check"/> answers while there is nothing to send.</summary>
    public const uint Never = uint.MaxValue;

    /// <summary>In a segment, the number of pieces that follow takes one byte.</summary>
    public const int MostFragments = 255;

    /// <summary>A segment that was sent so often is repeated only after its time-out, even if later ones have arrived.</summary>
    private const int MostFastTransmissions = 5;

    /// <summary>Short enough that data is soon repeated after the network was interrupted.</summary>
    private const uint LongestTimeout = 5000;

    /// <summary>
    /// How many segments are repeated while none is acknowledged, and how many more for each that is. After that, only the first is repeated:
    /// the other end can't read the others without it. So an end that acknowledges nothing causes little traffic.
    /// </summary>
    private const int MostRepeats = 16, RepeatsForOne = 3;

    /// <summary>
    /// The most segments that leave for the first time in one update: all of the longest message. Thousands at once would hold up the owner.
    /// </summary>
    private const int MostNew = 256;

    /// <summary>How much memory a collection takes for each segment that it has room for.</summary>
    private const int SizeOfPlace = 32;

    private const uint FirstProbe = 7000;
    private const uint LongestProbe = 120000;

    private readonly uint shortestTimeout = settings.NoDelay ? 30u : 100u;

    // Segments wait until the windows let them be sent. Then they are kept until they are acknowledged.
    private readonly Queue<PeerSegment> waiting = [];
    private readonly Dictionary<uint, PeerSegment> sent = [];
    private uint firstSent;
    private uint nextNumber;
    private byte piecesToFollow;

    // The received segments: without gaps from nextToRead up to expected, and with gaps after that.
    private readonly Dictionary<uint, PeerSegment> received = [];
    private uint nextToRead;
    private uint expected;

    private readonly List<(uint Number, uint Timestamp)> acknowledgements = [];
    private uint? lastFlush;

    private uint timeout = 200;
    private int roundTripVariation;

    private int remoteWindow = 128;
    private double congestionWindow = 1;
    private double slowStartEnd = 2;
    private bool mustAskWindow;
    private bool mustTellWindow;
    private int repeats = MostRepeats;
    private uint probeWait;
    private long sizeOfSegments;
    private uint probeAt;

    /// <summary>A segment was sent as often as the settings allow, and never acknowledged.</summary>
    public bool IsDead { get; private set; }

    /// <summary>How long an acknowledgement takes, smoothed; 0 before the first.</summary>
    public int RoundTripTime { get; private set; }

    /// <summary>The number of the first data that the other end has not acknowledged.</summary>
    public uint FirstSent => firstSent;

    public int SendQueueCount => waiting.Count;

    public int SendBufferCount => sent.Count;

    public int ReceiveQueueCount => (int)(expected - nextToRead);

    public int ReceiveBufferCount => received.Count - ReceiveQueueCount;

    /// <summary>How much memory all segments take that wait here, on their way out or in. In bytes.</summary>
    public long Size => sizeOfSegments + SizeOfPlace * (long)(waiting.Capacity + sent.Capacity + received.Capacity);

    private int LargestPayload => settings.Mtu - SegmentHeader.Size;

    private int MostPieces => Math.Min(MostFragments, settings.ReceiveWindow);

    private ushort FreeWindow => (ushort)Math.Clamp(settings.ReceiveWindow - ReceiveQueueCount, 0, ushort.MaxValue);

    /// <summary>Takes a message to be sent with the next updates.</summary>
    public void Send(ReadOnlySpan<byte> message)
    {
        var pieces = (message.Length + LargestPayload - 1) / LargestPayload;
        if (pieces == 0 || pieces > MostPieces)
            throw new ArgumentException($"A message has between 1 and {MostPieces * LargestPayload} bytes, not {message.Length}.");
        while (pieces-- > 0)
        {
            var length = Math.Min(message.Length, LargestPayload);
            waiting.Enqueue(Keep(message[..length], (byte)pieces));
            message = message[length..];
        }
    }

    /// <summary>Drops the messages that wait. If a part of one was already sent, the rest of it is sent, too.</summary>
    public void ClearSendQueue()
    {
        int begun = piecesToFollow;
        for (var left = waiting.Count; left > 0; left--)
        {
            var segment = waiting.Dequeue();
            if (begun-- > 0)
                waiting.Enqueue(segment);
            else
                Drop(segment);
        }
    }

    /// <summary>The size of the next message, or -1 while none is complete.</summary>
    public int PeekSize()
    {
        if (ReceiveQueueCount == 0 || received[nextToRead].Fragment >= ReceiveQueueCount)
            return -1;
        var size = 0;
        for (uint piece = 0, last = received[nextToRead].Fragment; piece <= last; piece++)
            size += received[nextToRead + piece].Payload.Length;
        return size;
    }

    /// <summary>Takes the next message, which has to be complete, and answers its size.</summary>
    public int Receive(Span<byte> message)
    {
        var wasFull = FreeWindow == 0;
        var size = 0;
        for (int left = received[nextToRead].Fragment; left >= 0; left--)
        {
            received.Remove(nextToRead++, out var segment);
            segment!.Payload.CopyTo(message[size..]);
            size += segment.Payload.Length;
            Drop(segment);
        }
        mustTellWindow |= wasFull;
        return size;
    }

    /// <summary>
    /// Takes a packet that has arrived. Answers 0, or what is wrong with it: -1 for one that is no part of this conversation,
    /// -2 for a segment that cannot be as long as it says, -3 for an unknown command.
    /// </summary>
    public int Input(ReadOnlySpan<byte> packet, uint now)
    {
        if (packet.Length < SegmentHeader.Size)
            return -1;
        var firstBefore = firstSent;
        uint? latest = null;
        while (packet.Length >= SegmentHeader.Size)
        {
            var header = SegmentHeader.Read(packet);
            packet = packet[SegmentHeader.Size..];
            if (header.Conversation != conversation)
                return -1;
            if (header.Length > packet.Length || header.Fragment >= MostPieces)
                return -2;
            if (header.Command is < Command.Push or > Command.TellWindow)
                return -3;

            remoteWindow = header.Window;
            while (firstSent != nextNumber && IsBefore(firstSent, header.Expected))
                Acknowledge(firstSent);

            if (header.Command == Command.Acknowledge)
            {
                Measure((int)(now - header.Timestamp));
                // The same acknowledgement may come again. A flood of them would keep a server busy with counting.
                if (Acknowledge(header.Number) && (latest is not { } other || IsBefore(other, header.Number)))
                    latest = header.Number;
            }
            else if (header.Command == Command.Push)
            {
                Take(header, packet[..(int)header.Length]);
            }
            mustTellWindow |= header.Command == Command.AskWindow;
            packet = packet[(int)header.Length..];
        }

        if (latest is { } newest)
            CountOvertaken(newest);
        if (firstSent != firstBefore && congestionWindow < remoteWindow)
            congestionWindow += congestionWindow < slowStartEnd ? 1 : 1 / congestionWindow + 1 / 16.0;
        return 0;
    }

    /// <summary>Sends what is due. To be called again and again, at the latest when <see cref="Check"/> says so.</summary>
    public void Update(uint now)
    {
        if (Check(now) == 0)
            Flush(now);
    }

    /// <summary>How long <see cref="Update"/> has nothing to do, unless something is sent or arrives before.</summary>
    public uint Check(uint now)
    {
        if (waiting.Count == 0 && sent.Count == 0 && acknowledgements.Count == 0 && !mustTellWindow)
            return Never;
        return lastFlush is { } last ? (uint)Math.Max(0, settings.Interval - (long)(now - last)) : 0;
    }

    /// <summary>Sends the data that is not acknowledged yet without waiting for its time, but no more of it than any update does.</summary>
    public void FlushAll(uint now)
    {
        foreach (var segment in sent.Values)
            segment.ResendAt = now;
        congestionWindow = settings.SendWindow;
        Flush(now);
    }

    /// <summary>Compares two numbers or times, which begin at 0 again after the largest one.</summary>
    private static bool IsBefore(uint one, uint other) => (int)(one - other) < 0;

    private PeerSegment Keep(ReadOnlySpan<byte> payload, byte fragment)
    {
        var segment = pool.Take();
        segment.Fill(payload);
        segment.Fragment = fragment;
        sizeOfSegments += segment.Size;
        return segment;
    }

    private void Drop(PeerSegment segment)
    {
        sizeOfSegments -= segment.Size;
        pool.Return(segment);
    }

    private void Flush(uint now)
    {
        lastFlush = now;
        var packet = new Packet(stackalloc byte[settings.Mtu], output);
        var header = new SegmentHeader(conversation, Command.Acknowledge, 0, FreeWindow, 0, 0, expected, 0);

        foreach (var (number, timestamp) in acknowledgements)
            packet.Add(header with { Number = number, Timestamp = timestamp });
        acknowledgements.Clear();

        Probe(now);
        if (mustAskWindow)
            packet.Add(header with { Command = Command.AskWindow });
        if (mustTellWindow)
            packet.Add(header with { Command = Command.TellWindow });
        mustAskWindow = mustTellWindow = false;

        LetIn();
        var wasLost = false;
        var wasOvertaken = false;
        for (var number = firstSent; number != nextNumber; number++)
        {
            if (!sent.TryGetValue(number, out var segment))
                continue;
            var isExtra = number != firstSent && segment.Transmissions > 0;
            if ((isExtra && repeats == 0) || !IsDue(segment, now, ref wasLost, ref wasOvertaken))
                continue;
            if (isExtra)
                repeats--;
            segment.Transmissions++;
            IsDead |= segment.Transmissions >= settings.DeadLink;
            packet.Add(
                header with
                {
                    Command = Command.Push,
                    Fragment = segment.Fragment,
                    Timestamp = now,
                    Number = number,
                    Length = (uint)segment.Payload.Length,
                },
                segment.Payload);
        }
        packet.Leave();
        Slow(wasLost, wasOvertaken);
    }

    /// <summary>False if the segment was acknowledged before.</summary>
    private bool Acknowledge(uint number)
    {
        if (!sent.Remove(number, out var segment))
            return false;
        Drop(segment);
        repeats = Math.Min(repeats + RepeatsForOne, MostRepeats);
        while (firstSent != nextNumber && !sent.ContainsKey(firstSent))
            firstSent++;
        return true;
    }

    private void Measure(int roundTrip)
    {
        // Only a forged packet is acknowledged before it was sent.
        if (roundTrip < 0)
            return;
        if (RoundTripTime == 0)
        {
            (RoundTripTime, roundTripVariation) = (Math.Max(1, roundTrip), roundTrip / 2);
        }
        else
        {
            roundTripVariation = (int)((3L * roundTripVariation + Math.Abs((long)roundTrip - RoundTripTime)) / 4);
            RoundTripTime = (int)Math.Max(1, (7L * RoundTripTime + roundTrip) / 8);
        }
        var expectedTime = RoundTripTime + Math.Max(settings.Interval, 4L * roundTripVariation);
        timeout = (uint)Math.Clamp(expectedTime, shortestTimeout, LongestTimeout);
    }

    private void CountOvertaken(uint newest)
    {
        for (var number = firstSent; number != nextNumber && IsBefore(number, newest); number++)
        {
            if (sent.TryGetValue(number, out var segment))
                segment.Overtaken++;
        }
    }

    private void Take(SegmentHeader header, ReadOnlySpan<byte> payload)
    {
        var ahead = (int)(header.Number - nextToRead);
        if (ahead >= settings.ReceiveWindow)
            return;
        // A segment that comes again is acknowledged again, because the first acknowledgement may be lost.
        if (acknowledgements.Count < settings.ReceiveWindow)
            acknowledgements.Add((header.Number, header.Timestamp));
        if (ahead < 0 || received.ContainsKey(header.Number))
            return;

        received.Add(header.Number, Keep(payload, header.Fragment));
        while (received.ContainsKey(expected))
            expected++;
    }

    /// <summary>If the other end had no room left, asks now and then whether it has some: its own message about that may be lost.</summary>
    private void Probe(uint now)
    {
        if (remoteWindow > 0)
        {
            probeWait = 0;
            return;
        }
        if (probeWait > 0 && IsBefore(now, probeAt))
            return;
        mustAskWindow = probeWait > 0;
        probeWait = probeWait == 0 ? FirstProbe : Math.Min(probeWait + probeWait / 2, LongestProbe);
        probeAt = now + probeWait;
    }

    /// <summary>Takes as many of the waiting segments as the windows allow, so that they are sent.</summary>
    private void LetIn()
    {
        var window = Math.Min(settings.SendWindow, remoteWindow);
        if (settings.CongestionControl)
            window = Math.Min(window, (int)congestionWindow);
        for (var left = MostNew; left > 0 && nextNumber - firstSent < window && waiting.TryDequeue(out var segment); left--)
        {
            segment.Number = nextNumber;
            piecesToFollow = segment.Fragment;
            sent.Add(nextNumber++, segment);
        }
    }

    private bool IsDue(PeerSegment segment, uint now, ref bool wasLost, ref bool wasOvertaken)
    {
        if (segment.Transmissions == 0)
        {
            segment.Timeout = timeout;
            segment.ResendAt = now + timeout + (settings.NoDelay ? 0 : timeout / 8);
            return true;
        }
        if (!IsBefore(now, segment.ResendAt))
        {
            segment.Timeout += settings.NoDelay ? segment.Timeout / 2 : Math.Max(segment.Timeout, timeout);
            segment.Timeout = Math.Min(segment.Timeout, LongestTimeout);
            wasLost = true;
        }
        else if (settings.FastResend > 0 && segment.Overtaken >= settings.FastResend && segment.Transmissions <= MostFastTransmissions)
        {
            wasOvertaken = true;
        }
        else
        {
            return false;
        }
        segment.Overtaken = 0;
        segment.ResendAt = now + segment.Timeout;
        return true;
    }

    private void Slow(bool wasLost, bool wasOvertaken)
    {
        if (wasOvertaken)
        {
            slowStartEnd = Math.Max(2, (nextNumber - firstSent) / 2);
            congestionWindow = slowStartEnd + settings.FastResend;
        }
        if (wasLost)
        {
            slowStartEnd = Math.Max(2, congestionWindow / 2);
            congestionWindow = 1;
        }
    }
}
