using System.Buffers.Binary;

namespace Tavorin.Zorvik.Net.Transport.Kcp;

internal enum Command : byte
{
    Push = 81,
    Acknowledge = 82,
    AskWindow = 83,
    TellWindow = 84,
}

/// <summary>The bytes before the payload of each segment, little-endian.</summary>
/// <param name="Conversation">The same at both ends.</param>
/// <param name="Command">What the segment is for.</param>
/// <param name="Fragment">How many pieces of the same message follow.</param>
/// <param name="Window">How many more segments the sender has room for.</param>
/// <param name="Timestamp">When the segment was sent; an acknowledgement returns it.</param>
/// <param name="Number">The segment's own number, or the acknowledged one.</param>
/// <param name="Expected">The sender has received everything before this number.</param>
/// <param name="Length">The size of the payload.</param>
internal readonly record struct SegmentHeader(
    uint Conversation, Command Command, byte Fragment, ushort Window, uint Timestamp, uint Number, uint Expected, uint Length)
{
    public const int Size = 24;

    public static SegmentHeader Read(ReadOnlySpan<byte> bytes) => new(
        BinaryPrimitives.ReadUInt32LittleEndian(bytes),
        (Command)bytes[4],
        bytes[5],
        BinaryPrimitives.ReadUInt16LittleEndian(bytes[6..]),
        BinaryPrimitives.ReadUInt32LittleEndian(bytes[8..]),
        BinaryPrimitives.ReadUInt32LittleEndian(bytes[12..]),
        BinaryPrimitives.ReadUInt32LittleEndian(bytes[16..]),
        BinaryPrimitives.ReadUInt32LittleEndian(bytes[20..]));

    public void Write(Span<byte> bytes)
    {
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, Conversation);
        bytes[4] = (byte)Command;
        bytes[5] = Fragment;
        BinaryPrimitives.WriteUInt16LittleEndian(bytes[6..], Window);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes[8..], Timestamp);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes[12..], Number);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes[16..], Expected);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes[20..], Length);
    }
}
