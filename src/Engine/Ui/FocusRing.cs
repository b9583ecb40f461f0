using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>The line around the element that has the focus. It is white, since gold marks what is chosen.</summary>
public sealed class FocusRing : Graphic
{
    private const float Gap = 3;
    private const float Line = 2.5f;

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var radius = Object.Get<Box>() is { } shape ? MathF.Min(shape.Radius, MathF.Min(box.Width, box.Height) / 2) : 8;
        box.Inflate(Gap, Gap);
        if (Object.FindAbove<ScrollArea>()?.Object is { } list)
        {
            // At the edge of a list, the ring would be cut off.
            var (min, max) = (Object.FromWorld(list.ToWorld(list.Area.Min)), Object.FromWorld(list.ToWorld(list.Area.Max)));
            box.Intersect(SKRect.Inflate(new(min.X, -max.Y, max.X, -min.Y), -Line / 2, -Line / 2));
        }
        painter.Canvas.DrawRoundRect(box, radius + Gap, radius + Gap, painter.Stroke(Theme.Text, Line));
    }
}
