namespace Tavorin.Zorvik.Net.Messages;

/// <summary>Writes values one directly after the other, each in the encoding of its type.</summary>
public sealed class MessageWriter
{
    /// <summary>The most bytes of a message. This is what the widest transport can carry as one message.</summary>
    public const int LargestMessage = 298449;

    private byte[] bytes = new byte[256];
    private int count;

    public Span<byte> Written => bytes.AsSpan(0, count);

    public void Write<T>(T value) => Field<T>.Write(this, value);

    public void Clear() => count = 0;

    /// <summary>Room for the next bytes.</summary>
    internal Span<byte> Take(int length)
    {
        if (length > LargestMessage - count)
            throw new ArgumentException($"A message has at most {LargestMessage} bytes.");
        if (count + length > bytes.Length)
            Array.Resize(ref bytes, Math.Max(count + length, bytes.Length * 2));
        count += length;
        return bytes.AsSpan(count - length, length);
    }
}
