using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// The voice chat of a private room, in which users may also see each other. A user's voice id is the lower 32 bits of the user id.
/// </summary>
public interface ILiveChat
{
    /// <summary>This device has joined the channel, for the first time or after a lost connection.</summary>
    event Action? OnJoinedChannel;

    /// <summary>A user has closed the microphone (true) or opened it. Meanwhile, <see cref="HasUserMutedAudioSelf"/> gives the old state.</summary>
    event Action<uint, bool>? OnUserMutedAudio;

    /// <summary>A user has closed the camera (true) or opened it. Meanwhile, <see cref="HasUserMutedVideoSelf"/> gives the old state.</summary>
    event Action<uint, bool>? OnUserMutedVideo;

    /// <summary>The camera of this device can't be opened, or it is gone. It counts as closed.</summary>
    event Action? OnCameraRefused;

    /// <summary>
    /// A new token is needed, or the channel may have moved. Ask the backend, and hand its answer to <see cref="JoinChannel"/>.
    /// </summary>
    event Action? OnRequestToken;

    bool EngineLoaded { get; }

    /// <summary>Whether this device is in a channel, or keeps trying to get there.</summary>
    bool IsInChannel { get; }

    /// <summary>Whether the backend allows voices in this room.</summary>
    bool ServerAllowedVoice { get; }

    /// <summary>Whether the backend allows pictures in this room.</summary>
    bool ServerAllowedVideo { get; }

    /// <summary>
    /// Begins to join a channel, until <see cref="OnJoinedChannel"/>. If this device is there already, this only renews its token. In
    /// another channel, its microphone and camera and the muted users stay as they were.
    /// </summary>
    int JoinChannel(RoomChannelDTO roomChannelDto);

    void LeaveChannel();

    /// <summary>Closes the microphone of this device, or opens it.</summary>
    void MuteAudio(bool mute);

    /// <summary>Mutes another user on this device, or makes them heard again.</summary>
    void MuteAudio(uint uid, bool mute);

    /// <summary>Closes the camera of this device, or opens it. It is closed until the user opens it.</summary>
    void MuteVideo(bool mute);

    /// <summary>Hides the pictures of another user on this device, or shows them again.</summary>
    void MuteVideo(uint uid, bool mute);

    /// <summary>Closes an open camera while the app is minimised, and opens it again afterwards.</summary>
    void PauseVideo(bool pause);

    /// <summary>
    /// The element that shows what a user's camera sees. It is inactive while there is nothing to see. Each user has one, for the place where it
    /// is needed last; null without voice chat.
    /// </summary>
    SceneObject? GetLiveChatSceneObject(uint userID);

    /// <summary>Takes the address of the voice relay, such as "udp://host:7778".</summary>
    bool Load(string appID);

    bool Unload();

    /// <summary>Whether a user is connected to the channel, where the others can hear and see the user. Until the relay answers, nobody is.</summary>
    bool IsConnected(uint userID);

    bool HasUserMutedAudioSelf(uint userID);

    bool IsUserMutedAudioByMe(uint userID);

    bool HasUserMutedVideoSelf(uint userID);

    bool IsUserMutedVideoByMe(uint userID);
}
