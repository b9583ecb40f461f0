using System.Numerics;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <content>Where the bubble stands, so that all of it is in sight and its pointer meets the target.</content>
public sealed partial class TutorialArrow
{
    private const float PointerToButtonDistance = 5;
    private const float MinBorderDistance = 20;

    /// <summary>How close the pointer comes to a corner of the bubble, as a part of its edge.</summary>
    private const float PointerEdgeMax = 0.07f;

    /// <summary>The same for a pointer that sits on the corner.</summary>
    private const float CornerPointerPadding = 0.02f;

    /// <summary>Beside the target if there is room, else below or above it.</summary>
    /// <param name="target">What the bubble speaks of.</param>
    /// <param name="canvas">What is in sight.</param>
    /// <param name="bounds">The size of the bubble with its pointer.</param>
    /// <param name="dialog">The size of the bubble alone.</param>
    public static DialogPosition CalculateDialogPositioning(Area target, Area canvas, Vector2 bounds, Vector2 dialog)
    {
        var (x, y) = CalculateDialogAlignment(target, canvas, bounds);
        var place = target.Centre + (new Vector2(x, y) * (new Vector2(PointerToButtonDistance) + ((target.Size + bounds) / 2)));
        if (x == 0 || y == 0)
            return new(place, x, y);

        // In a corner it slides along the border, unless the target is too close to that to be pointed at.
        var along = y < 0 ? 0 : 1;
        var (min, max) = (canvas.Min + new Vector2(MinBorderDistance), canvas.Max - new Vector2(MinBorderDistance));
        var (reach, at) = (PointerEdgeMax * dialog[along], target.Centre[along]);
        if (at < min[along] + reach || at > max[along] - reach)
            return new(place, x, y);
        place[along] = Math.Clamp(at, min[along] + (dialog[along] / 2), max[along] - (dialog[along] / 2));
        return y < 0 ? new(place, 0, y) : new(place, x, 0);
    }

    /// <summary>Where on the bubble's edge the pointer sits, and where it points.</summary>
    public static PointerPositioning CalculatePointerPositioning(Area target, Area dialog, DialogPosition place)
    {
        var anchor = Vector2.Clamp((target.Centre - dialog.Min) / dialog.Size, Vector2.Zero, Vector2.One);
        var (onSide, onTop) = (anchor.X is 0 or 1, anchor.Y is 0 or 1);
        if (onSide && onTop)
            anchor += (new Vector2(0.5f) - anchor) * 2 * CornerPointerPadding;
        else if (onSide)
            anchor.Y = KeepFromCorners(anchor.Y);
        else if (onTop)
            anchor.X = KeepFromCorners(anchor.X);
        // Whole numbers know no -0, which would turn it the other way round.
        var degrees = MathF.Atan2(-place.Y, -place.X) * 180 / MathF.PI;
        return new(anchor, MathF.Round(degrees / 45) * 45);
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

    /// <param name="Anchor">From 0 to 1 on each side of the bubble.</param>
    /// <param name="Rotation">In degrees; 0 points to the right.</param>
    public readonly record struct PointerPositioning(Vector2 Anchor, float Rotation);
}
