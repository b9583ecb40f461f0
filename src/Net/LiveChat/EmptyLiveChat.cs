/*
 * Stands in for a voice chat where there is none: calls are accepted without effect, and the state
 * stays unloaded, outside any channel and with everyone muted. A subclass can override only
 * joining and leaving.
 */
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.LiveChat;

public class EmptyLiveChat : ILiveChat
{
    /// <summary>
    /// The empty accessors drop the handler, so a subscriber is never called and needs no removal.
    /// </summary>
    public event Action? OnJoinedChannel
    {
        add { }
        remove { }
    }

    public event Action<uint, bool>? OnUserMutedAudio
    {
        add { }
        remove { }
    }

    public event Action<uint, bool>? OnUserMutedVideo
    {
        add { }
        remove { }
    }

    public event Action? OnCameraRefused
    {
        add { }
        remove { }
    }

    public event Action? OnRequestToken
    {
        add { }
        remove { }
    }

    public bool EngineLoaded => false;

    public bool IsInChannel => false;

    public bool ServerAllowedVoice => false;

    public bool ServerAllowedVideo => false;

    /// <summary>
    /// LiveChatVoice also returns 0 after a join, so the result doesn't tell the two apart;
    /// IsInChannel does.
    /// </summary>
    public virtual int JoinChannel(RoomChannelDTO roomChannelDto) => 0;

    public virtual void LeaveChannel()
    {
    }

    public void MuteAudio(bool mute)
    {
    }

    public void MuteAudio(uint uid, bool mute)
    {
    }

    public void MuteVideo(bool mute)
    {
    }

    public void MuteVideo(uint uid, bool mute)
    {
    }

    public void PauseVideo(bool pause)
    {
    }

    public SceneObject? GetLiveChatSceneObject(uint userID) => null;

    public bool Load(string appID) => false;

    public bool Unload() => false;

    public bool IsConnected(uint userID) => false;

    /// <summary>
    /// True for any id, even one that never joined.
    /// </summary>
    public bool HasUserMutedAudioSelf(uint userID) => true;

    public bool IsUserMutedAudioByMe(uint userID) => true;

    public bool HasUserMutedVideoSelf(uint userID) => true;

    public bool IsUserMutedVideoByMe(uint userID) => true;
}
