using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>A button that is on while something of a player is muted, and a badge for what has to be seen while the button isn't.</summary>
internal sealed class MuteSwitch
{
    private const float BadgeSize = 24;

    private readonly IconPicture mutedIcon = Icon(Icons.MicrophoneOff, "#FF8A94").Centred();
    private readonly IconPicture openIcon = Icon(Icons.Microphone).Centred();
    private readonly IconPicture badgeIcon = Icon(Icons.MicrophoneOff, size: 16).Centred();
    private readonly Box badgeGround = new() { Radius = BadgeSize / 2, Shadow = Shadow.Soft };
    private readonly ExtendedToggle toggle;

    public MuteSwitch(string name)
    {
        Button = new SceneObject(name) { Size = new(RoundImageButton.Diameter), Active = false };
        Button.Add(new Box { Fill = Theme.Plate.Fade(0.95f), Radius = RoundImageButton.Diameter / 2, Shadow = Shadow.Soft });
        toggle = Button.With(mutedIcon, openIcon).Add(new ExtendedToggle(mutedIcon, openIcon));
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

    public void Show(bool isAllowed, bool isMuted, bool hasBadge)
    {
        Button.Active = isAllowed;
        toggle.SetIsOnWithoutNotify(isMuted);
        Badge.Active = isAllowed && hasBadge;
    }
}
