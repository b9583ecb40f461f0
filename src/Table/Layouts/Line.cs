using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>The side of the table that a row of cards faces.</summary>
public enum Direction
{
    Up,
    Right,
    Down,
    Left,
}

/// <summary>The line on which the middles of a row of cards lie.</summary>
internal readonly record struct Line(Vector2 From, Vector2 To)
{
    /// <summary>The rotation of the cards. It is the same whether a column runs up or down.</summary>
    public float Angle => From == To ? 0 : float.RadiansToDegrees(MathF.Acos(Along.X));

    public Vector2 Centre => (From + To) / 2;

    private Vector2 Along => From == To ? Vector2.Zero : Vector2.Normalize(To - From);

    /// <summary>The line across the middle of a region, from the left to the right as seen by the player behind the row.</summary>
    public static Line Across(Area region, Direction direction)
    {
        var (min, max, centre) = (region.Min, region.Max, region.Centre);
        return direction switch
        {
            Direction.Right => new(new(centre.X, max.Y), new(centre.X, min.Y)),
            Direction.Down => new(new(max.X, centre.Y), new(min.X, centre.Y)),
            Direction.Left => new(new(centre.X, min.Y), new(centre.X, max.Y)),
            _ => new(new(min.X, centre.Y), new(max.X, centre.Y)),
        };
    }

    /// <summary>The line without a piece at each end. If the line is too short for that, it comes out reversed.</summary>
    public Line Shorten(float by) => new(From + (Along * by), To - (Along * by));

    /// <summary>A piece of this length. At 0 it lies at the beginning, at 1 at the end. The margin stays free at both ends.</summary>
    public Line Piece(float length, float place = 0.5f, float margin = 0)
    {
        var start = Vector2.Lerp(From + (Along * margin), To - (Along * (margin + length)), place);
        return new(start, start + (Along * length));
    }

    /// <summary>The place at a part of the line, and the additional rotation of a card there.</summary>
    /// <param name="part">The part of the line, from 0 to 1.</param>
    /// <param name="radius">The radius of the circle on which the cards are fanned out; 0 for a straight row.</param>
    public (Vector2 Place, float Turn) At(float part, float radius = 0)
    {
        var place = Vector2.Lerp(From, To, part);
        if (radius <= 0)
            return (place, 0);
        var facing = new Vector2(-Along.Y, Along.X);
        var (sin, cos) = MathF.SinCos(Vector2.Dot(place - Centre, Along) / radius);
        return (Centre + (Along * sin * radius) + (facing * (cos - 1) * radius), -float.RadiansToDegrees(MathF.Asin(sin)));
    }
}
