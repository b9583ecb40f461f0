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

    /// <summary>
    /// The token ends soon, was refused, or people may talk elsewhere by now. <see cref="JoinChannel"/> takes what the backend says then.
    /// </summary>
    event Action? OnRequestToken;

    bool EngineLoaded { get; }

    /// <summary>Whether this device is in a channel, or would be if it could.</summary>
    bool IsInChannel { get; }

    /// <summary>Whether people may talk here.</summary>
    bool ServerAllowedVoice { get; }

    /// <summary>
    /// Begins to join what the backend has named. It takes until <see cref="OnJoinedChannel"/>. Who is in a channel goes on there with the new
    /// token, or in the other one, and hears and is heard as before.
    /// </summary>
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
