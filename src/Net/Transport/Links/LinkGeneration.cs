using System.Buffers.Binary;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport.Kcp;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>What a reliable message is for.</summary>
internal enum KcpHeader : byte
{
    Handshake = 1,
    Ping = 2,
    Data = 3,
    Disconnect = 4,
}

/// <summary>The first message between two ends.</summary>
/// <param name="Cookie">A number that the other end returns to prove its address.</param>
/// <param name="Identity">Who connects.</param>
internal readonly record struct Handshake(uint Cookie, ZorvikTransportHandshakeData? Identity);

/// <summary>The differences between the generations of the protocol. They share all other code in <see cref="KcpPeer"/>.</summary>
internal abstract class LinkGeneration
{
    public abstract LinkTexts Texts { get; }

    /// <summary>
    /// Whether each datagram begins with a channel and a cookie. Without them everything is reliable, and the address of a
    /// client is not checked.
    /// </summary>
    public abstract bool HasCookies { get; }

    /// <summary>Whether the messages after a ping wait for the next frame.</summary>
    public abstract bool PingEndsFrame { get; }

    /// <summary>Whether a server tells its client that it closes the connection.</summary>
    public abstract bool ServerSaysGoodbye { get; }

    public int PrefixSize => HasCookies ? 1 + sizeof(uint) : 0;

    public abstract int GetLargestMessage(Channel channel, int receiveWindow);

    /// <summary>The bytes before the content of a reliable message.</summary>
    public abstract ReadOnlySpan<byte> GetMark(KcpHeader header);

    /// <summary>Finds the kind of a reliable message, and leaves its content.</summary>
    public abstract KcpHeader Open(ref ReadOnlySpan<byte> message, KcpState state);

    public abstract byte[] Write(Handshake handshake);

    /// <summary>Null if the bytes make no sense.</summary>
    public abstract Handshake? Read(ReadOnlySpan<byte> handshake);
}

/// <summary>The current generation: a byte before each message tells its kind, and both ends exchange cookies.</summary>
internal sealed class PeerGeneration : LinkGeneration
{
    private static ReadOnlySpan<byte> Marks => [0, 1, 2, 3, 4];

    public override LinkTexts Texts => LinkTexts.Peer;

    public override bool HasCookies => true;

    public override bool PingEndsFrame => false;

    public override bool ServerSaysGoodbye => true;

    public override int GetLargestMessage(Channel channel, int receiveWindow) => channel == Channel.Unreliable
        ? KcpPeerConfig.Mtu - PrefixSize
        : (KcpPeerConfig.Mtu - SegmentHeader.Size - 1) * (Math.Min(receiveWindow, KcpControlBlock.MostFragments) - 1) - 1;

    public override ReadOnlySpan<byte> GetMark(KcpHeader header) => Marks.Slice((int)header, 1);

    public override KcpHeader Open(ref ReadOnlySpan<byte> message, KcpState state)
    {
        if (message.IsEmpty)
            return KcpHeader.Data;
        var header = (KcpHeader)message[0];
        message = message[1..];
        return header;
    }

    public override byte[] Write(Handshake handshake)
    {
        var bytes = new byte[sizeof(uint)];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, handshake.Cookie);
        return bytes;
    }

    public override Handshake? Read(ReadOnlySpan<byte> handshake) =>
        handshake.Length == sizeof(uint) ? new Handshake(BinaryPrimitives.ReadUInt32LittleEndian(handshake), null) : null;
}

/// <summary>
/// The generation before: only the transport's own messages have a mark, so applications must not send a single byte 1 or 2.
/// The client tells the server who connects, and the server repeats it.
/// </summary>
internal sealed class ConnectionGeneration : LinkGeneration
{
    private const int IdentitySize = sizeof(int) + sizeof(long) + sizeof(long);

    public override LinkTexts Texts => LinkTexts.Connection;

    public override bool HasCookies => false;

    public override bool PingEndsFrame => true;

    public override bool ServerSaysGoodbye => false;

    public override int GetLargestMessage(Channel channel, int receiveWindow) => KcpPeerConfig.Mtu;

    public override ReadOnlySpan<byte> GetMark(KcpHeader header) => header switch
    {
        KcpHeader.Handshake => [0],
        KcpHeader.Disconnect => [1],
        KcpHeader.Ping => [2],
        _ => [],
    };

    public override KcpHeader Open(ref ReadOnlySpan<byte> message, KcpState state)
    {
        var header = message switch
        {
            [0, ..] when message.Length == 1 + IdentitySize && state == KcpState.Connected => KcpHeader.Handshake,
            [1] => KcpHeader.Disconnect,
            [2] => KcpHeader.Ping,
            _ => KcpHeader.Data,
        };
        message = message[GetMark(header).Length..];
        return header;
    }

    public override byte[] Write(Handshake handshake)
    {
        var bytes = new byte[IdentitySize];
        if (handshake.Identity is { } identity)
        {
            BinaryPrimitives.WriteInt32LittleEndian(bytes, identity.ClientId);
            BinaryPrimitives.WriteInt64LittleEndian(bytes.AsSpan(4), identity.UserId);
            BinaryPrimitives.WriteInt64LittleEndian(bytes.AsSpan(12), identity.RoomId);
        }
        return bytes;
    }

    public override Handshake? Read(ReadOnlySpan<byte> handshake) => new Handshake(0, new ZorvikTransportHandshakeData(
        BinaryPrimitives.ReadInt32LittleEndian(handshake),
        BinaryPrimitives.ReadInt64LittleEndian(handshake[4..]),
        BinaryPrimitives.ReadInt64LittleEndian(handshake[12..])));
}
