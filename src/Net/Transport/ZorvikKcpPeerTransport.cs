using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>
/// The transport that the games use. Messages of up to 298449 bytes arrive whole, once and in order. Unreliable messages may get
/// lost, but never wait for others. Its server accepts only clients that have proved their address.
/// </summary>
public sealed class ZorvikKcpPeerTransport() : KcpTransport(new PeerGeneration(), new KcpPeerConfig())
{
    /// <summary>Whether to log every second how much data waits.</summary>
    public bool StatisticsLog { get; init; }

    public override string ToString() => "ZorvikKcpPeer";

    protected override void Created()
    {
        GameLoop.Current.Receiving += TickIncoming;
        GameLoop.Current.FrameEnded += TickOutgoing;
        if (StatisticsLog)
            Every(1, LogStatistics);
        base.Created();
    }

    protected override void Destroyed()
    {
        GameLoop.Current.Receiving -= TickIncoming;
        GameLoop.Current.FrameEnded -= TickOutgoing;
        base.Destroyed();
    }

    /// <summary>A number of bytes as people read it.</summary>
    internal static string PrettyBytes(long bytes) => bytes switch
    {
        < 1 << 10 => $"{bytes} B",
        < 1 << 20 => $"{bytes / (float)(1 << 10):F2} KB",
        < 1 << 30 => $"{bytes / (float)(1 << 20):F2} MB",
        _ => $"{bytes / (float)(1 << 30):F2} GB",
    };

    private void LogStatistics()
    {
        if (Server.IsActive)
            Log.Info(Describe("SERVER", $"  connections: {ServerPeers.Count}\n", " (avg)", ServerPeers));
        if (ClientPeer is { State: KcpState.Authenticated } peer)
            Log.Info(Describe("CLIENT", "", "", [peer]));
    }

    private static string Describe(string role, string connections, string average, IReadOnlyCollection<KcpPeer> peers) =>
        $"kcp {role} @ time: {Clock.WallTime.TotalSeconds}\n{connections}"
        + $"  MaxSendRate{average}: {PrettyBytes(Average(peers, peer => peer.MaxSendRate))}/s\n"
        + $"  MaxRecvRate{average}: {PrettyBytes(Average(peers, peer => peer.MaxReceiveRate))}/s\n"
        + $"{DescribeQueues(peers)}\n\n";

    private static long Average(IReadOnlyCollection<KcpPeer> peers, Func<KcpPeer, long> rate) =>
        peers.Count == 0 ? 0 : (long)peers.Average(rate);
}
