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

    /// <summary>Sends again sooner, at the price of more traffic.</summary>
    public bool NoDelay { get; init; }

    /// <summary>Sends again without waiting what was overtaken by this many acknowledgements; 0 for never.</summary>
    public int FastResend { get; init; }

    /// <summary>Sends less while the network loses much.</summary>
    public bool CongestionControl { get; init; } = true;

    /// <summary>What is not acknowledged after so many transmissions never will be.</summary>
    public int DeadLink { get; init; } = 20;
}
