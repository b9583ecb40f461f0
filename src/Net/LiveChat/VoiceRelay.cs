using System.Net.Sockets;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Lets the users in a channel hear each other, as long as their tokens from the backend are good. If a user joins once more,
/// perhaps after a lost connection, the older connection ends.
/// </summary>
/// <param name="port">The devices connect to this port.</param>
/// <param name="password">The backend makes the tokens with the same password.</param>
/// <param name="network">Leads to the devices.</param>
public sealed class VoiceRelay(ushort port, string password, IDatagramNetwork network) : Component
{
    private const double SecondsToNextStart = 5;

    /// <summary>A device that has connected must show its token in this time.</summary>
    private const double SecondsToJoin = 10;

    /// <summary>A device sends 50 frames a second, or more after it stood still. With this limit, none can flood the others.</summary>
    private const int MostFramesInOneSecond = 150;

    /// <summary>When the token of each connection ends.</summary>
    private readonly Dictionary<MessageConnection, DateTimeOffset> ends = [];
    private readonly Dictionary<int, Speaker> speakers = [];
    private readonly Dictionary<string, List<Speaker>> channels = [];

    /// <summary>The speakers who have opened or closed their microphones in this frame.</summary>
    private readonly HashSet<Speaker> changed = [];
    private readonly ZorvikKcpPeerTransport transport = new() { Port = port, Network = network };
    private GameLoop loop = null!;
    private MessageHub hub = null!;

    /// <summary>Why there is no voice chat at the moment, if that is so.</summary>
    public string? Problem { get; private set; }

    protected override void Created()
    {
        Object.Add(transport);
        hub = new MessageHub(transport.Server);
        hub.Connected += connection => ends.Add(connection, Clock.UtcNow.AddSeconds(SecondsToJoin));
        hub.Disconnected += Leave;
        hub.Register<VoiceJoinMessage>(Join);
        hub.Register<VoiceStateMessage>((from, message) =>
        {
            if (!speakers.TryGetValue(from.Id, out var speaker) || message.State is not (VoiceState.Muted or VoiceState.Open))
                return;
            speaker.State = message.State;
            changed.Add(speaker);
        });
        hub.Register<VoiceFrameMessage>((from, frame) =>
        {
            if (speakers.TryGetValue(from.Id, out var speaker) && speaker.State == VoiceState.Open && ++speaker.Frames <= MostFramesInOneSecond)
                Send(speaker, frame with { Uid = speaker.Uid });
        });
        transport.OnTimedOut += (connection, _, _) => transport.ServerDisconnect(connection);
        transport.OnChocked += transport.ServerDisconnect;
        transport.OnDeadlinkDetected += transport.ServerDisconnect;
        loop = GameLoop.Current;
        loop.Sending += SendAll;
        Every(1, () =>
        {
            DismissWhoseTokensHaveEnded();
            foreach (var speaker in speakers.Values)
                speaker.Frames = 0;
        });
        Listen();
    }

    protected override void Destroyed() => loop.Sending -= SendAll;

    private void SendAll()
    {
        foreach (var speaker in changed)
            Tell(speaker, speaker.State);
        changed.Clear();
        hub.Flush();
    }

    private void Listen()
    {
        try
        {
            transport.Server.Start();
            Problem = null;
        }
        catch (SocketException error)
        {
            if (Problem is null)
                Log.Error($"There is no voice chat until port {port} (UDP) is free: {error.Message}");
            Problem = error.Message;
            After(SecondsToNextStart, Listen);
        }
    }

    private void Join(MessageConnection from, VoiceJoinMessage join)
    {
        if (VoiceToken.GetEnd(join.Token, password, join.Channel, join.Uid) is not { } end || end <= Clock.UtcNow)
        {
            Dismiss(from, join.Uid, VoiceState.Refused);
            return;
        }
        if (speakers.TryGetValue(from.Id, out var known))
        {
            if ((known.ChannelName, known.Uid) == (join.Channel, join.Uid))
                ends[from] = end;
            return;
        }
        ends[from] = end;
        if (!channels.TryGetValue(join.Channel, out var channel))
            channels.Add(join.Channel, channel = []);
        else if (channel.Find(other => other.Uid == join.Uid) is { } older)
            Dismiss(older.Connection, join.Uid, VoiceState.Replaced);
        // If the older connection was the last one in the channel, the channel is gone, too.
        channels[join.Channel] = channel;

        var speaker = new Speaker(from, join.Channel, channel, join.Uid)
        {
            State = join.State == VoiceState.Open ? VoiceState.Open : VoiceState.Muted,
        };
        speakers.Add(from.Id, speaker);
        from.Send(new VoiceStateMessage(speaker.Uid, speaker.State));
        foreach (var other in channel)
            from.Send(new VoiceStateMessage(other.Uid, other.State));
        channel.Add(speaker);
        Tell(speaker, speaker.State);
    }

    private void Leave(MessageConnection connection)
    {
        ends.Remove(connection);
        if (!speakers.Remove(connection.Id, out var speaker))
            return;
        changed.Remove(speaker);
        Tell(speaker, VoiceState.Gone);
        speaker.Channel.Remove(speaker);
        if (speaker.Channel.Count == 0)
            channels.Remove(speaker.ChannelName);
    }

    private void DismissWhoseTokensHaveEnded()
    {
        foreach (var (connection, _) in ends.Where(one => one.Value <= Clock.UtcNow).ToList())
            Dismiss(connection, speakers.GetValueOrDefault(connection.Id)?.Uid ?? 0, VoiceState.Refused);
    }

    private static void Dismiss(MessageConnection connection, uint uid, VoiceState reason)
    {
        connection.Send(new VoiceStateMessage(uid, reason));
        connection.Disconnect();
    }

    private static void Tell(Speaker about, VoiceState state) => Send(about, new VoiceStateMessage(about.Uid, state));

    /// <summary>Sends a message about a speaker to all others in the channel.</summary>
    private static void Send<T>(Speaker from, T message)
        where T : struct
    {
        foreach (var other in from.Channel)
        {
            if (other != from)
                other.Connection.Send(message);
        }
    }

    private sealed class Speaker(MessageConnection connection, string channelName, List<Speaker> channel, uint uid)
    {
        public MessageConnection Connection => connection;

        public string ChannelName => channelName;

        public List<Speaker> Channel => channel;

        public uint Uid => uid;

        public VoiceState State { get; set; }

        /// <summary>The number of frames that the device has sent in this second.</summary>
        public int Frames { get; set; }
    }
}
