using System.Buffers;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

internal enum EventType
{
    Connected,
    Data,
    Disconnected,
}

/// <summary>What happened to a connection, on its way to the main thread. Its room is borrowed until <see cref="Return"/>.</summary>
internal readonly record struct TcpMessage(int Connection, EventType Type, byte[] Room, int Length)
{
    public TcpMessage(int connection, EventType type)
        : this(connection, type, [], 0)
    {
    }

    public ReadOnlySpan<byte> Data => Room.AsSpan(0, Length);

    public void Return()
    {
        if (Room.Length > 0)
            ArrayPool<byte>.Shared.Return(Room);
    }
}
