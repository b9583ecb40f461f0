/*
 * Checks the meshes of rounded shapes by their number of vertices and triangles and by the area
 * they cover. Built puts a shape of a given size into the scene and builds its mesh, which Count
 * and Covered then measure.
 */
using Tavorin.Nimbrel.UI.Shapes;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class ShapeTests : LoopTest
{
    [Fact]
    public void Shapes_are_made_of_as_little_as_they_need()
    {
        Assert.Equal((23, 30), Count(new RoundImage()));
        // Without the soft border a disc of 12 vertices needs 12 - 2 = 10 triangles. The border
        // adds 11 vertices and 20 triangles.
        Assert.Equal((12, 10), Count(new RoundImage { FallOff = 0 }));
        Assert.Equal((31, 34), Count(new InvertedRoundImage()));
        Assert.Equal((31, 42), Count(new InvertedRoundImage { Padding = 5 }));
        Assert.Equal((120, 60), Count(new RoundOutline()));
        Assert.Equal((96, 48), Count(new PillOutline()));
        Assert.Equal((192, 96), Count(new RoundedOutline()));
    }

    [Theory]
    [InlineData(200, 100)]
    [InlineData(60, 100)]
    [InlineData(15, 100)]
    [InlineData(15, 12)]
    public void A_rounded_box_covers_its_rectangle_but_for_the_corners(float width, float height)
    {
        // The radius of 10 shrinks to half the shorter side if the box is too small: 6 for 15 by
        // 12.
        var corner = MathF.Min(10, MathF.Min(width, height) / 2);
        // A corner loses its square less a quarter disc, so four lose (4 - π) r², about 86 for a
        // radius of 10.
        var full = (width * height) - ((4 - MathF.PI) * corner * corner);
        Assert.Equal(1, Covered(new RoundedBoxImage { FallOff = 0, Edge = new BoxEdge(10, 24) }, width, height) / full, 0.01);
    }

    /// <summary>
    /// At 100 by 100 the caps meet, and the 8 triangles of the box between them are gone.
    /// </summary>
    [Theory]
    [InlineData(200, 26)]
    [InlineData(100, 18)]
    public void A_pill_is_two_caps_with_a_box_between_them_if_there_is_room(float width, int triangles) =>
        Assert.Equal(triangles, Built(new PillImage(), width, 100).Triangles.Count / 3);

    [Fact]
    public void A_window_lets_through_what_a_round_picture_covers()
    {
        // Both shapes need the same edge, or their areas wouldn't add up to the full rectangle.
        var edge = new RoundEdge(40);
        var area = 200 * 100;
        Assert.Equal(area, Covered(new RoundImage { FallOff = 0, Edge = edge }, 200, 100)
            + Covered(new InvertedRoundImage { FallOff = 0, Edge = edge }, 200, 100), 1f);
    }

    private Mesh Built(MeshGraphic shape, float width, float height)
    {
        new SceneObject("shape", Loop.Scene.Root) { Size = new(width, height) }.Add(shape);
        return shape.BuildMesh();
    }

    private (int Vertices, int Triangles) Count(MeshGraphic shape)
    {
        var mesh = Built(shape, 200, 100);
        return (mesh.Vertices.Count, mesh.Triangles.Count / 3);
    }

    /// <summary>The sum of all triangles' areas. It equals the shape's area if none overlap.</summary>
    private float Covered(MeshGraphic shape, float width, float height)
    {
        var mesh = Built(shape, width, height);
        return mesh.Triangles.Chunk(3).Sum(corners =>
        {
            // Half the cross product of two sides, made positive so that the winding doesn't
            // matter: (0,0), (4,0), (0,3) gives 12 / 2 = 6.
            var (a, b, c) = (mesh.Vertices[corners[0]].Place, mesh.Vertices[corners[1]].Place, mesh.Vertices[corners[2]].Place);
            return MathF.Abs(((b.X - a.X) * (c.Y - a.Y)) - ((c.X - a.X) * (b.Y - a.Y))) / 2;
        });
    }
}
