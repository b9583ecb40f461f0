using System.Numerics;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A user's round picture, with a ring in the colour of the user's status.</summary>
public abstract class ProfilePicture(float size) : Component
{
    /// <summary>A picture of this size has a ring of <see cref="RingWidth"/>. Other sizes have it in proportion.</summary>
    private const float ReferenceSize = 48;
    private const float RingWidth = 3;

    private readonly Box ring = new() { Fill = Color.Clear, Enabled = false };

    /// <summary>The picture inside the ring.</summary>
    protected PictureSlot Picture { get; } = new();

    /// <summary>Whether the ring is shown.</summary>
    public bool ShowUserStatus { set => ring.Enabled = value; }

    /// <summary>The ring of an offline user is faint.</summary>
    protected void ShowStatus(UserStatus status) =>
        ring.BorderColor = Presence.Of(status).Color.Fade(status == UserStatus.Offline ? 0.45f : 1);

    protected override void Created()
    {
        var width = RingWidth * size / ReferenceSize;
        Object.Size = new Vector2(size);
        (ring.BorderWidth, ring.Radius) = (width, size / 2);
        Object.Add(ring);
        Object.With(new SceneObject("picture").Filling(width * 1.6f).Add(Picture));
    }
}
