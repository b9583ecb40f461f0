using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// The device whose screen the window imitates; see <see cref="GameLoop.Device"/>. The default is the window
/// itself. Another device shows how a screen looks on a phone or a tablet. Its size is always that of the window.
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
