namespace Tavorin.Zorvik.Game.Core.Binary;

/// <summary>The kind of a binary game message, which is its first byte. The numbers never change.</summary>
public enum SerializerId : byte
{
    Rankings = 0,
    Quit = 1,
    Euchre = 2,
    Hearts = 3,
    GinRummyState = 4,
    GinRummyScore = 5,
    Spades = 6,
    Solitaire = 7,
}

/// <summary>Turns one kind of record into a message and back: its kind, then its fields one directly after the other.</summary>
public abstract class BinarySerializer<T>(SerializerId id)
{
    /// <summary>Used again for every message, because a game server writes thousands a second.</summary>
    [ThreadStatic]
    private static BinaryWriter? writer;

    public byte BinaryId => (byte)id;

    /// <summary>Whether a message is of this kind. Different kinds share one stream, and each receiver takes its own.</summary>
    public bool IsValid(ReadOnlySpan<byte> message) => !message.IsEmpty && message[0] == BinaryId;

    public byte[] Serialize(T data)
    {
        writer ??= new BinaryWriter(new MemoryStream());
        var message = (MemoryStream)writer.BaseStream;
        message.SetLength(0);
        writer.Write(BinaryId);
        Write(writer, data);
        return message.ToArray();
    }

    /// <summary>Reads a message without looking at its kind.</summary>
    /// <exception cref="InvalidDataException">The message makes no sense.</exception>
    /// <exception cref="EndOfStreamException">The message is too short.</exception>
    public T Deserialize(byte[] message)
    {
        using var reader = new BinaryReader(new MemoryStream(message));
        reader.ReadByte();
        try
        {
            return Read(reader);
        }
        catch (Exception error) when (error is not (InvalidDataException or EndOfStreamException))
        {
            throw new InvalidDataException($"A message of kind {BinaryId} makes no sense: {error.Message}", error);
        }
    }

    protected abstract void Write(BinaryWriter writer, T data);

    protected abstract T Read(BinaryReader reader);
}
