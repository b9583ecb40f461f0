using System.Numerics;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>Scales an object with its content until it just fits into its parent.</summary>
public sealed class ScaleFitter : LayoutPart, ISizeChanged
{
    public void SizeChanged()
    {
        if (!IsActive || Object.Parent is not { } parent)
            return;
        Object.Scale = Vector2.One;
        Object.Scale = Object.GetScaleDelta(parent);
    }

    protected override void Activated()
    {
        base.Activated();
        SizeChanged();
    }
}

/// <summary>Makes an object as high as its width and a fixed ratio give, such as the frame of a video.</summary>
public sealed class VideoFrameAspectRatio : LayoutPart, IMeasured
{
    /// <summary>Width divided by height.</summary>
    public float AspectRatio { get; set => Set(ref field, value); } = 1;

    public Extent MeasureWidth() => default;

    public Extent MeasureHeight(float width) => new(0, width / AspectRatio);
}
