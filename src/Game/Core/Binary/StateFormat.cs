namespace Tavorin.Zorvik.Game.Core.Binary;

/// <summary>
/// How the states of one seat travel between a device and the game server. Each end has an instance of its own, because a
/// state may take several messages.
/// </summary>
public interface IStateFormat<TData>
{
    IEnumerable<byte[]> Write(TData data);

    /// <summary>Takes a message, and yields the state if this was its last one. Messages of other kinds are ignored.</summary>
    TData? Read(byte[] message);
}

/// <summary>Each state is one message.</summary>
public sealed class StateFormat<TData>(BinarySerializer<TData> serializer) : IStateFormat<TData>
    where TData : class
{
    public IEnumerable<byte[]> Write(TData data) => [serializer.Serialize(data)];

    public TData? Read(byte[] message) => serializer.IsValid(message) ? serializer.Deserialize(message) : null;
}
