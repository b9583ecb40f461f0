using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// Covers the window and scales with it, so that what is drawn for <see cref="ReferenceSize"/> keeps its proportions.
/// Each screen is one, directly below the scene's root; <see cref="SceneObject.Order"/> says which lies on top.
/// </summary>
public sealed class Canvas : Fitter
{
    /// <summary>At least so many units are seen in each direction, whatever the window's size.</summary>
    public static readonly Vector2 ReferenceSize = new(1280, 720);

    /// <summary>How many pixels of the window one unit takes.</summary>
    public float ScaleFactor => Object.Scale.X;

    internal override void Fit(Axis axis)
    {
        // A minimised window has no size to scale to.
        if (Object.Parent is not { Size: { X: > 0, Y: > 0 } window })
            return;
        var scale = MathF.Min(window.X / ReferenceSize.X, window.Y / ReferenceSize.Y);
        Object.Scale = new Vector2(scale);
        Object.GiveSizeInMiddle(window / scale);
    }
}
