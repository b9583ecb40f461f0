using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// The device that the window plays, <see cref="GameLoop.Device"/>. As it comes it is the window itself;
/// another one shows how a screen does on a phone or a tablet. Its size is always that of the window.
/// </summary>
public sealed record DeviceProfile
{
    public DeviceKind Kind { get; init; }

    /// <summary>What round corners and cameras cover at the edges, in pixels.</summary>
    public Insets Covered { get; init; }

    public DeviceOrientation Held { get; init; } = DeviceOrientation.LandscapeLeft;

    public static Vector2 PixelSize => GameLoop.Current.Scene.Root.Size;

    /// <summary>The part of the window where nothing is covered, in pixels from its lower left corner.</summary>
    public Area SafeArea => new(
        new Vector2(Covered.Left, Covered.Bottom),
        PixelSize - new Vector2(Covered.Left + Covered.Right, Covered.Top + Covered.Bottom));
}

public enum DeviceKind
{
    Desktop,
    Tablet,
    Phone,
}

public enum DeviceOrientation
{
    Portrait,
    PortraitUpsideDown,
    LandscapeLeft,
    LandscapeRight,
}
