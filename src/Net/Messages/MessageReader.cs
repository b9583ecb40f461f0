namespace Tavorin.Zorvik.Net.Messages;

/// <summary>Reads the values of a <see cref="MessageWriter"/>. Throws <see cref="InvalidDataException"/> if the bytes make no sense.</summary>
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
