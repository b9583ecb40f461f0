namespace Tavorin.Zorvik.Net.Messages;

/// <summary>Reads what a <see cref="MessageWriter"/> wrote. Bytes that make no sense are an <see cref="InvalidDataException"/>.</summary>
public ref struct MessageReader(ReadOnlySpan<byte> message)
{
    public ReadOnlySpan<byte> Left { get; private set; } = message;

    public T Read<T>() => Field<T>.Read(ref this);

    internal ReadOnlySpan<byte> Take(uint length)
    {
        if (length > Left.Length)
            throw new InvalidDataException($"{length} bytes are needed where {Left.Length} are left.");
        var taken = Left[..(int)length];
        Left = Left[(int)length..];
        return taken;
    }
}
