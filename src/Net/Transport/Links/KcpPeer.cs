using System.Buffers;
using System.Buffers.Binary;
using System.Net;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport.Kcp;

namespace Tavorin.Zorvik.Net.Transport.Links;

internal enum KcpState
{
    /// <summary>Waits for the handshake of the other end.</summary>
    Connected,
    Authenticated,
    Disconnected,
}

/// <summary>Why a connection was closed.</summary>
internal enum KcpDisconnectReason
{
    Intentional,
    Error,
    MessageTooLarge,
    RandomDataBeforeHandshake,
    OtherClientDisconnected,
}

/// <summary>
/// One end of a reliable connection. It sends a ping every second, and reports when nothing comes back, when too much data waits, and
/// when data is never acknowledged. It closes itself only when the other end breaks the protocol.
/// </summary>
internal sealed class KcpPeer
{
    private const int PingInterval = 1000;

    /// <summary>While more messages wait for their acknowledgement, no ping is added: they are repeated, and tell the other end as much.</summary>
    private const int MostUnheard = 3;

    private const int QueueDisconnectThreshold = 10000;
    private const float UnhealthySendQueueCount = 40;

    /// <summary>In bytes. The budget isn't told of less, since most connections only have a few short messages on their way.</summary>
    private const int SmallChange = 4000;

    private readonly KcpEnd end;
    private readonly LinkGeneration generation;
    private readonly KcpPeerConfig config;
    private readonly KcpSettings settings;
    private readonly KcpControlBlock kcp;
    private readonly TimeSpan created = Clock.WallTime;
    private readonly uint cookie;
    private uint receivedCookie;
    private long lastReceiveTime;

    /// <summary>When the other end last had all data, or acknowledged more of it.</summary>
    private long lastHeardTime;
    private uint heardUpTo;
    private long lastPingTime;
    private bool isAfk;
    private long countedSize;

    /// <param name="end">Sends the datagrams, and is told what happens.</param>
    /// <param name="id">The connection's id.</param>
    /// <param name="address">The address of the other end.</param>
    /// <param name="cookie">What the other end has to return to prove its address; 0 to ask for no proof.</param>
    public KcpPeer(KcpEnd end, int id, SocketAddress address, uint cookie)
    {
        this.end = end;
        this.cookie = cookie;
        (Id, Address) = (id, address);
        generation = end.Transport.Generation;
        config = end.Config;
        (Timeout, AfkTime) = (config.Timeout, config.AfkTime);
        settings = config.ToKcpSettings(KcpPeerConfig.Mtu - generation.PrefixSize);
        kcp = new KcpControlBlock(0, settings, end.Segments, SendReliable);
    }

    public int Id { get; }

    public SocketAddress Address { get; }

    public KcpState State { get; private set; }

    /// <summary>Whether the other end has proved its address. Until then, it is sent only the handshake.</summary>
    public bool IsProven { get; private set; }

    public ZorvikTransportHandshakeData? Identity { get; private set; }

    /// <summary>What the connection takes of its server's memory. A client has none.</summary>
    public Budget.Share? Share { get; set; }

    public int Timeout { get; set; }

    public int AfkTime { get; set; }

    public int RoundTripTime => kcp.RoundTripTime;

    /// <summary>1 while no data waits to be sent, and 0 when so much waits that players notice.</summary>
    public float Health => 1 - Math.Min(SendQueueCount / UnhealthySendQueueCount, 1);

    public int SendQueueCount => kcp.SendQueueCount;

    public int ReceiveQueueCount => kcp.ReceiveQueueCount;

    public int SendBufferCount => kcp.SendBufferCount;

    public int ReceiveBufferCount => kcp.ReceiveBufferCount;

    /// <summary>Bytes a second.</summary>
    public uint MaxSendRate => GetRate(settings.SendWindow);

    /// <summary>Bytes a second.</summary>
    public uint MaxReceiveRate => GetRate(settings.ReceiveWindow);

    /// <summary>Whether nothing has arrived for the whole time-out.</summary>
    public bool IsSilent => Time >= lastReceiveTime + Timeout;

    /// <summary>In milliseconds since this end was made.</summary>
    private long Time => (long)(Clock.WallTime - created).TotalMilliseconds;

