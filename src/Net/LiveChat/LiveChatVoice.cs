using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// The app's voice chat. While the microphone is open, the app makes no sounds, because the others would hear them.
/// A <see cref="VoiceEngine"/> and a <see cref="VideoEngine"/> work on threads of their own, because the app may stand still for moments, such as
/// when a table opens.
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

    /// <summary>The users in the channel, with the one of this device.</summary>
    private readonly HashSet<uint> connected = [];

    /// <summary>The relay that was loaded, such as "udp://host:7778".</summary>
    private Uri? relay;

    /// <summary>The channel that this device has joined, with its pictures, and the engine that carries the voices there.</summary>
    private (Uri Relay, string Channel, VideoQuality? Quality) place;
    private OwnThread<VoiceEngine>? engine;

    /// <summary>Null in a channel without pictures.</summary>
    private OwnThread<VideoEngine>? pictures;

    /// <summary>Asks for the next token.</summary>
    private ScheduledCall? request;
    private TimeSpan lastRequest;

    /// <summary>Counts the calls of <see cref="Film"/>, of which only the latest holds.</summary>
    private int wishes;

    /// <summary>Whether the camera was open when the app was minimised.</summary>
    private bool isVideoPaused;

    public event Action? OnJoinedChannel;

    public event Action<uint, bool>? OnUserMutedAudio;

    public event Action<uint, bool>? OnUserMutedVideo;

    public event Action? OnCameraRefused;

    public event Action? OnRequestToken;

    public uint UidSelf { get; private set; }

    public bool EngineLoaded => relay is not null;

    public bool IsInChannel => request is not null;

    public bool ServerAllowedVoice { get; private set; }

    public bool ServerAllowedVideo { get; private set; }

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
        var quality = start is LiveStreamStartStateEnumDTO.Videoandvoice or LiveStreamStartStateEnumDTO.Videoandvoicestartmuted
            ? VideoQuality.Of(roomChannelDto.StreamingQuality)
            : null;
        ServerAllowedVideo = quality is not null;
        UidSelf = unchecked((uint)roomChannelDto.Uuid);
        if (!ServerAllowedVoice)
        {
            // The backend may allow it later, such as when the room gets another game server.
            EndTalk();
            MuteAudio(true);
            MuteVideo(true);
            RequestTokenIn(SecondsBetweenRequests);
            return 0;
        }
        if (string.IsNullOrEmpty(roomChannelDto.ChannelName))
            throw new VoiceException(JoinFailure, "The channel name is invalid", -102);
        if (UidSelf == 0)
            throw new VoiceException(JoinFailure, "The userId is invalid", -101);

        var token = roomChannelDto.ChannelToken ?? "";
        if (engine is not null && place == (relay, roomChannelDto.ChannelName, quality))
            engine.Do(voices => voices.Renew(token));
        else
            Join(new(roomChannelDto.ChannelName, UidSelf, token, VoiceState.Muted), start, quality);
        lastRequest = Clock.WallTime;
        RequestTokenIn(SecondsToNextToken);
        return 0;
    }

    public void LeaveChannel()
    {
        EndTalk();
        (ServerAllowedVoice, ServerAllowedVideo, isVideoPaused) = (false, false, false);
        foreach (var data in userData.Values.Where(data => data.VideoSurface.Exists()))
            data.VideoSurface!.Object.Destroy();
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

    public void MuteVideo(bool mute)
    {
        // Where nobody can be seen, the camera stays closed, and it doesn't count as open later.
        var isOpen = !mute && ServerAllowedVideo && pictures is not null;
        UserMutedVideoEvent(UidSelf, !isOpen);
        Film(isOpen).Forget();
    }

    public void MuteVideo(uint uid, bool mute)
    {
        engine?.Do(voices => voices.Hide(uid, mute));
        var data = GetOrCreateUserData(uid);
        data.MutedVideoByMe = mute;
        data.Show(null);
    }

    public void PauseVideo(bool pause)
    {
        if (pause ? engine is null || HasUserMutedVideoSelf(UidSelf) : !isVideoPaused)
            return;
        isVideoPaused = pause;
        MuteVideo(pause);
    }

    public SceneObject? GetLiveChatSceneObject(uint userID)
    {
        var data = GetOrCreateUserData(userID);
        if (!data.VideoSurface.Exists())
            data.VideoSurface = new SceneObject($"video of {userID}") { Active = false }.Fill().Add(new VideoSurface());
        return data.VideoSurface;
    }

    public bool IsConnected(uint userID) => connected.Contains(userID);

    public bool HasUserMutedAudioSelf(uint userID) => GetOrCreateUserData(userID).MutedAudioSelf;

    public bool IsUserMutedAudioByMe(uint userID) => GetOrCreateUserData(userID).MutedAudioByMe;

    public bool HasUserMutedVideoSelf(uint userID) => GetOrCreateUserData(userID).MutedVideoSelf;

    public bool IsUserMutedVideoByMe(uint userID) => GetOrCreateUserData(userID).MutedVideoByMe;

    private static async Task AskForMicrophone()
    {
        var microphone = Permission.GetMicrophonePermissionRequest();
        if (!microphone.Granted)
            await microphone.Request();
    }

    /// <summary>In another channel than before, the microphone and the camera stay open or closed, and muted users stay muted.</summary>
    private void Join(VoiceJoinMessage pass, LiveStreamStartStateEnumDTO start, VideoQuality? quality)
    {
        var isSeen = engine is not null && !HasUserMutedVideoSelf(UidSelf);
        var isOpen = engine is null
            ? start is LiveStreamStartStateEnumDTO.Voiceonly or LiveStreamStartStateEnumDTO.Videoandvoice
            : !HasUserMutedAudioSelf(UidSelf);
        EndTalk();
        place = (relay!, pass.Channel, quality);
        var (way, app) = (relay!, GameLoop.Current);
        var screen = pictures = quality is null ? null : Watch(quality);
        engine = new OwnThread<VoiceEngine>("voices", tell =>
        {
            var voices = new VoiceEngine(network, way, pass, app.Machine, app.Sound, hasPictures: quality is not null);
            voices.Joined += () => tell(() =>
            {
                connected.Add(UidSelf);
                OnJoinedChannel?.Invoke();
            });
            voices.UserMuted += (uid, muted) => tell(() =>
            {
                connected.Add(uid);
                UserMutedAudioEvent(uid, muted);
            });
            voices.UserLeft += uid => tell(() => connected.Remove(uid));
            voices.UserHidden += (uid, muted) => tell(() => UserMutedVideoEvent(uid, muted));
            voices.UserSeen += (uid, picture) => screen?.Do(video => video.Take(uid, picture));
            voices.MicrophoneGone += () => tell(() => MuteAudio(true));
            // There are no voices until the backend has given a new token.
            voices.Refused += () => tell(() =>
            {
                MuteVideo(true);
                (ServerAllowedVoice, ServerAllowedVideo) = (false, false);
            });
            // The channel may have moved to another relay. The backend knows.
            voices.Lost += () => tell(() =>
            {
                connected.Remove(UidSelf);
                RequestTokenIn(SecondsBetweenRequests - (Clock.WallTime - lastRequest).TotalSeconds);
            });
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
        foreach (var (uid, _) in userData.Where(user => user.Value.MutedVideoByMe))
            engine.Do(voices => voices.Hide(uid, true));
        GetOrCreateUserData(UidSelf).MutedAudioSelf = true;
        MuteAudio(!isOpen);
        MuteVideo(!isSeen);
    }

    private OwnThread<VideoEngine> Watch(VideoQuality quality) => new("pictures", tell =>
    {
        var video = new VideoEngine(quality);
        video.Filmed += picture => engine?.Do(voices => voices.Show(picture));
        video.Mirrored += picture => tell(() => Show(UidSelf, picture));
        video.Read += (uid, picture) => tell(() => Show(uid, picture));
        video.CameraGone += () => tell(RefuseCamera);
        return video;
    });

    private void EndTalk()
    {
        request?.Dispose();
        engine?.Dispose();
        pictures?.Dispose();
        (request, engine, pictures) = (null, null, null);
        connected.Clear();
        wishes++;
        // The next relay or channel tells which cameras are open there.
        foreach (var uid in userData.Keys.Where(uid => uid != UidSelf && !HasUserMutedVideoSelf(uid)).ToList())
            UserMutedVideoEvent(uid, true);
    }

    /// <summary>Opens the camera or closes it. The system may take a while, or ask the user.</summary>
    private async Task Film(bool on)
    {
        var wish = ++wishes;
        pictures?.Do(video => video.Film(null));
        engine?.Do(voices => voices.SetSeen(false));
        if (!on)
            return;
        var camera = await GameLoop.Current.Machine.OpenCamera();
        if (wish != wishes)
            camera?.Dispose();
        else if (camera is null)
            RefuseCamera();
        else
        {
            engine!.Do(voices => voices.SetSeen(true));
            pictures!.Do(video => video.Film(camera));
        }
    }

    private void RefuseCamera()
    {
        MuteVideo(true);
        OnCameraRefused?.Invoke();
    }

    private void Show(uint uid, Picture picture)
    {
        var data = GetOrCreateUserData(uid);
        var isShown = ServerAllowedVideo && !data.MutedVideoSelf && !data.MutedVideoByMe && data.VideoSurface.Exists()
            && !FeatureFlags.Enabled(FeatureFlagsConstants.VoiceAlwaysDisableVideoSurface);
        data.Show(isShown ? picture : null);
        if (!isShown)
            picture.Dispose();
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

    private void UserMutedVideoEvent(uint uid, bool muted)
    {
        VoiceTestLogger.Info($"User {uid} has {(muted ? "closed" : "opened")} the camera.");
        OnUserMutedVideo?.Invoke(uid, muted);
        var data = GetOrCreateUserData(uid);
        data.MutedVideoSelf = muted;
        data.Show(null);
    }

    private LiveChatVoiceUserData GetOrCreateUserData(uint uid)
    {
        if (!userData.TryGetValue(uid, out var data))
            userData.Add(uid, data = new LiveChatVoiceUserData());
        return data;
    }

    /// <summary>What of a user is muted, by the user or on this device, and the place for the user's pictures.</summary>
    private sealed class LiveChatVoiceUserData
    {
        public bool MutedAudioSelf { get; set; }

        public bool MutedAudioByMe { get; set; }

        public bool MutedVideoSelf { get; set; }

        public bool MutedVideoByMe { get; set; }

        public VideoSurface? VideoSurface { get; set; }

        public void Show(Picture? picture)
        {
            if (!VideoSurface.Exists())
                return;
            VideoSurface.Show(picture);
            VideoSurface.Object.Active = picture is not null;
        }
    }
}
