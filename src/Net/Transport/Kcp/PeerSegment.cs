namespace Tavorin.Zorvik.Net.Transport.Kcp;

/// <summary>A numbered piece of a message, on its way out or in.</summary>
public sealed class PeerSegment
{
    /// <summary>The bytes that a segment takes besides its payload.</summary>
    private const int HeadSize = 100;

    private byte[] bytes = [];
    private int length;

    public uint Number { get; set; }

    /// <summary>How many pieces of the same message follow.</summary>
    public byte Fragment { get; set; }

    public ReadOnlySpan<byte> Payload => bytes.AsSpan(0, length);

    /// <summary>How much memory the segment takes, in bytes.</summary>
    internal int Size => HeadSize + bytes.Length;

    internal int Transmissions { get; set; }

    /// <summary>When the segment is sent again, unless it is acknowledged before.</summary>
    internal uint ResendAt { get; set; }

    internal uint Timeout { get; set; }

    /// <summary>How often a later segment was acknowledged before this one.</summary>
    internal int Overtaken { get; set; }

    /// <summary>A pool of segments for all conversations of one thread.</summary>
    public static PeerPool<PeerSegment> CreatePool() => new(() => new PeerSegment(), segment => segment.Reset(), count: 32);

    internal void Fill(ReadOnlySpan<byte> payload)
    {
        // Most messages are short. A segment that has held a long one keeps its memory.
        if (payload.Length > bytes.Length)
            bytes = new byte[(payload.Length + 63) & ~63];
        payload.CopyTo(bytes);
        length = payload.Length;
    }

    private void Reset()
    {
        (Number, Fragment, length) = (0, 0, 0);
        (Transmissions, ResendAt, Timeout, Overtaken) = (0, 0, 0, 0);
    }
}
