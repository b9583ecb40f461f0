using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The voice controls of one seat.</summary>
public interface ILiveChatUI
{
    /// <summary>Sets the player of the seat by voice id, and whether that is the user of this device.</summary>
    void SetUserID(uint userID, bool isMe);

    void SetUserID(long userID, bool isMe) => SetUserID(unchecked((uint)userID), isMe);
}

/// <summary>
/// The mute buttons of a player, and what the player's camera sees. For the local player the buttons close the microphone and the camera, for
/// others they mute only this device. In the room before the game they are beside the player's picture; at the table they are in the
/// ring of buttons, and badges show their state while the ring is closed. They are hidden where players may not talk or see each other.
/// </summary>
/// <param name="chat">The voice chat.</param>
/// <param name="livestreamUIParent">The round place that the player's camera fills.</param>
/// <param name="playerRadialMenu">The ring of buttons; null outside a table.</param>
public sealed class LiveChatVoiceUI(ILiveChat chat, SceneObject livestreamUIParent, RadialMenu? playerRadialMenu = null) : Component, ILiveChatUI
{
    private const int AudioPlaceInRing = 6, VideoPlaceInRing = 7;
    private const double SecondsBetweenLooks = 3;

    private readonly MuteSwitch audio = new("mute");
    private readonly MuteSwitch video = new("hide");
    private ScheduledCall? looking;

    /// <summary>
    /// Whether nobody hears or sees the player, who has no connection to the voice chat. A new connection takes a moment, so this is noticed at the
    /// next look.
    /// </summary>
    private bool isCutOff;

    /// <summary>The picture that was brought here last.</summary>
    private SceneObject? picture;

    public uint UserID { get; private set; }

    public bool IsMe { get; private set; }

    public void SetUserID(uint userID, bool isMe)
    {
        (UserID, IsMe, isCutOff) = (userID, isMe, false);
        var (muted, open) = isMe ? (Icons.MicrophoneOff, Icons.Microphone) : (Icons.Mute, Icons.Sound);
        audio.SetIcons(muted, open);
        video.SetIcons(Icons.CameraOff, Icons.Camera);
        if (isMe)
            video.SetBadge(Icons.Camera, Theme.Agree, Theme.Ink);
        else
            video.SetBadge(Icons.CameraOff, Theme.Warn, Theme.Text);
        Refresh();
        // No event tells that the voice chat has ended, so this looks every few seconds.
        looking ??= Every(SecondsBetweenLooks, Look);
    }

    /// <summary>Gives the buttons the colour of the seat.</summary>
    public void SetColor(Color color)
    {
        audio.SetColor(color);
        video.SetColor(color);
    }

    protected override void Created()
    {
        if (playerRadialMenu is null)
        {
            (audio.Button.Offset, video.Button.Offset, video.Badge.Offset) = (new(78, -30), new(-78, -30), new(0, 52));
            Object.With(audio.Button, video.Button, video.Badge);
        }
        else
        {
            (audio.Badge.Offset, video.Badge.Offset) = (new(-27, 27), new(0, 40));
            Object.With(audio.Badge, video.Badge);
        }
        audio.Changed += OnMuteAudio;
        video.Changed += OnMuteVideo;
        chat.OnJoinedChannel += Look;
        chat.OnUserMutedAudio += OnUserMutedAudio;
        chat.OnUserMutedVideo += OnUserMutedVideo;
        chat.OnCameraRefused += TellOfCamera;
    }

    protected override void Activated()
    {
        if (looking is not null)
            Refresh();
    }

    protected override void Destroyed()
    {
        chat.OnJoinedChannel -= Look;
        chat.OnUserMutedAudio -= OnUserMutedAudio;
        chat.OnUserMutedVideo -= OnUserMutedVideo;
        chat.OnCameraRefused -= TellOfCamera;
    }

    private void Look()
    {
        isCutOff = !chat.IsConnected(UserID);
        Refresh();
    }

    private void Refresh()
    {
        SetAudioState(chat.HasUserMutedAudioSelf(UserID));
        SetVideoState(chat.HasUserMutedVideoSelf(UserID));
        UpdateVoiceSceneObject();
    }

