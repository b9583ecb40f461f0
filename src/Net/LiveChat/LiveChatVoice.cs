using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// The app's voice chat. While the microphone is open, the app makes no sounds, because the others would hear them.
/// A <see cref="VoiceEngine"/> works on a thread of its own, because the app may stand still for moments, such as when a table opens.
/// </summary>
/// <param name="network">Leads to the relay.</param>
public sealed class LiveChatVoice(IDatagramNetwork network) : ILiveChat
{
    /// <summary>Half of the time for which a token is good, so that the next one may be late.</summary>
    private const double SecondsToNextToken = VoiceToken.Seconds / 2;

    /// <summary>The backend is asked no more often than this.</summary>
    private const double SecondsBetweenRequests = 5;

    private const string JoinFailure = "join channel";

    private readonly Dictionary<uint, LiveChatVoiceUserData> userData = [];

    /// <summary>The relay that was loaded, such as "udp://host:7778".</summary>
    private Uri? relay;

    /// <summary>The channel that this device has joined, and the engine that carries the voices there.</summary>
    private (Uri Relay, string Channel) place;
    private OwnThread<VoiceEngine>? engine;

    /// <summary>Asks for the next token.</summary>
    private ScheduledCall? request;
    private TimeSpan lastRequest;

    public event Action? OnJoinedChannel;

    public event Action<uint, bool>? OnUserMutedAudio;

    public event Action? OnRequestToken;

    public uint UidSelf { get; private set; }

    public bool EngineLoaded => relay is not null;

    public bool IsInChannel => request is not null;

    public bool ServerAllowedVoice { get; private set; }

    public bool Load(string appID)
    {
        if (!Uri.TryCreate(appID, UriKind.Absolute, out var address) || address is not { Scheme: "udp", Host.Length: > 0, Port: > 0 })
        {
            VoiceTestLogger.Info("Loading the voice engine has failed.");
            Unload();
            throw new VoiceException("Engine Init", "The App Id is invalid", -101);
        }
        if (!EngineLoaded)
            AskForMicrophone().Forget();
        relay = address;
        return true;
    }

    public bool Unload()
    {
        EndTalk();
        relay = null;
        return false;
    }

    public int JoinChannel(RoomChannelDTO roomChannelDto)
    {
        if (relay is null)
            throw new NullReferenceException("The voice engine is null.");
        var start = roomChannelDto.StreamingStartState;
        ServerAllowedVoice = start is >= LiveStreamStartStateEnumDTO.Voiceonly and <= LiveStreamStartStateEnumDTO.Videoandvoicestartmuted;
        UidSelf = unchecked((uint)roomChannelDto.Uuid);
        if (!ServerAllowedVoice)
        {
            // The backend may allow it later, such as when the room gets another game server.
            EndTalk();
            MuteAudio(true);
            RequestTokenIn(SecondsBetweenRequests);
            return 0;
        }
        if (string.IsNullOrEmpty(roomChannelDto.ChannelName))
            throw new VoiceException(JoinFailure, "The channel name is invalid", -102);
        if (UidSelf == 0)
            throw new VoiceException(JoinFailure, "The userId is invalid", -101);

        var token = roomChannelDto.ChannelToken ?? "";
        if (engine is not null && place == (relay, roomChannelDto.ChannelName))
            engine.Do(voices => voices.Renew(token));
        else
            Join(new(roomChannelDto.ChannelName, UidSelf, token, VoiceState.Muted), start);
        lastRequest = Clock.WallTime;
        RequestTokenIn(SecondsToNextToken);
        return 0;
    }

    public void LeaveChannel()
    {
        EndTalk();
        ServerAllowedVoice = false;
        userData.Clear();
        SoundManager.Instance.AreSoundsAllowed = true;
    }

    public void MuteAudio(bool mute)
    {
        SoundManager.Instance.AreSoundsAllowed = mute;
        UserMutedAudioEvent(UidSelf, mute);
        engine?.Do(voices => voices.Record(!mute).Forget());
    }

    public void MuteAudio(uint uid, bool mute)
    {
        VoiceTestLogger.Info(mute ? $"Trying to mute {uid}" : $"Trying to unmute {uid}");
        engine?.Do(voices => voices.Mute(uid, mute));
        GetOrCreateUserData(uid).MutedAudioByMe = mute;
    }

    public bool HasUserMutedAudioSelf(uint userID) => GetOrCreateUserData(userID).MutedAudioSelf;

    public bool IsUserMutedAudioByMe(uint userID) => GetOrCreateUserData(userID).MutedAudioByMe;

    private static async Task AskForMicrophone()
    {
        var microphone = Permission.GetMicrophonePermissionRequest();
        if (!microphone.Granted)
            await microphone.Request();
    }

    /// <summary>In another channel than before, the microphone stays open or closed, and muted users stay muted.</summary>
    private void Join(VoiceJoinMessage pass, LiveStreamStartStateEnumDTO start)
    {
        var isOpen = engine is null
            ? start is LiveStreamStartStateEnumDTO.Voiceonly or LiveStreamStartStateEnumDTO.Videoandvoice
            : !HasUserMutedAudioSelf(UidSelf);
        EndTalk();
        place = (relay!, pass.Channel);
        var (way, app) = (relay!, GameLoop.Current);
        engine = new OwnThread<VoiceEngine>("voices", tell =>
        {
            var voices = new VoiceEngine(network, way, pass, app.Machine, app.Sound);
            voices.Joined += () => tell(() => OnJoinedChannel?.Invoke());
            voices.UserMuted += (uid, muted) => tell(() => UserMutedAudioEvent(uid, muted));
            voices.MicrophoneGone += () => tell(() => MuteAudio(true));
            // There are no voices until the backend has given a new token.
            voices.Refused += () => tell(() => ServerAllowedVoice = false);
            // The channel may have moved to another relay. The backend knows.
            voices.Lost += () => tell(() => RequestTokenIn(SecondsBetweenRequests - (Clock.WallTime - lastRequest).TotalSeconds));
            voices.Replaced += () => tell(() =>
            {
                ServerAllowedVoice = false;
                MuteAudio(true);
                LeaveChannel();
            });
            return voices;
        });
        foreach (var (uid, _) in userData.Where(user => user.Value.MutedAudioByMe))
            engine.Do(voices => voices.Mute(uid, true));
        GetOrCreateUserData(UidSelf).MutedAudioSelf = true;
        MuteAudio(!isOpen);
    }

    private void EndTalk()
    {
        request?.Dispose();
        engine?.Dispose();
        (request, engine) = (null, null);
    }

    private void RequestTokenIn(double seconds)
    {
        request?.Dispose();
        request = GameLoop.Current.After(seconds, () =>
        {
            lastRequest = Clock.WallTime;
            RequestTokenIn(SecondsBetweenRequests);
            OnRequestToken?.Invoke();
        });
    }

    private void UserMutedAudioEvent(uint uid, bool muted)
    {
        VoiceTestLogger.Info($"User {uid} has {(muted ? "closed" : "opened")} the microphone.");
        OnUserMutedAudio?.Invoke(uid, muted);
        GetOrCreateUserData(uid).MutedAudioSelf = muted;
    }

    private LiveChatVoiceUserData GetOrCreateUserData(uint uid)
    {
        if (!userData.TryGetValue(uid, out var data))
            userData.Add(uid, data = new LiveChatVoiceUserData());
        return data;
    }

    /// <summary>Which microphone is closed, and which user is muted on this device.</summary>
    private sealed class LiveChatVoiceUserData
    {
        public bool MutedAudioSelf { get; set; }

        public bool MutedAudioByMe { get; set; }
    }
}
