using System.Buffers;
using System.Buffers.Binary;

namespace Tavorin.Zorvik.Net.Messages;

/// <summary>
/// The first byte of everything that a transport carries. Messages follow, each after its length. Messages that
/// are too long for the transport are cut, and joined again by the other end.
/// No mark is 0 or stands alone, because some transports take such messages for their own.
/// </summary>
internal enum Mark : byte
{
    Complete = 1,
    GoesOn = 2,
}

/// <summary>The messages that wait to be sent through one channel of a connection.</summary>
internal sealed class Outbox(IConnections connections, int connection, Channel channel)
{
    /// <summary>The free bytes before a message: for the mark, if it is sent alone, and for its length.</summary>
    public const int HeadSize = 1 + sizeof(int);

    private readonly byte[] batch = new byte[connections.GetBatchThreshold(channel)];
    private int count = 1;

    /// <summary>
    /// Takes a message that begins with <see cref="HeadSize"/> free bytes. The caller may change it again afterwards. A message that may get
    /// lost can't be cut, so it is dropped if it is too long: a relay passes on what devices send, even if it is wrong.
    /// </summary>
    public void Add(Span<byte> message)
    {
        if (channel != Channel.Reliable && message.Length > connections.GetLargestMessage(channel))
            return;
        BinaryPrimitives.WriteInt32LittleEndian(message[1..], message.Length - HeadSize);
        if (message.Length - 1 > batch.Length - count)
            Flush();
        if (message.Length > batch.Length)
        {
            Send(message);
            return;
        }
        message[1..].CopyTo(batch.AsSpan(count));
        count += message.Length - 1;
    }

    public void Flush()
    {
        if (count == 1)
            return;
        var messages = batch.AsSpan(0, count);
        count = 1;
        Send(messages);
    }

    private void Send(Span<byte> messages)
    {
        // The mark of each further part takes the place of a byte that has left already.
        var step = connections.GetLargestMessage(channel) - 1;
        for (; messages.Length - 1 > step; messages = messages[step..])
            Send(Mark.GoesOn, messages[..(step + 1)]);
        Send(Mark.Complete, messages);
    }

    private void Send(Mark mark, Span<byte> messages)
    {
        messages[0] = (byte)mark;
        connections.Send(connection, messages, channel);
    }
}

/// <summary>Joins messages that were cut. Its memory grows only with what has arrived, up to the largest message.</summary>
/// <param name="isNarrow">Whether the transport can't carry the largest message whole. Otherwise, no message is cut.</param>
internal sealed class Inbox(bool isNarrow)
{
    private readonly ArrayBufferWriter<byte> parts = new();
    private bool isComplete = true;

    /// <summary>The messages that this piece completes. They are valid until the next piece arrives.</summary>
    public ReadOnlySpan<byte> Open(ReadOnlySpan<byte> piece, Channel channel)
    {
        var mark = piece.IsEmpty ? default : (Mark)piece[0];
        if (mark is not (Mark.Complete or Mark.GoesOn) || mark == Mark.GoesOn && !(isNarrow && channel == Channel.Reliable))
            throw new InvalidDataException($"Nothing begins with the mark {mark}.");
        if (mark == Mark.Complete && (isComplete || channel != Channel.Reliable))
            return piece[1..];

        if (isComplete)
            parts.ResetWrittenCount();
        if (parts.WrittenCount + piece.Length > MessageWriter.LargestMessage)
            throw new InvalidDataException($"A message has more than {MessageWriter.LargestMessage} bytes.");
        parts.Write(piece[1..]);
        isComplete = mark == Mark.Complete;
        return isComplete ? parts.WrittenSpan : [];
    }
}
