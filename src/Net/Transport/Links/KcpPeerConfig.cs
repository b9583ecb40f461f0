using Tavorin.Zorvik.Net.Transport.Kcp;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>How connections behave. Times are in milliseconds, windows in pieces of messages.</summary>
public sealed record KcpPeerConfig
{
    /// <summary>The largest datagram.</summary>
    public const int Mtu = 1200;

    /// <summary>Whether a server listens to IPv4 and IPv6.</summary>
    public bool DualMode { get; init; } = true;

    /// <summary>In bytes, large enough for the data that arrives during a long frame. The system may give less.</summary>
    public int RecvBufferSize { get; init; } = 7361536;

    public int SendBufferSize { get; init; } = 7361536;

    /// <summary>Repeats data sooner that was not acknowledged.</summary>
    public bool NoDelay { get; init; } = true;

    /// <summary>Datagrams leave at most this often.</summary>
    public int Interval { get; init; } = 10;

    /// <summary>Repeats data at once after so many acknowledgements of later data; 0 for never.</summary>
    public int FastResend { get; init; } = 2;

    /// <summary>Sends less while the network loses much.</summary>
    public bool CongestionWindow { get; init; }

    public int SendWindowSize { get; init; } = 4096;

    public int ReceiveWindowSize { get; init; } = 4096;

    /// <summary>How long nothing may arrive before the connection counts as lost.</summary>
    public int Timeout { get; init; } = 10000;

    /// <summary>How long nothing may arrive before the other end counts as away.</summary>
    public int AfkTime { get; init; } = 4000;

    /// <summary>Data that was sent so often and never acknowledged is given up.</summary>
    public int MaxRetransmits { get; init; } = 40;

    /// <summary>Logs normal events, too, and not only problems.</summary>
    public bool DebugLog { get; init; }

    internal KcpSettings ToKcpSettings(int mtu) => new()
    {
        Mtu = mtu,
        NoDelay = NoDelay,
        Interval = Math.Clamp(Interval, 10, 5000),
        FastResend = Math.Max(0, FastResend),
        CongestionControl = CongestionWindow,
        SendWindow = SendWindowSize,
        ReceiveWindow = ReceiveWindowSize,
        DeadLink = MaxRetransmits,
    };
}
