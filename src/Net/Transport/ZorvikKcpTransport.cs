using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>
/// The transport before <see cref="ZorvikKcpPeerTransport"/>: everything is reliable, and nothing longer than 1200 bytes
/// leaves in one piece. Both ends know who is connected. It does all its work at the end of a frame.
/// </summary>
public sealed class ZorvikKcpTransport() : KcpTransport(new ConnectionGeneration(), DefaultConfig)
{
    private static readonly KcpPeerConfig DefaultConfig = new()
    {
        FastResend = 0,
        CongestionWindow = true,
        SendWindowSize = 128,
        ReceiveWindowSize = 128,
        MaxRetransmits = 20,
    };

    private KcpDebugPanel? panel;

    public override bool DebugGUI
    {
        get => panel.Exists();
        set
        {
            if (value == DebugGUI)
                return;
            if (value)
                panel = KcpDebugPanel.Open(GameLoop.Current.Scene.Root, Describe);
            else
                panel?.Object.Destroy();
        }
    }

    public override string ToString() => "KCP";

    protected override void Created()
    {
        GameLoop.Current.FrameEnded += Tick;
        base.Created();
    }

    protected override void Destroyed()
    {
        GameLoop.Current.FrameEnded -= Tick;
        DebugGUI = false;
        base.Destroyed();
    }

    private void Tick()
    {
        if (!IsActive)
            return;
        TickIncoming();
        TickOutgoing();
    }

    private IEnumerable<(string Title, string Lines)> Describe()
    {
        if (Server.IsActive)
            yield return ("SERVER", $"  connections: {ServerPeers.Count}\n{DescribeQueues(ServerPeers)}");
        if (ClientPeer is { State: KcpState.Authenticated } peer)
            yield return ("CLIENT", $"{DescribeQueues([peer])}\n  Ping: {peer.RoundTripTime}\n  Health: {peer.Health * 10:0.#}/10");
    }
}
