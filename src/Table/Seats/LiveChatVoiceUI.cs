using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Net.LiveChat;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The voice controls of one seat.</summary>
public interface ILiveChatUI
{
    /// <summary>Sets the player of the seat by voice id, and whether that is the user of this device.</summary>
    void SetUserID(uint userID, bool isMe);

    void SetUserID(long userID, bool isMe) => SetUserID(unchecked((uint)userID), isMe);
}

/// <summary>
/// The mute button of a player. For the local player it mutes the microphone, for others only their voice on this
/// device. In the room before the game it is at the corner of the player's picture; at the table it is in the ring of
/// buttons, and a badge shows its state while the ring is closed. It is hidden where players may not talk.
/// </summary>
/// <param name="chat">The voice chat.</param>
/// <param name="playerRadialMenu">The ring of buttons; null outside a table.</param>
public sealed class LiveChatVoiceUI(ILiveChat chat, RadialMenu? playerRadialMenu = null) : Component, ILiveChatUI
{
    private const int PlaceInRing = 6;
    private const double SecondsBetweenLooks = 3;
    private const float BadgeSize = 28;

    private readonly ExtendedToggle toggleMuteAudio = MakeToggle();
    private readonly SceneObject badge = new("muted") { Size = new(BadgeSize), Offset = new(-27, 27), Active = false };
    private readonly IconPicture badgeIcon = Icon(Icons.MicrophoneOff, Theme.Text, size: 18).Centred();
    private ScheduledCall? looking;
    private bool isInRing;

    public uint UserID { get; private set; }

    public bool IsMe { get; private set; }

    public void SetUserID(uint userID, bool isMe)
    {
        (UserID, IsMe) = (userID, isMe);
        (badgeIcon.Icon, var open) = isMe ? (Icons.MicrophoneOff, Icons.Microphone) : (Icons.Mute, Icons.Sound);
        ((IconPicture)toggleMuteAudio.EnabledGraphic).Icon = badgeIcon.Icon;
        ((IconPicture)toggleMuteAudio.DisabledGraphic).Icon = open;
        Refresh();
        // No event tells that the voice chat has ended, so this looks every few seconds.
        looking ??= Every(SecondsBetweenLooks, Refresh);
    }

    /// <summary>Gives the button the colour of the seat, on which its icons are dark.</summary>
    public void SetColor(Color color)
    {
        toggleMuteAudio.Object.Get<Box>()!.Fill = color;
        (toggleMuteAudio.EnabledGraphic.Color, toggleMuteAudio.DisabledGraphic.Color) = (Theme.Ink, Theme.Ink);
    }

    protected override void Created()
    {
        badge.Add(new Box { Fill = Theme.Warn, Radius = BadgeSize / 2, Shadow = Shadow.Soft });
        badge.With(badgeIcon);
        Object.With(playerRadialMenu is null ? toggleMuteAudio : badge);
        (toggleMuteAudio.Object.Offset, toggleMuteAudio.Object.Active) = (new(36, -24), false);
        toggleMuteAudio.Toggle.Changed += OnMuteAudio;
        chat.OnJoinedChannel += Refresh;
        chat.OnUserMutedAudio += OnUserMutedAudio;
    }

    protected override void Destroyed()
    {
        chat.OnJoinedChannel -= Refresh;
        chat.OnUserMutedAudio -= OnUserMutedAudio;
    }

    private static ExtendedToggle MakeToggle()
    {
        var ground = new SceneObject("mute") { Size = new(RoundImageButton.Diameter) };
        ground.Add(new Box { Fill = Theme.Plate.Fade(0.95f), Radius = RoundImageButton.Diameter / 2, Shadow = Shadow.Soft });
        var (on, off) = (Icon(Icons.MicrophoneOff, "#FF8A94").Centred(), Icon(Icons.Microphone).Centred());
        ground.With(on, off);
        return ground.Add(new ExtendedToggle(on, off));
    }

    private void Refresh() => SetMuteState(chat.HasUserMutedAudioSelf(UserID));

    private void OnUserMutedAudio(uint uid, bool muted)
    {
        if (uid != UserID)
            return;
        // The user has opened the microphone, but there is none, or the app may not use it. This runs before the new state is stored.
        if (IsMe && muted && !chat.HasUserMutedAudioSelf(uid) && !MicrophonePermissionDefault.HasUserAuthorized())
            Dialog.Toast("view.maingame.no_microphone".Localise());
        SetMuteState(muted);
    }

    /// <summary>Shows a player as muted if the microphone is closed, or if this device has muted the player.</summary>
    private void SetMuteState(bool mutedSelf)
    {
        var muted = mutedSelf || (!IsMe && chat.IsUserMutedAudioByMe(UserID));
        toggleMuteAudio.Object.Active = chat.ServerAllowedVoice;
        toggleMuteAudio.SetIsOnWithoutNotify(muted);
        badge.Active = muted && chat.ServerAllowedVoice;
        if (!chat.ServerAllowedVoice || playerRadialMenu is null || isInRing)
            return;
        isInRing = true;
        playerRadialMenu.AddButton(toggleMuteAudio, PlaceInRing);
    }

    private void OnMuteAudio(bool muted)
    {
        if (IsMe)
        {
            chat.MuteAudio(muted);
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
}

/// <summary>Gives the seats of a table their mute buttons, once voice chat is available.</summary>
public sealed class SeatVoice(ILiveChat chat) : ISeatVoice
{
    public void SetUserID(PlayerUI seat, long userId, bool isLocal)
    {
        if (!chat.EngineLoaded)
            return;
        ILiveChatUI controls = seat.Object.Get<LiveChatVoiceUI>() ?? seat.Object.Add(new LiveChatVoiceUI(chat, seat.RadialMenu));
        controls.SetUserID(userId, isLocal);
    }
}
