using System.Numerics;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A round picture of somebody, with a ring that tells whether they are there.</summary>
public abstract class ProfilePicture(float size) : Component
{
    /// <summary>A picture of this size has a ring of this width; others in proportion.</summary>
    private const float ReferenceSize = 48;
    private const float RingWidth = 3;

    private readonly Box ring = new() { Fill = Color.Clear };

    /// <summary>The large one.</summary>
    protected PictureSlot Picture { get; } = new();

    protected ClickZone Zone { get; } = new() { Interactable = false };

    /// <summary>Whether the ring is shown.</summary>
    public bool ShowUserStatus
    {
        get;
        set
        {
            field = value;
            ring.Enabled = value;
        }
    }

    /// <summary>Whether it can be pressed.</summary>
    public bool Interactable { get => Zone.Interactable; set => Zone.Interactable = value; }

    /// <summary>What a ring says. Whoever has a status that nobody knows stands out.</summary>
    public static Color ColorOf(UserStatus status) => status switch
    {
        UserStatus.Online => Theme.Agree,
        UserStatus.Offline => Theme.TextQuiet.Fade(0.45f),
        UserStatus.Away or UserStatus.SearchingForGame => Theme.Accent,
        UserStatus.InGame => Theme.OtherTeam,
        _ => new Color(1, 0, 1),
    };

    protected void ShowStatus(UserStatus status) => ring.BorderColor = ColorOf(status);

    protected override void Created()
    {
        var width = RingWidth * size / ReferenceSize;
        Object.Size = new Vector2(size);
        (ring.BorderWidth, ring.Radius, ring.Enabled) = (width, size / 2, ShowUserStatus);
        Object.Add(ring);
        Object.With(new SceneObject("picture").Filling(width * 1.6f).Add(Picture));
        // On an object of its own: switched off, it would pale the picture.
        Object.With(Layer().Add(Zone));
    }
}
