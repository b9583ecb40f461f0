namespace Tavorin.Zorvik.Net.Transport.Kcp;

/// <summary>How a conversation uses its network. Times are in milliseconds, windows in segments.</summary>
public sealed record KcpSettings
{
    /// <summary>The largest packet.</summary>
    public int Mtu { get; init; } = 1400;

    public int SendWindow { get; init; } = 32;

    /// <summary>Also the most pieces that a message can have, so both ends should have the same.</summary>
    public int ReceiveWindow { get; init; } = 128;

    /// <summary>Packets leave at most this often.</summary>
    public int Interval { get; init; } = 100;

    /// <summary>Repeats data sooner, at the price of more traffic.</summary>
    public bool NoDelay { get; init; }

    /// <summary>Repeats a segment at once after so many acknowledgements of later ones; 0 for never.</summary>
    public int FastResend { get; init; }

    /// <summary>Sends less while the network loses much.</summary>
    public bool CongestionControl { get; init; } = true;

    /// <summary>A segment that was sent so often and never acknowledged is given up.</summary>
    public int DeadLink { get; init; } = 20;
}
