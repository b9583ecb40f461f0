using System.Numerics;

namespace Tavorin.Nimbrel.UI.Shapes;

/// <summary>
/// The rectangle without its ellipse: a frame that leaves a round window on the picture below. A picture on the frame itself is mirrored.
/// </summary>
public sealed class InvertedRoundImage() : Shape(new RoundEdge(), fallOff: 0.05f)
{
    private const int FirstOfRing = 9;

    /// <summary>The inner corner that belongs to each quarter of the ellipse.</summary>
    private static readonly int[] CornerOfQuarter = [3, 2, 1, 4];

    /// <summary>How wide the solid frame around the window is.</summary>
    public float Padding { get; set => Reshape(ref field, value); }

    protected override void Fill(Mesh mesh)
    {
        var area = Object.Area;
        var inner = new Area(area.Min + new Vector2(Padding), area.Size - new Vector2(2 * Padding));
        var hole = Edge.Arcs(inner)[0];

        // The middle and all corners are always added, even if they aren't used, so that the ring's vertices keep their numbers.
        mesh.Add(At(area.Centre));
        AddCorners(mesh, inner);
        AddCorners(mesh, area);
        for (var i = 0; i < 4 && Padding > 0; i++)
            AddQuad(mesh, 1 + i, 1 + ((i + 1) % 4), 5 + ((i + 1) % 4), 5 + i);

        foreach (var direction in hole.Directions())
        {
            var texture = new Vector2(1 - direction.X, 1 + direction.Y) / 2;
            mesh.Add(At(hole.At(direction)) with { Texture = texture });
            mesh.Add(At(hole.At(direction, 1 - FallOff), opacity: 0) with { Texture = texture });
        }
        AddSides(mesh, hole);
    }

    private void AddCorners(Mesh mesh, Area area)
    {
        foreach (var corner in (ReadOnlySpan<Vector2>)[area.Min, new(area.Min.X, area.Max.Y), area.Max, new(area.Max.X, area.Min.Y)])
            mesh.Add(At(corner) with { Texture = Vector2.Zero });
    }

    /// <summary>Fills the area from each side of the ellipse to the nearest corner, and from the ellipse to the line between two corners.</summary>
    private void AddSides(Mesh mesh, Arc hole)
    {
        var before = CornerOfQuarter[3];
        for (var i = 0; i < hole.Segments; i++)
        {
            var middle = hole.Start + (hole.Length * (i + 0.5f) / hole.Segments);
            var corner = CornerOfQuarter[Math.Min(3, (int)(middle / (MathF.PI / 2)))];
            var edge = FirstOfRing + (2 * i);
            if (corner != before)
                mesh.AddTriangle(before, edge, corner);
            mesh.AddTriangle(edge, edge + 2, corner);
            if (FallOff > 0)
                AddQuad(mesh, edge, edge + 1, edge + 3, edge + 2);
            before = corner;
        }
    }
}
