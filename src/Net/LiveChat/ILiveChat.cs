using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// The voices of the people in a private room. Everybody has a voice id, the lower 32 bits of the user id.
/// </summary>
public interface ILiveChat
{
    /// <summary>This device can hear the others, and they it. After a lost connection it is told again.</summary>
    event Action? OnJoinedChannel;

    /// <summary>Somebody has closed their microphone, or opened it. Until this was told, the old state holds.</summary>
    event Action<uint, bool>? OnUserMutedAudio;

    bool EngineLoaded { get; }

    /// <summary>Whether people may talk here.</summary>
    bool ServerAllowedVoice { get; }

    /// <summary>Begins to join what the backend has named. It takes until <see cref="OnJoinedChannel"/>.</summary>
    int JoinChannel(RoomChannelDTO roomChannelDto);

    void LeaveChannel();

    /// <summary>Closes the own microphone, or opens it.</summary>
    void MuteAudio(bool mute);

    /// <summary>Hears somebody no longer on this device, or again.</summary>
    void MuteAudio(uint uid, bool mute);

    /// <summary>Gets ready for the channels of one application.</summary>
    bool Load(string appID);

    bool Unload();

    bool HasUserMutedAudioSelf(uint userID);

    bool IsUserMutedAudioByMe(uint userID);
}
