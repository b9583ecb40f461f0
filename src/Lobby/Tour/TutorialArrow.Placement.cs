using System.Numerics;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <content>Where the bubble stands, so that all of it is in sight and its pointer meets the target.</content>
public sealed partial class TutorialArrow
{
    private const float PointerToButtonDistance = 5;
    private const float MinBorderDistance = 20;

    /// <summary>How close the pointer comes to a corner of the bubble, as a part of its edge.</summary>
    private const float PointerEdgeMax = 0.07f;

    /// <summary>Places the bubble beside the element if there is room, and otherwise below or above it.</summary>
    /// <param name="target">The element that the bubble explains.</param>
    /// <param name="canvas">The visible area.</param>
    /// <param name="bounds">The size of the bubble with its pointer.</param>
    /// <param name="dialog">The size of the bubble alone.</param>
    public static DialogPosition CalculateDialogPositioning(Area target, Area canvas, Vector2 bounds, Vector2 dialog)
    {
        var (x, y) = CalculateDialogAlignment(target, canvas, bounds);
        var place = target.Centre + (new Vector2(x, y) * (new Vector2(PointerToButtonDistance) + ((target.Size + bounds) / 2)));
        if (x == 0 || y == 0)
            return new(place, x, y);
        // In a corner, the bubble slides along the border: below the element, or beside it at the bottom of the window.
        var room = (dialog / 2) + new Vector2(MinBorderDistance);
        var inside = Vector2.Clamp(target.Centre, canvas.Min + room, canvas.Max - room);
        return y < 0 ? new(place with { X = inside.X }, 0, y) : new(place with { Y = inside.Y }, x, 0);
    }

    /// <summary>Where on the bubble's edge the pointer sits, and where it points.</summary>
    public static PointerPositioning CalculatePointerPositioning(Area target, Area dialog, DialogPosition place)
    {
        var at = Vector2.Clamp((target.Centre - dialog.Min) / dialog.Size, Vector2.Zero, Vector2.One);
        return place switch
        {
            { X: < 0 } => new(at with { Y = KeepFromCorners(at.Y) }, 0),
            { X: > 0 } => new(at with { Y = KeepFromCorners(at.Y) }, 180),
            { Y: < 0 } => new(at with { X = KeepFromCorners(at.X) }, 90),
            _ => new(at with { X = KeepFromCorners(at.X) }, -90),
        };
    }

    private static (int X, int Y) CalculateDialogAlignment(Area target, Area canvas, Vector2 bounds)
    {
        var (low, high) = (target.Centre - (bounds / 2), target.Centre + (bounds / 2));
        var y = high.Y >= canvas.Max.Y ? -1 : low.Y <= canvas.Min.Y ? 1 : 0;
        if (y == 0)
            return (target.Max.X + bounds.X >= canvas.Max.X ? -1 : 1, 0);
        return (high.X >= canvas.Max.X ? -1 : low.X <= canvas.Min.X ? 1 : 0, y);
    }

    private static float KeepFromCorners(float at) =>
        at >= 1 - PointerEdgeMax ? at - PointerEdgeMax : at <= PointerEdgeMax ? at + PointerEdgeMax : at;

    /// <param name="Position">The middle of the bubble.</param>
    /// <param name="X">-1 if the bubble stands to the left of the target, 1 to the right.</param>
    /// <param name="Y">-1 below the target, 1 above it.</param>
    public readonly record struct DialogPosition(Vector2 Position, int X, int Y);

    /// <param name="Anchor">The place on the bubble's edge, from 0 to 1 across its width and its height.</param>
    /// <param name="Rotation">In degrees; 0 points to the right.</param>
    public readonly record struct PointerPositioning(Vector2 Anchor, float Rotation);
}