    /// <summary>
    /// Brings the player's picture here. It may have been at another seat, or at that of another page. A player who sat here before, and still
    /// sends pictures, isn't shown in this player's place.
    /// </summary>
    private void UpdateVoiceSceneObject()
    {
        if (!IsActive || !chat.ServerAllowedVideo || chat.GetLiveChatSceneObject(UserID) is not { } current)
            return;
        if (picture != current && picture?.Parent == livestreamUIParent)
            picture.Parent = null;
        picture = current;
        picture.Parent = livestreamUIParent;
        // People know their own faces from mirrors.
        picture.Scale = new(IsMe ? -1 : 1, 1);
    }

    private void OnUserMutedAudio(uint uid, bool muted)
    {
        if (uid != UserID)
            return;
        // The user has opened the microphone, but there is none, or the app may not use it. This runs before the new state is stored.
        if (IsMe && muted && !chat.HasUserMutedAudioSelf(uid) && !MicrophonePermissionDefault.HasUserAuthorized())
            Dialog.Toast("view.maingame.no_microphone".Localise());
        isCutOff &= !chat.IsConnected(uid);
        SetVideoState(chat.HasUserMutedVideoSelf(uid));
        SetAudioState(muted);
    }

    private void OnUserMutedVideo(uint uid, bool muted)
    {
        if (uid == UserID)
            SetVideoState(muted);
    }

    private void TellOfCamera()
    {
        if (IsMe && IsActive)
            Dialog.Toast("view.maingame.no_camera".Localise());
    }

    /// <summary>Shows a player as muted if the microphone is closed, or if this device has muted the player.</summary>
    private void SetAudioState(bool mutedSelf)
    {
        var muted = mutedSelf || (!IsMe && chat.IsUserMutedAudioByMe(UserID));
        if (isCutOff)
            audio.SetBadge(MuteSwitch.NoConnection, Theme.Accent, Theme.Ink);
        else
            audio.SetBadge(IsMe ? Icons.MicrophoneOff : Icons.Mute, Theme.Warn, Theme.Text);
        audio.Show(chat.ServerAllowedVoice, muted, hasBadge: muted || isCutOff, isCutOff);
        AddToRing(audio, AudioPlaceInRing);
    }

    /// <summary>The local player's badge is on while the others can see the player, wherever that is.</summary>
    private void SetVideoState(bool mutedSelf)
    {
        var muted = IsMe ? mutedSelf : chat.IsUserMutedVideoByMe(UserID);
        video.Show(chat.ServerAllowedVideo, muted, hasBadge: IsMe ? !muted && !isCutOff : muted && playerRadialMenu is not null, isCutOff);
        AddToRing(video, VideoPlaceInRing);
    }

    private void AddToRing(MuteSwitch added, int place)
    {
        if (added.Button is { Active: true, Parent: null })
            playerRadialMenu?.AddButton(added.Button, place);
    }

    private void OnMuteAudio(bool muted)
    {
        if (IsMe)
        {
            chat.MuteAudio(muted);
            TellIfCutOff(muted);
            if (!muted && !MicrophonePermissionDefault.HasUserAuthorized())
                return;
        }
        else
        {
            chat.MuteAudio(UserID, muted);
            // A friend whose own microphone is closed can't be heard, whatever is pressed here.
            Refresh();
        }
        ZORAnalytics.MuteAudio("undefined", "undefined", muted, IsMe);
    }

    private void OnMuteVideo(bool muted)
    {
        if (IsMe)
        {
            chat.MuteVideo(muted);
            TellIfCutOff(muted);
            if (!muted && !GameLoop.Current.Machine.HasCamera)
                return;
        }
        else
        {
            chat.MuteVideo(UserID, muted);
            Refresh();
        }
        ZORAnalytics.MuteVideo("undefined", "undefined", muted, IsMe);
    }

    private void TellIfCutOff(bool muted)
    {
        if (isCutOff && !muted)
            Dialog.Toast("view.maingame.no_voices".Localise());
    }
}

/// <summary>Gives the seats of a table their mute buttons, once voice chat is available.</summary>
public sealed class SeatVoice(ILiveChat chat) : ISeatVoice
{
    public void SetUserID(PlayerUI seat, long userId, bool isLocal)
    {
        if (!chat.EngineLoaded)
            return;
        ILiveChatUI controls = seat.Object.Get<LiveChatVoiceUI>() ?? seat.Object.Add(new LiveChatVoiceUI(chat, seat.Face, seat.RadialMenu));
        controls.SetUserID(userId, isLocal);
    }
}
