using System.Numerics;

namespace Tavorin.Nimbrel.UI.Shapes;

/// <summary>A graphic made from an edge. Its colour fades where the edge is soft.</summary>
public abstract class Shape(Edge edge, float fallOff) : MeshGraphic
{
    public Edge Edge { get; set => Reshape(ref field, value); } = edge;

    /// <summary>How softly the edge fades: a part of its radius in filled shapes, a length in outlines; 0 for a hard edge.</summary>
    public float FallOff { get; set => Reshape(ref field, value); } = fallOff;

    /// <summary>A vertex in the element's colour, with an opacity and its place in the picture.</summary>
    protected Vertex At(Vector2 place, float opacity = 1)
    {
        var area = Object.Area;
        return new Vertex(place, Color.Fade(Color.A * opacity), (place - area.Min) / area.Size);
    }

    protected static void AddQuad(Mesh mesh, int a, int b, int c, int d)
    {
        mesh.AddTriangle(a, b, c);
        mesh.AddTriangle(c, d, a);
    }
}
