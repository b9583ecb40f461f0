/*
 * Delays outgoing messages to imitate a slow and lossy network in front of a real transport. Send
 * stamps each message with the time when it may leave and queues it by channel; Flush, which has
 * to be called again and again, passes due messages to the wrapped end. Events and incoming data
 * go straight through. The client and the server empty both queues when they close.
 */
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>One end of a transport behind a <see cref="ZorvikLatencySimulation"/>. It holds messages back until their time has come.</summary>
internal abstract class DelayedEnd(ITransportEnd wrapped, ZorvikLatencySimulation simulation) : ITransportEnd
{
    private readonly List<QueuedMessage> reliable = [];
    private readonly List<QueuedMessage> unreliable = [];

    public event Action<int>? Connected
    {
        add => wrapped.Connected += value;
        remove => wrapped.Connected -= value;
    }

    public event DataReceived? Received
    {
        add => wrapped.Received += value;
        remove => wrapped.Received -= value;
    }

    /// <summary>
    /// Comes from the wrapped end, so not before Flush hands a message on, and not for one that was
    /// dropped here.
    /// </summary>
    public event DataReceived? Sent
    {
        add => wrapped.Sent += value;
        remove => wrapped.Sent -= value;
    }

    public event Action<int>? Disconnected
    {
        add => wrapped.Disconnected += value;
        remove => wrapped.Disconnected -= value;
    }

    public event Action<int, ErrorCode, string>? Failed
    {
        add => wrapped.Failed += value;
        remove => wrapped.Failed -= value;
    }

    public int GetLargestMessage(Channel channel) => wrapped.GetLargestMessage(channel);

    public int GetBatchThreshold(Channel channel) => wrapped.GetBatchThreshold(channel);

    /// <summary>
    /// Reliable messages are appended and keep their order. Unreliable ones may be dropped, or
    /// inserted ahead of others that wait. A message for another channel is only logged.
    /// </summary>
    public void Send(int connection, ReadOnlySpan<byte> data, Channel channel)
    {
        // The span is valid only during this call, so the bytes are copied.
        var message = new QueuedMessage(connection, data.ToArray(), Clock.Time + simulation.SimulateLatency(channel));
        if (channel == Channel.Reliable)
            reliable.Add(message);
        else if (channel != Channel.Unreliable)
            Log.Error($"ZorvikLatencySimulator unexpected channelId: {(int)channel}");
        else if (!simulation.Happens(simulation.UnreliableLoss))
            unreliable.Insert(simulation.Happens(simulation.UnreliableScramble) ? simulation.Choose(0, unreliable.Count) : unreliable.Count, message);
    }

    public abstract void Disconnect(int connection);

    /// <summary>Sends the first message of each channel if its time has come. A late message holds back those behind it.</summary>
    public void Flush()
    {
        Flush(reliable, Channel.Reliable);
        Flush(unreliable, Channel.Unreliable);
    }

    protected void Clear()
    {
        reliable.Clear();
        unreliable.Clear();
    }

    private void Flush(List<QueuedMessage> queue, Channel channel)
    {
        // If the first message is due at 5.3 and the second at 5.1, a call at 5.2 sends nothing.
        if (queue is not [var first, ..] || first.Time > Clock.Time)
            return;
        // Removed before it is sent, so a handler that queues or clears messages meanwhile can't
        // shift the index.
        queue.RemoveAt(0);
        wrapped.Send(first.ConnectionId, first.Bytes, channel);
    }

    private readonly record struct QueuedMessage(int ConnectionId, byte[] Bytes, double Time);
}

internal sealed class DelayedClient(ITransportClient wrapped, ZorvikLatencySimulation simulation)
    : DelayedEnd(wrapped, simulation), ITransportClient
{
    public bool IsConnected => wrapped.IsConnected;

    public void Connect(string address) => wrapped.Connect(address);

    public void Connect(Uri address) => wrapped.Connect(address);

    public void Disconnect()
    {
        wrapped.Disconnect();
        // Messages that still wait would otherwise go out on the next connection.
        Clear();
    }

    /// <summary>
    /// A client has only one connection, so the id is ignored.
    /// </summary>
    public override void Disconnect(int connection) => Disconnect();
}

internal sealed class DelayedServer(ITransportServer wrapped, ZorvikLatencySimulation simulation)
    : DelayedEnd(wrapped, simulation), ITransportServer
{
    public bool IsActive => wrapped.IsActive;

    public Uri Address => wrapped.Address;

    public void Start() => wrapped.Start();

    public void Stop()
    {
        wrapped.Stop();
        // Comes last, to discard also what handlers queue while the server stops.
        Clear();
    }

    public override void Disconnect(int connection) => wrapped.Disconnect(connection);

    public string GetClientAddress(int connection) => wrapped.GetClientAddress(connection);
}
