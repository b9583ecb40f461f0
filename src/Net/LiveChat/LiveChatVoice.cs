using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>The app's voice chat. While the own microphone is open, the app itself makes no sound that the others would hear.</summary>
/// <param name="network">What lies between this device and the relay.</param>
public sealed class LiveChatVoice(IDatagramNetwork network) : ILiveChat
{
    private readonly Dictionary<uint, LiveChatVoiceUserData> userData = [];
    private VoiceEngine? engine;

    public event Action? OnJoinedChannel;

    public event Action<uint, bool>? OnUserMutedAudio;

    public uint UidSelf { get; private set; }

    public bool EngineLoaded => engine is not null;

    public bool ServerAllowedVoice { get; private set; }

    public bool Load(string appID)
    {
        try
        {
            engine ??= CreateEngine();
            // The next room may be on another server.
            engine.Initialize(appID);
            AskForMicrophone().Forget();
            return EngineLoaded;
        }
        catch (Exception)
        {
            VoiceTestLogger.Info("Loading the voice engine has failed.");
            Unload();
            throw;
        }
    }

    public bool Unload()
    {
        engine?.Leave();
        engine?.Object.Destroy();
        engine = null;
        return false;
    }

    public int JoinChannel(RoomChannelDTO roomChannelDto)
    {
        if (engine is null)
            throw new NullReferenceException("The voice engine is null.");
        UidSelf = unchecked((uint)roomChannelDto.Uuid);
        var start = roomChannelDto.StreamingStartState;
        ServerAllowedVoice = start is >= LiveStreamStartStateEnumDTO.Voiceonly and <= LiveStreamStartStateEnumDTO.Videoandvoicestartmuted;
        engine.Join(roomChannelDto.ChannelToken, roomChannelDto.ChannelName, UidSelf);
        MuteAudio(start is not (LiveStreamStartStateEnumDTO.Voiceonly or LiveStreamStartStateEnumDTO.Videoandvoice));
        return 0;
    }

    public void LeaveChannel()
    {
        engine?.Leave();
        ServerAllowedVoice = false;
        userData.Clear();
        SoundManager.Instance.AreSoundsAllowed = true;
    }

    public void MuteAudio(bool mute)
    {
        engine?.Record(ServerAllowedVoice && !mute);
        SoundManager.Instance.AreSoundsAllowed = mute;
        UserMutedAudioEvent(UidSelf, mute);
    }

    public void MuteAudio(uint uid, bool mute)
    {
        VoiceTestLogger.Info(mute ? $"Trying to mute {uid}" : $"Trying to unmute {uid}");
        engine?.Mute(uid, mute);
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

    private VoiceEngine CreateEngine()
    {
        var created = new SceneObject("voice", GameLoop.Current.Scene.Root).Add(new VoiceEngine(network));
        created.Joined += () => OnJoinedChannel?.Invoke();
        created.UserMuted += UserMutedAudioEvent;
        created.Dismissed += () =>
        {
            ServerAllowedVoice = false;
            MuteAudio(true);
            LeaveChannel();
        };
        return created;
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

    /// <summary>What is known of one person in the channel.</summary>
    private sealed class LiveChatVoiceUserData
    {
        public bool MutedAudioSelf { get; set; }

        public bool MutedAudioByMe { get; set; }
    }
}
