using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// The voice chat of a private room. A user's voice id is the lower 32 bits of the user id.
/// </summary>
public interface ILiveChat
{
    /// <summary>This device has joined the channel, for the first time or after a lost connection.</summary>
    event Action? OnJoinedChannel;

    /// <summary>A user has closed the microphone (true) or opened it. Meanwhile, <see cref="HasUserMutedAudioSelf"/> gives the old state.</summary>
    event Action<uint, bool>? OnUserMutedAudio;

    /// <summary>
    /// A new token is needed, or the channel may have moved. Ask the backend, and hand its answer to <see cref="JoinChannel"/>.
    /// </summary>
    event Action? OnRequestToken;

    bool EngineLoaded { get; }

    /// <summary>Whether this device is in a channel, or keeps trying to get there.</summary>
    bool IsInChannel { get; }

    /// <summary>Whether the backend allows voices in this room.</summary>
    bool ServerAllowedVoice { get; }

    /// <summary>
    /// Begins to join a channel, until <see cref="OnJoinedChannel"/>. If this device is there already, this only renews its token. In
    /// another channel, its microphone and the muted users stay as they were.
    /// </summary>
    int JoinChannel(RoomChannelDTO roomChannelDto);

    void LeaveChannel();

    /// <summary>Closes the microphone of this device, or opens it.</summary>
    void MuteAudio(bool mute);

    /// <summary>Mutes another user on this device, or makes them heard again.</summary>
    void MuteAudio(uint uid, bool mute);

    /// <summary>Takes the address of the voice relay, such as "udp://host:7778".</summary>
    bool Load(string appID);

    bool Unload();

    bool HasUserMutedAudioSelf(uint userID);

    bool IsUserMutedAudioByMe(uint userID);
}
