using System.Numerics;

namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>Keeps an element clear of round corners and cameras. Sides can be left out, so that a background reaches the edge.</summary>
public abstract class SafeAreaPart : Component, IUpdated
{
    private (Insets Covered, Vector2 Screen)? applied;

    public bool IgnoreTop { get; init; }

    public bool IgnoreBottom { get; init; }

    public bool IgnoreLeft { get; init; }

    public bool IgnoreRight { get; init; }

    /// <summary>The size of the whole screen in the units of the canvas.</summary>
    protected Vector2 Screen => DeviceProfile.PixelSize / Scale;

    private float Scale => Object.FindAbove<Canvas>()?.ScaleFactor ?? 1;

    /// <summary>The covered width at each side that isn't ignored, in the units of the canvas.</summary>
    private Insets Covered
    {
        get
        {
            var (left, top, right, bottom) = GameLoop.Current.Device.Covered;
            return new Insets(
                IgnoreLeft ? 0 : left / Scale, IgnoreTop ? 0 : top / Scale, IgnoreRight ? 0 : right / Scale, IgnoreBottom ? 0 : bottom / Scale);
        }
    }

    public void Update()
    {
        var now = (Covered, Screen);
        if (now == applied)
            return;
        applied = now;
        Apply(now.Covered);
    }

    protected abstract void Apply(Insets covered);

    protected override void Activated() => Update();
}

/// <summary>Fills the part of the parent that isn't covered.</summary>
public sealed class SafeArea : SafeAreaPart
{
    /// <summary>An additional margin on every side.</summary>
    public float Padding { get; init; }

    /// <summary>
    /// Whether the covered edges are left out as parts of the parent's size. In a smaller picture of a screen, they are smaller, too.
    /// </summary>
    public bool UsePercentage { get; init; }

    protected override void Apply(Insets covered)
    {
        if (UsePercentage)
        {
            Object.Fill(Padding);
            Object.AnchorMin = new Vector2(covered.Left, covered.Bottom) / Screen;
            Object.AnchorMax = Vector2.One - (new Vector2(covered.Right, covered.Top) / Screen);
            return;
        }
        Object.Fill(Padding);
        Object.SizeDelta -= new Vector2(covered.Left + covered.Right, covered.Top + covered.Bottom);
        Object.Offset = new Vector2(covered.Left - covered.Right, covered.Bottom - covered.Top) / 2;
    }
}

/// <summary>Pads the object's layout, so that its background still runs to the edge.</summary>
public sealed class LayoutGroupSafeArea : SafeAreaPart
{
    protected override void Apply(Insets covered) => Object.Get<LayoutGroup>()?.Padding = new Insets(
        MathF.Truncate(covered.Left), MathF.Truncate(covered.Top), MathF.Truncate(covered.Right), MathF.Truncate(covered.Bottom));
}
