using System.Numerics;

namespace Tavorin.Nimbrel.UI.Shapes;

/// <summary>A part of an ellipse, made of a number of straight sides. Angles are in radians, counter-clockwise from the right.</summary>
public readonly record struct Arc(Vector2 Centre, Vector2 Radii, float Start, float Length, int Segments)
{
    /// <summary>The directions in which the corners lie, seen from the centre.</summary>
    public IEnumerable<Vector2> Directions()
    {
        for (var i = 0; i <= Segments; i++)
        {
            var (sin, cos) = MathF.SinCos(Start + (Length * i / Segments));
            yield return new Vector2(cos, sin);
        }
    }

    public Vector2 At(Vector2 direction, float part = 1) => Centre + (Radii * part * direction);

    /// <summary>Whether a straight line leads from the end of this arc to the next one, and not back into the shape.</summary>
    public bool LeadsTo(Arc next)
    {
        var (sin, cos) = MathF.SinCos(Start + Length);
        return Vector2.Dot(next.Centre - Centre, new Vector2(-sin, cos)) > 0.001f;
    }
}

/// <summary>The edge of a shape: arcs in counter-clockwise order, with straight lines from each to the next.</summary>
public abstract record Edge
{
    public abstract IReadOnlyList<Arc> Arcs(Area area);
}

/// <summary>
/// The ellipse that fills the rectangle. Its first corner lies at the right if the top is to be flat; otherwise the middle of a side lies there.
/// </summary>
public sealed record RoundEdge(int Segments = 10, bool FlatTop = false) : Edge
{
    public override IReadOnlyList<Arc> Arcs(Area area) =>
        [new(area.Centre, area.Size / 2, FlatTop ? 0 : MathF.PI / Segments, MathF.Tau, Segments)];
}

/// <summary>Half circles at the left and the right.</summary>
public sealed record PillEdge(int CapSegments = 3) : Edge
{
    public override IReadOnlyList<Arc> Arcs(Area area)
    {
        var radius = area.Size.Y / 2;
        return
        [
            new(new(area.Min.X + radius, area.Centre.Y), new(radius), MathF.PI / 2, MathF.PI, CapSegments),
            new(new(area.Max.X - radius, area.Centre.Y), new(radius), MathF.PI * 3 / 2, MathF.PI, CapSegments),
        ];
    }
}

/// <summary>Rounded corners, never larger than half the rectangle.</summary>
public sealed record BoxEdge(float CornerRadius = 10, int CornerSegments = 3) : Edge
{
    public override IReadOnlyList<Arc> Arcs(Area area)
    {
        var radius = MathF.Min(CornerRadius, MathF.Min(area.Size.X, area.Size.Y) / 2);
        var (min, max) = (area.Min + new Vector2(radius), area.Max - new Vector2(radius));
        return [Corner(max.X, max.Y, 0), Corner(min.X, max.Y, 1), Corner(min.X, min.Y, 2), Corner(max.X, min.Y, 3)];

        Arc Corner(float x, float y, int quarter) =>
            new(new(x, y), new(radius), quarter * MathF.PI / 2, MathF.PI / 2, CornerSegments);
    }
}
