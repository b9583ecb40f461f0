using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>A button that is on while something of a player is muted, and a badge for what has to be seen while the button isn't.</summary>
internal sealed class MuteSwitch
{
    /// <summary>A pulled plug.</summary>
    public static readonly IconShape NoConnection = new("no-connection", "M9 3.5V8M15 3.5V8M6.5 8H17.5V11A5.5 5.5 0 0 1 6.5 11ZM12 16.5V21");

    private const float BadgeSize = 24;

    private readonly IconPicture mutedIcon = Icon(Icons.MicrophoneOff, "#FF8A94").Centred();
    private readonly IconPicture openIcon = Icon(Icons.Microphone).Centred();
    private readonly IconPicture badgeIcon = Icon(Icons.MicrophoneOff, size: 16).Centred();
    private readonly Box badgeGround = new() { Radius = BadgeSize / 2, Shadow = Shadow.Soft };
    private readonly SceneObject noConnection = new("no connection") { Size = new(BadgeSize), Offset = new(16, 16), Active = false };
    private readonly ExtendedToggle toggle;

    public MuteSwitch(string name)
    {
        Button = new SceneObject(name) { Size = new(RoundImageButton.Diameter), Active = false };
        Button.Add(new Box { Fill = Theme.Plate.Fade(0.95f), Radius = RoundImageButton.Diameter / 2, Shadow = Shadow.Soft });
        toggle = Button.With(mutedIcon, openIcon).Add(new ExtendedToggle(mutedIcon, openIcon));
        noConnection.Add(new Box { Fill = Theme.Accent, Radius = BadgeSize / 2, Shadow = Shadow.Soft });
        Button.With(noConnection.With(Icon(NoConnection, Theme.Ink, 16).Centred()));
        Badge = new SceneObject($"{name} badge") { Size = new(BadgeSize), Active = false }.With(badgeIcon);
        Badge.Add(badgeGround);
    }

    /// <summary>Raised with the new state when the user has pressed the button.</summary>
    public event Action<bool> Changed
    {
        add => toggle.Toggle.Changed += value;
        remove => toggle.Toggle.Changed -= value;
    }

    public SceneObject Button { get; }

    public SceneObject Badge { get; }

    public void SetIcons(IconShape muted, IconShape open) => (mutedIcon.Icon, openIcon.Icon) = (muted, open);

    /// <summary>Gives the button the colour of the seat, on which its icons are dark.</summary>
    public void SetColor(Color color) => (Button.Get<Box>()!.Fill, mutedIcon.Color, openIcon.Color) = (color, Theme.Ink, Theme.Ink);

    public void SetBadge(IconShape icon, Color ground, Color line) => (badgeIcon.Icon, badgeGround.Fill, badgeIcon.Color) = (icon, ground, line);

    /// <param name="isAllowed">Whether there is a button at all.</param>
    /// <param name="isMuted">Whether the button is on.</param>
    /// <param name="hasBadge">Whether the badge is shown.</param>
    /// <param name="isCutOff">Whether the button has a sign that there is no connection, and it has no effect yet.</param>
    public void Show(bool isAllowed, bool isMuted, bool hasBadge, bool isCutOff)
    {
        noConnection.Active = isCutOff;
        Button.Active = isAllowed;
        toggle.SetIsOnWithoutNotify(isMuted);
        Badge.Active = isAllowed && hasBadge;
    }
}
