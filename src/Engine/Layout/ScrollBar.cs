/*
 * Shows the scroll position of a scroll area along one axis and lets the user drag it. Make hangs
 * the bar under the area's object, and the area's Update calls Follow to fade, size and move it. A
 * drag goes the other way: it becomes a content distance for ScrollBy, and the bar itself moves
 * only at the next Follow.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>The slim bar beside a scroll area. It shows how far the content is scrolled, and can be dragged.</summary>
internal sealed class ScrollBar(ScrollArea area, Axis axis) : PointerTarget
{
    /// <summary>The bar is wider than it looks, so that it is easier to grab.</summary>
    public const float Thickness = 14;
    private const float LeastLength = 32;
    private const float FadeSeconds = 0.2f;

    private Vector2 drawnFrom;

    public override bool TakesDrags => true;

    private float View => area.Object.Size[(int)axis];

    public static ScrollBar Make(ScrollArea area, Axis axis)
    {
        var part = new SceneObject("scroll bar", area.Object) { Order = int.MaxValue, Opacity = 0 };
        part.Add<Thumb>();
        return part.Add(new ScrollBar(area, axis));
    }

    /// <summary>Moves the bar to where the content is scrolled, and fades it in or out.</summary>
    public void Follow(ScrollMotion motion, bool shown)
    {
        var step = Clock.DeltaTime / FadeSeconds;
        Object.Opacity = Math.Clamp(Object.Opacity + (shown ? step : -step), 0, 1);
        Object.LetsPressesThrough = !shown;
        if (Object.Opacity == 0)
            return;
        var across = axis == Axis.Horizontal ? Axis.Vertical : Axis.Horizontal;
        Object.Place(across, area.Object.Size[(int)across], Thickness);
        var length = Length(motion.Range);
        // An elastic list can be dragged past its ends, so Part may leave 0 to 1.
        Object.Place(axis, Math.Clamp(motion.Part, 0, 1) * (View - length), length);
    }

    protected internal override void DragBegan(PointerEvent pointer) => drawnFrom = pointer.In(area);

    protected internal override void Dragged(PointerEvent pointer)
    {
        var moved = pointer.In(area) - drawnFrom;
        // ScrollBy adds to the position, so only the movement since the last call may count.
        drawnFrom += moved;
        var range = area.Content is { } content ? content.Size[(int)axis] - View : 0;
        var way = View - Length(range);
        // View 200 and range 600 give length 50 and way 150, so 10 units of drag scroll 40. Y
        // grows upward, but scrolling counts from the top.
        if (way > 0)
            area.ScrollBy(axis, (axis == Axis.Horizontal ? moved.X : -moved.Y) * range / way);
    }

    /// <summary>
    /// Long content still leaves 32 units to grab, unless the view itself is shorter.
    /// </summary>
    private float Length(float range) => MathF.Min(View, MathF.Max(LeastLength, View * View / (View + range)));

    private sealed class Thumb : Graphic
    {
        private const float Gap = 5;

        protected internal override void Draw(Painter painter, SKRect box)
        {
            // Leaves 4 of the 14 units of thickness visible.
            box.Inflate(-Gap, -Gap);
            var radius = MathF.Min(box.Width, box.Height) / 2;
            painter.Canvas.DrawRoundRect(box, radius, radius, painter.Fill(Theme.TextQuiet.Fade(0.7f) * Color));
        }
    }
}
