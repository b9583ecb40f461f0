using System.Buffers;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

internal enum EventType
{
    Connected,
    Data,
    Disconnected,
}

/// <summary>An event of a connection, on its way to the main thread. Its memory is borrowed until <see cref="Return"/>.</summary>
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
