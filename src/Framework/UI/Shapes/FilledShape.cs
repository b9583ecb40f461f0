namespace Tavorin.Nimbrel.UI.Shapes;

/// <summary>A shape filled with a colour or a picture.</summary>
public abstract class FilledShape(Edge edge) : Shape(edge, fallOff: 0.05f)
{
    protected override void Fill(Mesh mesh)
    {
        var arcs = Edge.Arcs(Object.Area);
        if (arcs.Any(arc => arc.Segments < 1))
            return;
        var fans = arcs.Select(arc => AddFan(mesh, arc)).ToArray();
        for (var i = 0; i < arcs.Count; i++)
        {
            var next = (i + 1) % arcs.Count;
            if (!arcs[i].LeadsTo(arcs[next]))
                continue;
            AddQuad(mesh, fans[i].Centre, fans[i].Last, fans[next].First, fans[next].Centre);
            if (FallOff > 0)
                AddQuad(mesh, fans[i].Last, fans[i].Last + 1, fans[next].First + 1, fans[next].First);
        }
        // Four corners leave a rectangle between them, which has to be filled, too. Two half circles don't.
        if (arcs.Count == 4 && arcs[0].LeadsTo(arcs[1]) && arcs[1].LeadsTo(arcs[2]))
            AddQuad(mesh, fans[0].Centre, fans[1].Centre, fans[2].Centre, fans[3].Centre);
    }

    /// <summary>Adds the sector within an arc. If the edge is soft, each inner corner is followed by its outer one.</summary>
    private (int Centre, int First, int Last) AddFan(Mesh mesh, Arc arc)
    {
        var (centre, last, soft) = (mesh.Vertices.Count, 0, FallOff > 0);
        mesh.Add(At(arc.Centre));
        foreach (var direction in arc.Directions())
        {
            var corner = mesh.Vertices.Count;
            mesh.Add(At(arc.At(direction, 1 - FallOff)));
            if (soft)
                mesh.Add(At(arc.At(direction), opacity: 0));
            if (last > 0)
                mesh.AddTriangle(centre, last, corner);
            if (last > 0 && soft)
                AddQuad(mesh, last, last + 1, corner + 1, corner);
            last = corner;
        }
        return (centre, centre + 1, last);
    }
}

public sealed class RoundImage() : FilledShape(new RoundEdge());

public sealed class PillImage() : FilledShape(new PillEdge());

public sealed class RoundedBoxImage() : FilledShape(new BoxEdge());
