/*
 * Holds two sets of log texts with the same entries, so that code reporting on a link can name an
 * entry and leave the wording to the set. The texts are patterns for string.Format, as LinkLog
 * calls it. The number of each value must therefore mean the same in both sets, even where one set
 * leaves that value out. Every entry is required, so a new one does not compile until both sets
 * fill it.
 */
namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// The log texts of each generation. {0} stands for the identity of the other end, if it is known.
/// </summary>
internal sealed record LinkTexts
{
    /// <summary>
    /// Some texts here leave out {0}, yet still number the later values from {1}: InputFailed with
    /// the values (x, -1, 24) gives error=-1 and length=24. Closing the gap would print the wrong
    /// values.
    /// </summary>
    public static readonly LinkTexts Peer = new()
    {
        HandshakeSent = "KcpPeer: sending Handshake to other end!",
        HandshakeReceived = "KcpPeer: received handshake",
        TooLong = "KcpPeer {0}: Failed to send reliable message of size {1} because it's larger than ReliableMaxMessageSize={2}",
        InputFailed = "KcpPeer: Input failed with error={1} for buffer with length={2}",
        AllocationAttack = "KcpPeer {0}: possible allocation attack for msgSize {1} > buffer {2}. Disconnecting the connection.",
        TimedOut = "KcpPeer: Connection {0} timed out after not receiving any message for {1}ms. Disconnecting.",
        DeadLink = "KcpPeer: dead_link detected for {0}: a message was retransmitted {1} times without ack. Disconnecting.",
        Choked = "KcpPeer: disconnecting connection {0} because it can't process data fast enough.\n",
        GoodbyeReceived = "KcpPeer {0}: received disconnect message",
        Disconnected = "KcpPeer: Disconnected.",
    };

    /// <summary>
    /// DeadLink has no {1} here. string.Format ignores a value that no place asks for, but throws
    /// if a place has no value.
    /// </summary>
    public static readonly LinkTexts Connection = new()
    {
        HandshakeSent = "KcpConnection {0}: sending Handshake to other end!",
        HandshakeReceived = "KcpConnection {0}: received handshake",
        TooLong = "KcpConnection {0} : Failed to send message of size {1} because it's larger than MaxMessageSize={2}",
        InputFailed = "KcpConnection {0}: Input failed with error={1} for buffer with length={2}",
        AllocationAttack = "KcpConnection {0}: possible allocation attack for msgSize {1} > max {2}. Disconnecting the connection.",
        TimedOut = "KcpConnection {0} timed out after {1}ms. Disconnecting.",
        DeadLink = "KcpConnection {0}: Connection dead_link detected. Disconnecting.",
        Choked = "KcpConnection {0}: disconnecting connection because it can't process data fast enough.\n",
        GoodbyeReceived = "KcpConnection {0}: received disconnect message",
        Disconnected = "KcpConnection {0}: Disconnected.",
    };

    public required string HandshakeSent { get; init; }

    public required string HandshakeReceived { get; init; }

    public required string TooLong { get; init; }

    public required string InputFailed { get; init; }

    public required string AllocationAttack { get; init; }

    public required string TimedOut { get; init; }

    public required string DeadLink { get; init; }

    public required string Choked { get; init; }

    public required string GoodbyeReceived { get; init; }

    public required string Disconnected { get; init; }
}
