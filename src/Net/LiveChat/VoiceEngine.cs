using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Carries the voices of one channel, by way of a <see cref="VoiceRelay"/>: what the microphone hears to the others, and what
/// they say to the loudspeaker. Whenever the connection is lost, it comes back by itself.
/// </summary>
internal sealed class VoiceEngine(IDatagramNetwork network) : Component, IUpdated
{
    private const double SecondsToReturn = 3;
    private const string JoinFailure = "join channel";

    private readonly Dictionary<uint, VoiceStream> others = [];
    private readonly HashSet<uint> muted = [];
    private readonly ZorvikKcpPeerTransport transport = new() { Network = network };
    private GameLoop loop = null!;
    private MessageHub hub = null!;
    private Uri? relay;
    private VoiceJoinMessage? channel;
    private ScheduledCall? returning;
    private VoiceRecorder? recorder;
    private int lastFrame;

    /// <summary>This device is in the channel, for the first time or again.</summary>
    public event Action? Joined;

    /// <summary>The relay does not want this device in the channel. Coming back would change nothing.</summary>
    public event Action? Dismissed;

    /// <summary>Tells of everybody in the channel, and of each change, whether their microphone is closed.</summary>
    public event Action<uint, bool>? UserMuted;

    private MessageConnection? Connection => hub.Connections.Values.FirstOrDefault();

    /// <summary>Takes the address of the relay, such as "udp://host:7778". It counts from the next channel on.</summary>
    public void Initialize(string appId) => relay =
        Uri.TryCreate(appId, UriKind.Absolute, out var address) && address is { Scheme: "udp", Host.Length: > 0, Port: > 0 }
            ? address
            : throw new VoiceException("Engine Init", "The App Id is invalid", -101);

    /// <summary>Begins to join a channel, with the microphone closed.</summary>
    public void Join(string? token, string? name, uint uid)
    {
        if (string.IsNullOrEmpty(name))
            throw new VoiceException(JoinFailure, "The channel name is invalid", -102);
        if (uid == 0)
            throw new VoiceException(JoinFailure, "The userId is invalid", -101);
        Leave();
        channel = new VoiceJoinMessage(name, uid, token ?? "", VoiceState.Muted);
        Connect();
    }

    public void Leave()
    {
        if (channel is null)
            return;
        Record(false);
        channel = null;
        returning?.Dispose();
        transport.DisconnectClientImmediate();
        lastFrame = 0;
        muted.Clear();
    }

    /// <summary>Opens or closes the microphone, and tells the others.</summary>
    public void Record(bool on)
    {
        recorder?.Dispose();
        recorder = on && channel is not null && loop.Machine.Record() is { } microphone ? new VoiceRecorder(microphone) : null;
        if (channel is not { } joined)
            return;
        var state = recorder is null ? VoiceState.Muted : VoiceState.Open;
        // Whoever comes back after a lost connection comes back like this.
        channel = joined with { State = state };
        Connection?.Send(new VoiceStateMessage(joined.Uid, state));
    }

    /// <summary>Hears somebody no longer, or again.</summary>
    public void Mute(uint uid, bool mute) => _ = mute ? muted.Add(uid) : muted.Remove(uid);

    public void Update()
    {
        while (recorder?.Read() is { } sound)
            Connection?.Send(new VoiceFrameMessage(0, ++lastFrame, sound));
    }

    protected override void Created()
    {
        loop = GameLoop.Current;
        Object.Add(transport);
        hub = new MessageHub(transport.Client);
        loop.Sending += hub.Flush;
        hub.Connected += connection => connection.Send(channel!.Value);
        hub.Register<VoiceStateMessage>((_, message) => Hear(message));
        hub.Register<VoiceFrameMessage>((_, frame) =>
        {
            if (!muted.Contains(frame.Uid) && others.TryGetValue(frame.Uid, out var voice))
                voice.Add(frame.Number, frame.Sound);
        });
        transport.OnTimedOut += (_, _, _) => transport.DisconnectClientImmediate();
        transport.Client.Disconnected += _ => Disconnected();
    }

    /// <summary>The microphone is closed while there is still a machine to tell.</summary>
    protected override void AppQuitting() => Leave();

    protected override void Destroyed()
    {
        Leave();
        loop.Sending -= hub.Flush;
    }

    private void Connect()
    {
        transport.ChangePort((ushort)relay!.Port);
        transport.ClientConnect(relay.DnsSafeHost);
    }

    private void Disconnected()
    {
        foreach (var uid in others.Keys.ToList())
            Forget(uid);
        if (channel is null)
            return;
        VoiceTestLogger.Warning($"The connection to the voice relay {relay} is lost.");
        returning = After(SecondsToReturn, Connect);
    }

    private void Hear(VoiceStateMessage message)
    {
        var (uid, state) = message;
        var isHere = state is VoiceState.Muted or VoiceState.Open;
        if (uid == channel?.Uid)
        {
            if (!isHere)
                Log.Warning(new VoiceException(JoinFailure, $"The request to join the channel is rejected ({state})", -17).Message);
            (isHere ? Joined : Dismissed)?.Invoke();
        }
        else if (isHere)
        {
            Meet(uid);
            UserMuted?.Invoke(uid, state == VoiceState.Muted);
        }
        else
        {
            Forget(uid);
        }
    }

    private void Meet(uint uid)
    {
        if (others.ContainsKey(uid))
            return;
        var voice = new VoiceStream();
        others.Add(uid, voice);
        loop.Sound.Add(voice);
    }

    private void Forget(uint uid)
    {
        if (others.Remove(uid, out var voice))
            loop.Sound.Remove(voice);
    }
}

/// <summary>Why there will be no voices.</summary>
public sealed class VoiceException(string failure, string reason, int code) : Exception($"Voice {failure} exception: {reason}, code : {code}");