    /// <summary>Whether nothing gets through any more. One direction is enough: a player whose moves don't arrive can't play either.</summary>
    private bool IsAway => Time >= Math.Min(lastReceiveTime, lastHeardTime) + AfkTime;

    private LinkTexts Texts => generation.Texts;

    public void SendHandshakeToServer(ZorvikTransportHandshakeData identity)
    {
        Identity = identity;
        SendHandshake();
    }

    public void SendHandshake()
    {
        end.Log.Info(Texts.HandshakeSent, Identity);
        SendReliable(KcpHeader.Handshake, generation.Write(new Handshake(cookie, Identity)));
    }

    public void SendData(ReadOnlySpan<byte> data, Channel channel)
    {
        if (State == KcpState.Disconnected)
            return;
        if (data.IsEmpty)
        {
            Fail(ErrorCode.InvalidSend, "KcpPeer: tried sending empty message. This should never happen. Disconnecting.");
            Disconnect(KcpDisconnectReason.Error);
        }
        else if (channel == Channel.Reliable || !generation.HasCookies)
        {
            SendReliable(KcpHeader.Data, data);
        }
        else if (data.Length > generation.GetLargestMessage(channel, config.ReceiveWindowSize))
        {
            end.Log.Error(
                "KcpPeer: Failed to send unreliable message of size {0} because it's larger than UnreliableMaxMessageSize={1}",
                data.Length, generation.GetLargestMessage(channel, config.ReceiveWindowSize));
        }
        else
        {
            SendDatagram(Channel.Unreliable, data);
        }
    }

    /// <summary>Takes a datagram that has arrived.</summary>
    public void RawInput(ReadOnlySpan<byte> datagram)
    {
        if (State == KcpState.Disconnected || datagram.Length <= generation.PrefixSize)
            return;
        try
        {
            if (generation.HasCookies)
                Unwrap(datagram);
            else
                Input(datagram);
        }
        catch (Exception error)
        {
            Break(error);
        }
    }

    /// <summary>
    /// Called when this end stood still. The other end counts as away from now on, even if it was away before, but not as timed out.
    /// </summary>
    public void Miss()
    {
        (lastReceiveTime, isAfk) = (Time - AfkTime, false);
        TellAfk();
    }

    /// <summary>Reads the data that has arrived, and checks the connection. Before the handshake it takes one message a frame.</summary>
    public void TickIncoming()
    {
        if (State == KcpState.Disconnected)
            return;
        try
        {
            CheckHealth();
            if (State == KcpState.Connected)
            {
                ReceiveNext();
                return;
            }
            while (State == KcpState.Authenticated && ReceiveNext())
                continue;
        }
        catch (Exception error)
        {
            Break(error);
        }
    }

    public void TickOutgoing()
    {
        if (State == KcpState.Disconnected)
            return;
        kcp.Update((uint)Time);
        var more = kcp.Size - countedSize;
        if (Math.Abs(more) < SmallChange)
            return;
        countedSize += more;
        Share?.Add(more);
    }

    /// <summary>Closes the connection, after sending once more data that is not acknowledged. Closing it twice does nothing.</summary>
    public void Disconnect(KcpDisconnectReason reason = KcpDisconnectReason.Intentional)
    {
        if (State == KcpState.Disconnected)
            return;
        if (generation.ServerSaysGoodbye || end is KcpClient)
            SendReliable(KcpHeader.Disconnect, []);
        kcp.FlushAll((uint)Time);
        end.Log.Info(Texts.Disconnected, Identity);
        State = KcpState.Disconnected;
        end.Close(this, reason);
    }

    /// <summary>Ends the connection without a message or an event.</summary>
    public void Forget() => State = KcpState.Disconnected;

    private static byte ToByte(Channel channel) => (byte)(channel + 1);

    private uint GetRate(int window) => (uint)((long)window * settings.Mtu * 1000 / settings.Interval);

    private void Fail(ErrorCode code, string text)
    {
        // After the end of the connection, no more errors are reported.
        if (State != KcpState.Disconnected)
            end.Fail(Id, code, text);
    }

    /// <summary>A listener has failed, which ends only this connection.</summary>
    private void Break(Exception error)
    {
        end.Log.Error("{0}", error);
        try
        {
            Fail(ErrorCode.Unexpected, $"KcpPeer: unexpected Exception: {error}");
            Disconnect(KcpDisconnectReason.Error);
        }
        catch (Exception another)
        {
            end.Log.Error("{0}", another);
        }
    }

