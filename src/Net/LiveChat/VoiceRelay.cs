using System.Net.Sockets;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Lets the users in a channel hear and see each other, as long as their tokens from the backend are good. If a user joins once more,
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

    /// <summary>
    /// After a stall of the network or of this server, the pictures of this many seconds may come at once. A longer one ends all connections.
    /// If a device has sent even more than its token allows, it loses the connection.
    /// </summary>
    private const int MostSecondsOfPictures = 10;

    /// <summary>The bytes that a device may send in a second for each kilobit of its token: a tenth more, since no two clocks agree.</summary>
    private const int BytesOfKilobit = 1000 / 8 * 11 / 10;

    /// <summary>When the token of each connection ends.</summary>
    private readonly Dictionary<MessageConnection, DateTimeOffset> ends = [];
    private readonly Dictionary<int, Speaker> speakers = [];
    private readonly Dictionary<string, List<Speaker>> channels = [];

    /// <summary>The speakers who have opened or closed their microphones in this frame.</summary>
    private readonly HashSet<Speaker> changed = [];

    /// <summary>The speakers who have opened or closed their cameras in this frame.</summary>
    private readonly HashSet<Speaker> changedCameras = [];
    private readonly ZorvikKcpPeerTransport transport = new() { Port = port, Network = network };
    private MessageHub hub = null!;

    /// <summary>Why there is no voice chat at the moment, if that is so.</summary>
    public string? Problem { get; private set; }

    protected override void Created()
    {
        Object.Add(transport);
        hub = new MessageHub(transport.Server, isServer: true);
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
        hub.Register<VideoStateMessage>((from, message) =>
        {
            if (speakers.TryGetValue(from.Id, out var speaker) && speaker.PictureRate > 0)
                SetCamera(speaker, message.IsOpen);
        });
        hub.Register<VideoPieceMessage>(Show);
        transport.OnTimedOut += (connection, _, _) => transport.ServerDisconnect(connection);
        transport.OnChocked += transport.ServerDisconnect;
        transport.OnDeadlinkDetected += transport.ServerDisconnect;
        GameLoop.Current.Sending += SendAll;
        Every(1, () =>
        {
            DismissWhoseTokensHaveEnded();
            foreach (var speaker in speakers.Values)
            {
                speaker.Frames = 0;
                speaker.PictureBytes = Math.Max(0, speaker.PictureBytes - (speaker.PictureRate * BytesOfKilobit));
            }
        });
        Listen();
    }

    protected override void Destroyed() => GameLoop.Current.Sending -= SendAll;

    private void SendAll()
    {
        foreach (var speaker in changed)
            Tell(speaker, speaker.State);
        changed.Clear();
        foreach (var speaker in changedCameras)
            Send(speaker, new VideoStateMessage(speaker.Uid, speaker.IsSeen), onlyViewers: true);
        changedCameras.Clear();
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
        if (VoiceToken.Read(join.Token, password, join.Channel, join.Uid) is not var (end, pictureRate) || end <= Clock.UtcNow)
        {
            Dismiss(from, join.Uid, VoiceState.Refused);
            return;
        }
        if (speakers.TryGetValue(from.Id, out var known))
        {
            if ((known.ChannelName, known.Uid) == (join.Channel, join.Uid))
                (ends[from], known.PictureRate) = (end, pictureRate);
            return;
        }
        ends[from] = end;
        transport.SetUser(from.Id, join.Uid);
        if (!channels.TryGetValue(join.Channel, out var channel))
            channels.Add(join.Channel, channel = []);
        else if (channel.Find(other => other.Uid == join.Uid) is { } older)
            Dismiss(older.Connection, join.Uid, VoiceState.Replaced);
        // If the older connection was the last one in the channel, the channel is gone, too.
        channels[join.Channel] = channel;

        var speaker = new Speaker(from, join.Channel, channel, join.Uid)
        {
            State = join.State == VoiceState.Open ? VoiceState.Open : VoiceState.Muted,
            PictureRate = pictureRate,
        };
        speakers.Add(from.Id, speaker);
        from.Send(new VoiceStateMessage(speaker.Uid, speaker.State));
        foreach (var other in channel)
            from.Send(new VoiceStateMessage(other.Uid, other.State));
        channel.Add(speaker);
        Tell(speaker, speaker.State);
    }

    private void SetCamera(Speaker speaker, bool isOpen)
    {
        if (!speaker.IsViewer)
        {
            speaker.IsViewer = true;
            foreach (var other in speaker.Channel.Where(other => other.IsSeen))
                speaker.Connection.Send(new VideoStateMessage(other.Uid, true));
        }
        speaker.IsSeen = isOpen;
        changedCameras.Add(speaker);
    }

    /// <summary>Passes a picture on without looking at it, since the games run on the same thread.</summary>
    private void Show(MessageConnection from, VideoPieceMessage piece)
    {
        if (!speakers.TryGetValue(from.Id, out var speaker))
            return;
        speaker.PictureBytes += piece.Size;
        if (speaker.PictureBytes > speaker.PictureRate * BytesOfKilobit * MostSecondsOfPictures)
            Dismiss(from, speaker.Uid, VoiceState.Refused);
        else if (speaker.IsSeen)
            Send(speaker, piece with { Uid = speaker.Uid }, onlyViewers: true);
    }

    private void Leave(MessageConnection connection)
    {
        ends.Remove(connection);
        if (!speakers.Remove(connection.Id, out var speaker))
            return;
        changed.Remove(speaker);
        changedCameras.Remove(speaker);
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

    /// <summary>Sends a message about a speaker to all others in the channel, or only to those whose devices show pictures.</summary>
    private static void Send<T>(Speaker from, T message, bool onlyViewers = false)
        where T : struct
    {
        foreach (var other in from.Channel)
        {
            if (other != from && (other.IsViewer || !onlyViewers))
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

        /// <summary>How many kilobits of pictures the device may send in a second.</summary>
        public int PictureRate { get; set; }

        /// <summary>How many bytes of pictures the device has sent, less what it may send in the time since.</summary>
        public int PictureBytes { get; set; }

        /// <summary>Whether the device shows pictures.</summary>
        public bool IsViewer { get; set; }

        /// <summary>Whether the camera is open.</summary>
        public bool IsSeen { get; set; }
    }
}
