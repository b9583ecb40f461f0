using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>
/// For developers: stands in front of a transport, and makes the messages that it sends late, lost or out of order.
/// Received messages stay as they are. Latencies are in seconds.
/// </summary>
public sealed class ZorvikLatencySimulation : Component, ITransport, IZorvikTransport
{
    private readonly Random random = new();
    private int randomSpikeAtMessage;

    public event TimedOut? OnTimedOut
    {
        add => Wrap.OnTimedOut += value;
        remove => Wrap.OnTimedOut -= value;
    }

    public event Action<int>? OnChocked
    {
        add => Wrap.OnChocked += value;
        remove => Wrap.OnChocked -= value;
    }

    public event Action<int>? OnDeadlinkDetected
    {
        add => Wrap.OnDeadlinkDetected += value;
        remove => Wrap.OnDeadlinkDetected -= value;
    }

    public event Action<int>? OnCrowded
    {
        add => Wrap.OnCrowded += value;
        remove => Wrap.OnCrowded -= value;
    }

    public event Action<int, bool>? OnAfk
    {
        add => Wrap.OnAfk += value;
        remove => Wrap.OnAfk -= value;
    }

    /// <summary>The transport that does the work.</summary>
    public required ZorvikKcpTransport Wrap { get; init; }

    /// <summary>How much the latency grows at most. It grows and shrinks smoothly.</summary>
    public float LatencySpikeMultiplier { get; init; }

    /// <summary>How fast it grows and shrinks.</summary>
    public float LatencySpikeSpeedMultiplier { get; init; } = 1;

    /// <summary>How much later than the others a single message may be.</summary>
    public (float Min, float Max) MinMaxRandomSpikeInterval { get; init; }

    /// <summary>How many messages a client sends between two that are later than the others.</summary>
    public (int Min, int Max) RandomSpikeMessageIntervalClient { get; init; }

    /// <summary>The same while a server is active.</summary>
    public (int Min, int Max) RandomSpikeMessageIntervalServer { get; init; }

    public float ReliableLatency { get; init; }

    public float UnreliableLatency { get; init; }

    /// <summary>How likely an unreliable message gets lost, from 0 to 1.</summary>
    public float UnreliableLoss { get; init; }

    /// <summary>How likely an unreliable message overtakes others, from 0 to 1.</summary>
    public float UnreliableScramble { get; init; }

    public ITransportClient Client => DelayedClient;

    public ITransportServer Server => DelayedServer;

    public bool DebugGUI
    {
        get => Wrap.DebugGUI;
        set => Wrap.DebugGUI = value;
    }

    private DelayedClient DelayedClient => field ??= new DelayedClient(Wrap.Client, this);

    private DelayedServer DelayedServer => field ??= new DelayedServer(Wrap.Server, this);

    public void SetTimeOutServer(int connection, int timeout) => Wrap.SetTimeOutServer(connection, timeout);

    public void SetTimeOutClient(int timeout) => Wrap.SetTimeOutClient(timeout);

    public void ChangeDefaultTimeOut(int timeout) => Wrap.ChangeDefaultTimeOut(timeout);

    public void ChangeDefaultAfkTime(int afkTime) => Wrap.ChangeDefaultAfkTime(afkTime);

    public void ServerDisconnect(int connection) => Wrap.ServerDisconnect(connection);

    public void SetUser(int connection, long userId) => Wrap.SetUser(connection, userId);

    public bool ClientConnected() => Wrap.ClientConnected();

    public void ClientConnect(string address) => DelayedClient.Connect(address);

    public void ClientDisconnect() => DelayedClient.Disconnect();

    public void InvokeClientDisconnectEvent() => Wrap.InvokeClientDisconnectEvent();

    public void ChangePort(ushort port) => Wrap.ChangePort(port);

    public ushort GetPort() => Wrap.GetPort();

    public bool HasClientConnection() => Wrap.HasClientConnection();

    public bool IsConnected() => Wrap.IsConnected();

    public void DisconnectClientImmediate() => Wrap.DisconnectClientImmediate();

    public int GetSendQueueCount() => Wrap.GetSendQueueCount();

    public bool IsServerActive() => Wrap.IsServerActive();

    /// <summary>How long a message has to wait. Every call counts towards the next message that is later than the others.</summary>
    internal double SimulateLatency(Channel channel)
    {
        var at = (float)Clock.Time * LatencySpikeSpeedMultiplier;
        var spike = Noise.At(at, at) * LatencySpikeMultiplier;
        var intervalSpike = GetRandomIntervalSpike();
        if (channel is not (Channel.Reliable or Channel.Unreliable))
            return 0;
        var latency = channel == Channel.Reliable ? ReliableLatency : UnreliableLatency;
        Log.Warning(
            $"{channel}-message latency in ms: base latency of {latency * 1000} with a spike of {spike * 1000} "
            + $"and a random interval spike of {intervalSpike * 1000}");
        return latency + spike + intervalSpike;
    }

    internal bool Happens(float probability) => random.NextSingle() < probability;

    /// <summary>A number between two others, both included.</summary>
    internal int Choose(int min, int max) => random.Next(min, max + 1);

    protected override void Created()
    {
        Log.Warning("LATENCY SIMULATOR COMPONENT DETECTED! REMOVE THIS FOR NON DEV BUILDS!");
        GameLoop.Current.Sending += Flush;
        GameLoop.Current.FrameEnded += Flush;
    }

    protected override void Activated() => Wrap.Enabled = true;

    protected override void Deactivated() => Wrap.Enabled = false;

    protected override void Destroyed()
    {
        GameLoop.Current.Sending -= Flush;
        GameLoop.Current.FrameEnded -= Flush;
    }

    private void Flush()
    {
        if (IsConnected())
            DelayedClient.Flush();
        if (IsServerActive())
            DelayedServer.Flush();
    }

    private float GetRandomIntervalSpike()
    {
        if (randomSpikeAtMessage > 0)
        {
            randomSpikeAtMessage--;
            return 0;
        }
        var (min, max) = IsServerActive() ? RandomSpikeMessageIntervalServer : RandomSpikeMessageIntervalClient;
        randomSpikeAtMessage = Choose(min, max);
        return float.Lerp(MinMaxRandomSpikeInterval.Min, MinMaxRandomSpikeInterval.Max, random.NextSingle());
    }
}
