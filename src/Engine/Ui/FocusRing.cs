using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>The line around the element that has the focus. It is white, since gold marks what is chosen.</summary>
public sealed class FocusRing : Graphic
{
    private const float Gap = 3;

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var radius = Object.Get<Box>() is { } shape ? MathF.Min(shape.Radius, MathF.Min(box.Width, box.Height) / 2) : 8;
        box.Inflate(Gap, Gap);
        painter.Canvas.DrawRoundRect(box, radius + Gap, radius + Gap, painter.Stroke(Theme.Text, 2.5f));
    }
}
