using System.Collections.Concurrent;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The data that elements need to show a player.</summary>
public sealed record PlayerUIData(string PlayerName, string UserHash, bool IsGuest, Color PlayerColor, PublicProfileAvatar PlayerImage);

/// <summary>A player's picture in a ring of the player's colour. While it is the player's turn, the ring is golden and pulses.</summary>
public sealed class PlayerAvatar(float size) : Component
{
    private const float PulseSeconds = 1.51f;

    /// <summary>The ring pulses only a few times. After that it stays golden, so that the table has nothing to draw.</summary>
    private const int Pulses = 4;

    private const float OuterRingScale = 1.15f;
    private const float InnerRingScale = 1.1f;

    private static readonly Artwork Glow = Ring(Theme.Accent, new Shadow(26, 0, Theme.Accent.Fade(0.9f)));
    private static readonly ConcurrentDictionary<Color, Artwork> Rings = [];

    private readonly Sprite ring = new SceneObject("ring").Filling().Add(new Sprite());
    private readonly Sprite picture = new SceneObject("picture").Filling(size * 0.055f).Add(new Sprite());
    private Color color = PlayerColorManager.GetColorFromPosition(0);
    private Tween? pulse;

    public string UserHash { get; private set; } = "";

    /// <summary>The graphic that a button on the avatar tints.</summary>
    public Graphic Picture => picture;

    public bool IsPulsing => pulse is not null;

    public void Init(PlayerUIData data)
    {
        UserHash = data.UserHash;
        UpdateImage(data.PlayerImage);
        UpdateColorCircle(data.PlayerColor);
    }

    /// <summary>Changes the picture. If the new one is missing, the old one stays.</summary>
    public void UpdateImage(PublicProfileAvatar image) => picture.Artwork = image.Image ?? picture.Artwork;

    public void UpdateColorCircle(Color color)
    {
        this.color = color;
        ShowRing();
    }

    public void StartPulsing()
    {
        if (IsPulsing)
            return;
        pulse = new Sequence()
            .Join(ring.ScaleTo(OuterRingScale, PulseSeconds).With(Ease.OutCubic))
            .Join(picture.ScaleTo(InnerRingScale, PulseSeconds).With(Ease.OutCubic))
            .BackAndForth(Pulses)
            .AtMost(15);
        ShowRing();
    }

    public void EndPulsing()
    {
        pulse?.Stop();
        pulse = null;
        ring.Object.Scale = picture.Object.Scale = System.Numerics.Vector2.One;
        ShowRing();
    }

    protected override void Created()
    {
        Object.Size = new(size);
        Object.With(ring, picture);
        ShowRing();
    }

    private static Artwork Ring(Color color, Shadow shadow) => Artwork.Of(new Box { Fill = color, Radius = float.PositiveInfinity, Shadow = shadow });

    private void ShowRing() => ring.Artwork = IsPulsing ? Glow : Rings.GetOrAdd(color, _ => Ring(color, Shadow.Soft));
}
