namespace Tavorin.Zorvik.Net.Transport.Kcp;

/// <summary>Sends a packet. Its memory is used again after the call.</summary>
public delegate void KcpOutput(ReadOnlySpan<byte> packet);

/// <summary>Collects segments, and sends them when no more fit into one packet.</summary>
internal ref struct Packet(Span<byte> room, KcpOutput output)
{
    private readonly Span<byte> room = room;
    private readonly KcpOutput output = output;
    private int count;

    public void Add(SegmentHeader header, ReadOnlySpan<byte> payload = default)
    {
        if (count + SegmentHeader.Size + payload.Length > room.Length)
            Leave();
        header.Write(room[count..]);
        payload.CopyTo(room[(count + SegmentHeader.Size)..]);
        count += SegmentHeader.Size + payload.Length;
    }

    public void Leave()
    {
        if (count > 0)
            output(room[..count]);
        count = 0;
    }
}
