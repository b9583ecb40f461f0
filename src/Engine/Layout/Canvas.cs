using System.Numerics;
using Tavorin.Nimbrel.Engine.Text;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// Covers the window and scales with it, so that what is drawn for <see cref="ReferenceSize"/> keeps its proportions.
/// Each screen is one, directly below the scene's root; <see cref="SceneObject.Order"/> says which lies on top.
/// </summary>
public sealed class Canvas : Fitter
{
    /// <summary>At least so many units are seen in each direction, whatever the window's size.</summary>
    public static readonly Vector2 ReferenceSize = new(1280, 720);

    /// <summary>In a small window, texts shrink only to so many pixels.</summary>
    private const float SmallestText = 12;

    /// <summary>The most units of <see cref="LeastTextSize"/>. In windows that are smaller still, there is no room for larger texts.</summary>
    private const float MostUnits = 16;

    /// <summary>The least size of a text in this window, in units, so that people can read it.</summary>
    internal static float LeastTextSize =>
        ScaleFor(GameLoop.Current.Scene.Root.Size) is > 0 and var scale ? MathF.Min(SmallestText / scale, MostUnits) : 0;

    /// <summary>How many pixels of the window one unit takes.</summary>
    public float ScaleFactor => Object.Scale.X;

    internal override void Fit(Axis axis)
    {
        // A minimised window has no size to scale to.
        if (Object.Parent is not { Size: { X: > 0, Y: > 0 } window })
            return;
        var scale = ScaleFor(window);
        if (scale != Object.Scale.X)
        {
            Object.Scale = new Vector2(scale);
            foreach (var label in Object.FindAll<Label>())
                label.WindowChanged();
        }
        Object.GiveSizeInMiddle(window / scale);
    }

    private static float ScaleFor(Vector2 window) => MathF.Min(window.X / ReferenceSize.X, window.Y / ReferenceSize.Y);
}