    private void Unwrap(ReadOnlySpan<byte> datagram)
    {
        var returned = BinaryPrimitives.ReadUInt32LittleEndian(datagram[1..]);
        var content = datagram[generation.PrefixSize..];
        if (State == KcpState.Authenticated && returned != cookie)
        {
            if (!IsProven && returned == 0)
            {
                // Our answer may have been lost. It is repeated only on request: the address may be forged, and answers would flood that machine.
                kcp.FlushAll((uint)Time);
                return;
            }
            end.Log.Warning("KcpPeer: dropped message with invalid cookie: {0}.", returned);
            return;
        }
        if (State == KcpState.Authenticated)
            Prove();

        if (datagram[0] == ToByte(Channel.Reliable))
        {
            Input(content);
        }
        else if (datagram[0] != ToByte(Channel.Unreliable))
        {
            end.Log.Warning("KcpPeer: invalid channel header: {0}, likely internet noise", datagram[0]);
        }
        else if (State == KcpState.Authenticated)
        {
            NoteReceived();
            end.Receive(this, content, Channel.Unreliable);
        }
    }

    private void NoteReceived()
    {
        if (!end.IsCatchingUp)
            lastReceiveTime = Time;
    }

    private void Prove()
    {
        if (IsProven)
            return;
        IsProven = true;
        end.Connect(this);
    }

    private void SendReliable(KcpHeader header, ReadOnlySpan<byte> content)
    {
        var largest = generation.GetLargestMessage(Channel.Reliable, config.ReceiveWindowSize);
        if (content.Length > largest)
        {
            Fail(ErrorCode.InvalidSend, string.Format(Texts.TooLong, Identity, content.Length, largest));
            return;
        }
        var mark = generation.GetMark(header);
        var message = ArrayPool<byte>.Shared.Rent(mark.Length + content.Length);
        mark.CopyTo(message);
        content.CopyTo(message.AsSpan(mark.Length));
        kcp.Send(message.AsSpan(0, mark.Length + content.Length));
        ArrayPool<byte>.Shared.Return(message);
    }

    private void SendReliable(ReadOnlySpan<byte> packet)
    {
        if (generation.HasCookies)
            SendDatagram(Channel.Reliable, packet);
        else
            end.Send(this, packet);
    }

    private void SendDatagram(Channel channel, ReadOnlySpan<byte> content)
    {
        Span<byte> datagram = stackalloc byte[generation.PrefixSize + content.Length];
        datagram[0] = ToByte(channel);
        BinaryPrimitives.WriteUInt32LittleEndian(datagram[1..], receivedCookie);
        content.CopyTo(datagram[generation.PrefixSize..]);
        end.Send(this, datagram);
    }

    private void Input(ReadOnlySpan<byte> packet)
    {
        if (kcp.Input(packet, (uint)Time) is not 0 and var error)
            end.Log.Warning(Texts.InputFailed, Identity, error, packet.Length);
    }

    private void CheckHealth()
    {
        var now = Time;
        if (kcp.SendBufferCount == 0 || kcp.FirstSent != heardUpTo)
            (lastHeardTime, heardUpTo) = (now, kcp.FirstSent);
        if (IsSilent)
        {
            var reason = State == KcpState.Connected ? ZorvikTimeoutReason.ServerDidNotReturnHandshake : ZorvikTimeoutReason.Timeout;
            end.Transport.TellTimedOut(Id, Identity, reason);
            Fail(ErrorCode.Timeout, string.Format(Texts.TimedOut, Identity, Timeout));
            (lastReceiveTime, lastHeardTime, isAfk) = (now, now, false);
        }
        else
        {
            TellAfk();
        }

        if (State != KcpState.Disconnected && kcp.IsDead)
        {
            end.Transport.TellDeadLink(Id);
            Fail(ErrorCode.Timeout, string.Format(Texts.DeadLink, Identity, config.MaxRetransmits));
        }

        if (State != KcpState.Disconnected && now >= lastPingTime + PingInterval && SendBufferCount <= MostUnheard)
        {
            SendReliable(KcpHeader.Ping, []);
            // Each connection keeps the rhythm of its start. Otherwise thousands of them would ping in the same frame after a stall.
            lastPingTime = now - (now % PingInterval);
        }

        var total = ReceiveQueueCount + SendQueueCount + ReceiveBufferCount + SendBufferCount;
        if (State != KcpState.Disconnected && total >= QueueDisconnectThreshold)
        {
            var text = string.Format(Texts.Choked, Identity)
                + $"Queue total {total}>{QueueDisconnectThreshold}. rcv_queue={ReceiveQueueCount} snd_queue={SendQueueCount} "
                + $"rcv_buf={ReceiveBufferCount} snd_buf={SendBufferCount}\n"
                + "* The queues are full: send less, or tune the window and interval settings.\n"
                + "* Or perhaps the network is simply too slow on our end, or on the other end.";
            kcp.ClearSendQueue();
            end.Transport.TellChoked(Id);
            Fail(ErrorCode.Congestion, text);
        }
    }

