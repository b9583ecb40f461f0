/*
 * Joins a match's game to the network, with one messenger for the server's end and one for a
 * device's end. Each subscribes to its source when it is created, passes what it hears on through
 * its own events, and wraps what it sends in a message with the match id. The server's end listens
 * to a single room and addresses players by id, while the device's end listens to the whole
 * connection and has to pick out its own match. Dispose ends the subscriptions; until then, the
 * room or connection keeps the messenger referenced and calls it.
 */
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Carries the messages between a match on the game server and the players in its room.</summary>
internal sealed class MatchMessengerServer : IMessengerServer
{
    private readonly MatchRoomData room;

    public MatchMessengerServer(MatchRoomData room)
    {
        this.room = room;
        // The type of each event selects the matching overload of Hear, bytes here and text below.
        room.OnBytesReceived += Hear;
        room.OnActionReceived += Hear;
    }

    public event Action<uint, byte[]>? OnBinaryMessage;

    public event Action<uint, string>? OnActionMessage;

    public void Send(uint receiver, byte[] data) => Send(receiver, new ByteMessage(room.MatchID, data));

    public void Send(uint receiver, string action) => Send(receiver, new ActionMessage(room.MatchID, action));

    public void Dispose()
    {
        room.OnBytesReceived -= Hear;
        room.OnActionReceived -= Hear;
    }

    private void Hear(uint player, byte[] data) => OnBinaryMessage?.Invoke(player, data);

    private void Hear(uint player, string action) => OnActionMessage?.Invoke(player, action);

    /// <summary>
    /// A receiver who is not in the room, or a computer player, which has no connection, gets
    /// nothing, and the caller is not told.
    /// </summary>
    private void Send<T>(uint receiver, T message)
        where T : struct => room.Clients.FirstOrDefault(client => client.ID == receiver)?.Connection?.Send(message);
}

/// <summary>Carries the messages between a match on this device and the game server.</summary>
internal sealed class MatchMessengerClient : IMessengerClient
{
    private readonly ClientConnection connection;
    private readonly Guid matchId;

    public MatchMessengerClient(ClientConnection connection, Guid matchId)
    {
        (this.connection, this.matchId) = (connection, matchId);
        connection.OnBytesReceived += Hear;
        connection.OnActionReceived += Hear;
    }

    public event Action<byte[]>? OnBinaryMessage;

    public event Action<string>? OnActionMessage;

    public void Send(byte[] data) => connection.Send(new ByteMessage(matchId, data));

    public void Send(string action) => connection.Send(new ActionMessage(matchId, action));

    public void Dispose()
    {
        connection.OnBytesReceived -= Hear;
        connection.OnActionReceived -= Hear;
    }

    private void Hear(ByteMessage message)
    {
        // The connection raises this event whatever the match, so a message with another match id
        // is dropped here.
        if (message.MatchId == matchId)
            OnBinaryMessage?.Invoke(message.Bytes);
    }

    private void Hear(ActionMessage message)
    {
        if (message.MatchId == matchId)
            OnActionMessage?.Invoke(message.Message);
    }
}
