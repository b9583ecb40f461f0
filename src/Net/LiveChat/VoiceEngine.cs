using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Carries the voices of one channel through a <see cref="VoiceRelay"/>: from the microphone to the other users, and from them to
/// the loudspeaker. Pictures go the same way, as a <see cref="VideoEngine"/> makes and reads them. After a lost connection it connects again.
/// It runs on a thread of its own.
/// </summary>
/// <param name="network">Leads to the relay.</param>
/// <param name="relay">The address of the relay.</param>
/// <param name="pass">Lets this device into the channel, with a closed microphone.</param>
/// <param name="machine">Has the microphone.</param>
/// <param name="loudspeaker">Plays what the others say.</param>
/// <param name="hasPictures">Whether the users may see each other.</param>
internal sealed class VoiceEngine(
    IDatagramNetwork network, Uri relay, VoiceJoinMessage pass, IMachine machine, Mixer loudspeaker, bool hasPictures) : Component, IUpdated
{
    private const double SecondsToReturn = 3;

    /// <summary>The milliseconds between two looks at the microphone and the network, while a user speaks and otherwise.</summary>
    private const int RestOfSpeakers = 5, RestOfListeners = 20;

    private readonly Dictionary<uint, VoiceStream> others = [];
    private readonly HashSet<uint> muted = [];

    /// <summary>The pictures that arrive from those users whose cameras are open.</summary>
    private readonly Dictionary<uint, VideoPieces> seen = [];
    private readonly HashSet<uint> hidden = [];

    /// <summary>The microphones that the system has not opened yet.</summary>
    private readonly HashSet<Task<IRecording?>> opening = [];
    private readonly ZorvikKcpPeerTransport transport = new() { Network = network, Port = (ushort)relay.Port };
    private VoiceJoinMessage pass = pass;
    private MessageHub hub = null!;
    private Action flush = null!;
    private ScheduledCall? returning;
    private VoiceRecorder? recorder;
    private int lastFrame;
    private int lastPicture;
    private bool isSeen;
    private TimeSpan lastSound;

    /// <summary>Whether the relay has refused the token. Only a new token helps then.</summary>
    private bool isRefused;

    /// <summary>Counts the calls of <see cref="Record"/>, of which only the latest holds.</summary>
    private int wishes;

    /// <summary>This device is in the channel, for the first time or again.</summary>
    public event Action? Joined;

    /// <summary>The connection to the relay is lost.</summary>
    public event Action? Lost;

    /// <summary>The relay has refused the token, or the same user has joined from another device.</summary>
    public event Action? Refused, Replaced;

    /// <summary>Tells whether a user's microphone is closed: once for each user in the channel, and after each change.</summary>
    public event Action<uint, bool>? UserMuted;

    /// <summary>A user has left the channel, or the connection to the relay is lost.</summary>
    public event Action<uint>? UserLeft;

    /// <summary>Tells whether a user's camera is closed: after each change, and for each user in the channel whose camera is open.</summary>
    public event Action<uint, bool>? UserHidden;

    /// <summary>The next picture of a user has arrived, as a file.</summary>
    public event Action<uint, byte[]>? UserSeen;

    /// <summary>There is no microphone to open, or it was unplugged.</summary>
    public event Action? MicrophoneGone;

    private MessageConnection? Connection => hub.Connections.Values.FirstOrDefault();

    /// <summary>Shows the relay a newer token, before the last one ends or because it was refused.</summary>
    public void Renew(string token)
    {
        (pass, isRefused) = (pass with { Token = token }, false);
        if (Connection is { } connection)
            connection.Send(pass);
        else
            Connect();
    }

    /// <summary>Opens or closes the microphone, and tells the others. While the system opens it, the voices go on.</summary>
    public async Task Record(bool on)
    {
        var wish = ++wishes;
        recorder?.Dispose();
        recorder = null;
        if (on)
        {
            var next = machine.Record();
            opening.Add(next);
            var microphone = await next;
            opening.Remove(next);
            if (wish != wishes)
            {
                microphone?.Dispose();
                return;
            }
            if (microphone is null)
                MicrophoneGone?.Invoke();
            else
                recorder = new VoiceRecorder(microphone);
        }
        // After a lost connection, this device joins with the same state again.
        pass = pass with { State = recorder is null ? VoiceState.Muted : VoiceState.Open };
        Connection?.Send(new VoiceStateMessage(pass.Uid, pass.State));
    }

    /// <summary>Mutes a user, or makes them heard again.</summary>
    public void Mute(uint uid, bool mute) => _ = mute ? muted.Add(uid) : muted.Remove(uid);

    /// <summary>Tells the others whether this user's camera is open.</summary>
    public void SetSeen(bool isSeen)
    {
        this.isSeen = isSeen;
        TellOfCamera();
    }

    public void Show(byte[] picture)
    {
        foreach (var piece in VideoPieces.Cut(++lastPicture, picture))
            Connection?.Send(piece);
    }

    /// <summary>Hides a user's pictures, or shows them again.</summary>
    public void Hide(uint uid, bool hide) => _ = hide ? hidden.Add(uid) : hidden.Remove(uid);

    public void Update()
    {
        recorder?.Read(sound =>
        {
            lastSound = Clock.WallTime;
            Connection?.Send(new VoiceFrameMessage(0, ++lastFrame, sound));
        });
        GameLoop.Current.Rest = (Clock.WallTime - lastSound).TotalSeconds < 1 ? RestOfSpeakers : RestOfListeners;
    }

    protected override void Created()
    {
        VoiceRehearsal.Run();
        Object.Add(transport);
        hub = new MessageHub(transport.Client);
        flush = hub.Flush;
        GameLoop.Current.Sending += flush;
        hub.Connected += connection => connection.Send(pass);
        hub.Register<VoiceStateMessage>((_, message) => Hear(message));
        hub.Register<VoiceFrameMessage>((_, frame) =>
        {
            lastSound = Clock.WallTime;
            if (!muted.Contains(frame.Uid) && others.TryGetValue(frame.Uid, out var voice))
                voice.Add(frame.Number, frame.Sound);
        });
        hub.Register<VideoStateMessage>((_, message) => HearOfCamera(message.Uid, message.IsOpen));
        hub.Register<VideoPieceMessage>((_, piece) =>
        {
            if (!hidden.Contains(piece.Uid) && seen.TryGetValue(piece.Uid, out var pictures) && pictures.Add(piece) is { } picture)
                UserSeen?.Invoke(piece.Uid, picture);
        });
        transport.OnTimedOut += (_, _, _) => transport.DisconnectClientImmediate();
        transport.Client.Disconnected += _ => Disconnected();
        Every(1, () =>
        {
            if (recorder is { IsGone: true })
                MicrophoneGone?.Invoke();
        });
        Connect();
    }

    protected override void Destroyed()
    {
        wishes++;
        recorder?.Dispose();
        foreach (var late in opening)
            Close(late).Forget();
        transport.DisconnectClientImmediate();
        GameLoop.Current.Sending -= flush;

        // This thread has ended until then, so another one closes the microphone.
        static async Task Close(Task<IRecording?> late) => (await late.ConfigureAwait(false))?.Dispose();
    }

    private void Connect()
    {
        returning?.Dispose();
        transport.ClientConnect(relay.DnsSafeHost);
    }

    private void Disconnected()
    {
        foreach (var uid in others.Keys.ToList())
            Forget(uid);
        if (!IsAlive)
            return;
        VoiceTestLogger.Warning($"The connection to the voice relay {relay} is lost.");
        if (!isRefused)
            returning = After(SecondsToReturn, Connect);
        Lost?.Invoke();
    }

    private void Hear(VoiceStateMessage message)
    {
        var (uid, state) = message;
        if (state is VoiceState.Muted or VoiceState.Open)
        {
            if (uid == pass.Uid)
            {
                TellOfCamera();
                Joined?.Invoke();
                return;
            }
            Meet(uid);
            UserMuted?.Invoke(uid, state == VoiceState.Muted);
        }
        else if (uid != pass.Uid)
            Forget(uid);
        else
        {
            Log.Warning(new VoiceException("join channel", $"The request to join the channel is rejected ({state})", -17).Message);
            isRefused = true;
            (state == VoiceState.Replaced ? Replaced : Refused)?.Invoke();
        }
    }

    /// <summary>This also asks the relay for the pictures of the others.</summary>
    private void TellOfCamera()
    {
        if (hasPictures)
            Connection?.Send(new VideoStateMessage(pass.Uid, isSeen));
    }

    private void HearOfCamera(uint uid, bool isOpen)
    {
        if (isOpen && hasPictures && others.ContainsKey(uid) ? seen.TryAdd(uid, new VideoPieces()) : seen.Remove(uid))
            UserHidden?.Invoke(uid, !isOpen);
    }

    private void Meet(uint uid)
    {
        if (others.ContainsKey(uid))
            return;
        var voice = new VoiceStream();
        others.Add(uid, voice);
        loudspeaker.Add(voice);
    }

    private void Forget(uint uid)
    {
        HearOfCamera(uid, isOpen: false);
        if (!others.Remove(uid, out var voice))
            return;
        loudspeaker.Remove(voice);
        UserLeft?.Invoke(uid);
    }
}
