using System.Numerics;

namespace Tavorin.Nimbrel.Util;

/// <summary>Compares the places of objects with different parents, so that one can fly to where the other is.</summary>
public static class UiRectExtensions
{
    /// <summary>The upright rectangle from the lower left to the upper right corner, in the world.</summary>
    public static Area GetWorldRect(this SceneObject rect)
    {
        var corners = rect.WorldCorners();
        return new Area(corners[0], corners[2] - corners[0]);
    }

    /// <summary>The upright rectangle of an object, in the space of another one.</summary>
    public static Area GetRectIn(this SceneObject rect, SceneObject other)
    {
        var world = rect.GetWorldRect();
        var corner = other.FromWorld(world.Min);
        return new Area(corner, other.FromWorld(world.Max) - corner);
    }

    /// <summary>The scale at which the target fits into the start, as large as possible.</summary>
    public static Vector2 GetScaleDelta(this SceneObject target, SceneObject start)
    {
        var factor = SizeInWorld(start) / SizeInWorld(target);
        return target.Scale * MathF.Min(factor.X, factor.Y);
    }

    /// <summary>The scale at which the target looks as high as the start.</summary>
    public static Vector2 GetScaleDeltaY(this SceneObject target, SceneObject start) =>
        target.Scale * (SizeInWorld(start).Y / SizeInWorld(target).Y);

    private static Vector2 SizeInWorld(SceneObject rect) => rect.WorldScale * rect.Size;
}
