using System.Numerics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A user's round picture, with a ring in the colour of the user's status.</summary>
/// <param name="size">The picture's width and height, with the ring.</param>
/// <param name="hasRing">Whether there is room for the ring. Without it, the picture ends where its neighbours do.</param>
public abstract class ProfilePicture(float size, bool hasRing) : Component
{
    /// <summary>A picture of this size has a ring of <see cref="RingWidth"/>. Other sizes have it in proportion.</summary>
    private const float ReferenceSize = 48;
    private const float RingWidth = 3;

    private readonly Box ring = new() { Fill = Color.Clear, Enabled = false };
    private UserStatus? status;

    /// <summary>Raised when the ring shows another status, or the same one again.</summary>
    public event Action<Presence>? OnStatusShown;

    /// <summary>The picture inside the ring.</summary>
    protected PictureSlot Picture { get; } = new();

    protected IPortraits Portraits { get; } = DI.Get<IPortraits>();

    /// <summary>Whether the ring is shown.</summary>
    public bool ShowUserStatus { set => ring.Enabled = value; }

    protected void ShowStatus(UserStatus newStatus)
    {
        status = newStatus;
        PaintRing();
    }

    protected override void Created()
    {
        var width = RingWidth * size / ReferenceSize;
        Object.Size = new Vector2(size);
        (ring.BorderWidth, ring.Radius) = (width, size / 2);
        Object.Add(ring);
        Object.With(new SceneObject("picture").Filling(hasRing ? width * 1.6f : 0).Add(Picture));
        Portraits.OnChanged += Reload;
    }

    protected override void Destroyed() => Portraits.OnChanged -= Reload;

    /// <summary>Loads the picture anew, since the avatar may have been missing.</summary>
    protected virtual void Reload() => Picture.Reload();

    protected override void Activated()
    {
        Presence.OnKnownChanged += PaintRing;
        PaintRing();
    }

    protected override void Deactivated() => Presence.OnKnownChanged -= PaintRing;

    /// <summary>The ring of a user who is offline, or whose status isn't known, is faint.</summary>
    private void PaintRing()
    {
        if (status is not { } shown)
            return;
        var presence = Presence.Of(shown);
        ring.BorderColor = presence.Color.Fade(presence.Color == Theme.TextQuiet ? 0.45f : 1);
        OnStatusShown?.Invoke(presence);
    }
}