    /// <summary>Reports when the other end goes away or comes back.</summary>
    private void TellAfk()
    {
        if (isAfk == IsAway)
            return;
        isAfk = !isAfk;
        // This is no warning, because the app may only have been minimised.
        if (isAfk)
            end.Log.Info("KcpConnection {0}: Connection deemed afk after {1}ms.", Identity, AfkTime);
        end.Transport.TellAfk(Id, isAfk);
    }

    /// <summary>Handles the next reliable message. False if there is none, or the next one has to wait for another frame.</summary>
    private bool ReceiveNext()
    {
        var size = kcp.PeekSize();
        if (size < 0)
            return false;
        var largest = generation.GetLargestMessage(Channel.Reliable, config.ReceiveWindowSize) + generation.GetMark(KcpHeader.Data).Length;
        if (size > largest)
        {
            Fail(ErrorCode.InvalidReceive, string.Format(Texts.AllocationAttack, Identity, size, largest));
            Disconnect(KcpDisconnectReason.MessageTooLarge);
            return false;
        }

        var buffer = ArrayPool<byte>.Shared.Rent(size);
        try
        {
            kcp.Receive(buffer);
            NoteReceived();
            TellAfk();
            return State != KcpState.Disconnected && Handle(buffer.AsSpan(0, size));
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }

    private bool Handle(ReadOnlySpan<byte> message)
    {
        var header = generation.Open(ref message, State);
        switch (header)
        {
            case KcpHeader.Ping:
                return !generation.PingEndsFrame;

            case KcpHeader.Handshake when State == KcpState.Connected:
                if (generation.Read(message) is { } handshake)
                    Authenticate(handshake);
                else
                    Refuse($"KcpPeer: received invalid handshake message with size {message.Length} != 4. Disconnecting the connection.");
                break;

            case KcpHeader.Data or KcpHeader.Disconnect when State == KcpState.Connected:
                end.Log.Warning("KcpConnection {0}: received random data before handshake. Disconnecting the connection.", Identity);
                Refuse(
                    $"KcpPeer: received invalid header {header} while Connected. Disconnecting the connection.",
                    KcpDisconnectReason.RandomDataBeforeHandshake);
                break;

            case KcpHeader.Data when message.IsEmpty:
                Refuse("KcpPeer: received empty Data message while Authenticated. Disconnecting the connection.");
                break;

            case KcpHeader.Data:
                end.Receive(this, message, Channel.Reliable);
                break;

            case KcpHeader.Disconnect:
                end.Log.Info(Texts.GoodbyeReceived, Identity);
                Disconnect(KcpDisconnectReason.OtherClientDisconnected);
                break;

            case KcpHeader.Handshake:
                end.Log.Warning("KcpPeer: received invalid header {0} while Authenticated. Disconnecting the connection.", header);
                Disconnect(KcpDisconnectReason.Error);
                break;
        }
        return true;
    }

    private void Refuse(string text, KcpDisconnectReason reason = KcpDisconnectReason.Error)
    {
        Fail(ErrorCode.InvalidReceive, text);
        Disconnect(reason);
    }

    private void Authenticate(Handshake handshake)
    {
        receivedCookie = handshake.Cookie;
        Identity = handshake.Identity ?? Identity;
        end.Log.Info(Texts.HandshakeReceived, Identity);
        State = KcpState.Authenticated;
        end.Authenticate(this);
        if (cookie == 0)
            Prove();
    }
}
