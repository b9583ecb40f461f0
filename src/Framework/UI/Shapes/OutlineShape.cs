/*
 * Builds the mesh of an outline from the arcs of an edge. Fill samples the arcs into corners, each
 * with a direction towards its arc's centre. AddStrip then joins two neighbouring corners with a
 * quad between two depths, three times per pair: a solid middle and a faded rim on either side.
 */
using System.Numerics;

namespace Tavorin.Nimbrel.UI.Shapes;

/// <summary>A line along the inside of a shape's edge, soft on both sides.</summary>
public abstract class OutlineShape(Edge edge, float fallOff = 0.05f) : Shape(edge, fallOff)
{
    public float Thickness { get; set => Reshape(ref field, value); } = 1;

    protected override void Fill(Mesh mesh)
    {
        var arcs = Edge.Arcs(Object.Area);
        // With 0 segments, an arc would divide 0 by 0 and yield a NaN corner.
        if (arcs.Any(arc => arc.Segments < 1))
            return;
        var corners = arcs.SelectMany(arc => arc.Directions().Select(direction => new Corner(arc.At(direction), -direction))).ToList();
        // The single arc of a RoundEdge runs full circle, so its last corner already repeats the
        // first. Several arcs need the first corner again to close the line.
        if (arcs.Count > 1)
            corners.Add(corners[0]);
        for (var i = 1; i < corners.Count; i++)
        {
            // With a thickness of 1 and a fall-off of 0.05, the line is solid from depth 0.05 to
            // 0.95 and fades out towards 0 and 1.
            AddStrip(mesh, corners[i - 1], corners[i], (FallOff, 1), (Thickness - FallOff, 1));
            AddStrip(mesh, corners[i - 1], corners[i], (0, 0), (FallOff, 1));
            AddStrip(mesh, corners[i - 1], corners[i], (Thickness - FallOff, 1), (Thickness, 0));
        }
    }

    private void AddStrip(Mesh mesh, Corner from, Corner to, (float Depth, float Opacity) outer, (float Depth, float Opacity) inner)
    {
        var first = mesh.Vertices.Count;
        mesh.Add(At(from.Inside(outer.Depth), outer.Opacity));
        mesh.Add(At(to.Inside(outer.Depth), outer.Opacity));
        mesh.Add(At(to.Inside(inner.Depth), inner.Opacity));
        mesh.Add(At(from.Inside(inner.Depth), inner.Opacity));
        AddQuad(mesh, first, first + 1, first + 2, first + 3);
    }

    private readonly record struct Corner(Vector2 Place, Vector2 Inward)
    {
        public Vector2 Inside(float depth) => Place + (Inward * depth);
    }
}

public sealed class RoundOutline() : OutlineShape(new RoundEdge());

public sealed class PillOutline() : OutlineShape(new PillEdge());

public sealed class RoundedOutline() : OutlineShape(new BoxEdge(), fallOff: 0.1f);
