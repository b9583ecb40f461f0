/*
 * Shows the basic graphics side by side, so that a change in how they are drawn can be seen. The
 * first page stacks rows of boxes, pictures and meshes; Named gives each sample the same size and
 * a caption. Stripes supplies the picture for the image and textured mesh samples, and Star builds
 * its mesh by hand. The second page is a scrolling list of 100 rows.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Gallery;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Boxes, pictures and meshes, which elements are drawn with.</summary>
internal sealed class PicturePages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        ToolkitPages.Page("toolkit/pictures", () => Column(spacing: 36).Centred().With(Boxes(), Pictures(), Meshes())),
        ToolkitPages.Page("toolkit/long-list", LongList),
    ];

    /// <summary>
    /// Samples are 100 by 84, so a radius of 99 is well beyond half the height, 42. The tinted box
    /// repeats the rightward fill, which makes the effect of Color visible by comparison.
    /// </summary>
    private static SceneObject Boxes() => Row(spacing: 28).With(
        Named("plain", new Box { Fill = Theme.Agree }),
        Named("rounded", new Box { Fill = Theme.Agree, Radius = 14 }),
        Named("pill", new Box { Fill = Theme.Agree, Radius = 99 }),
        Named("border", new Box { Fill = Color.Clear, Radius = 14, BorderWidth = 3, BorderColor = Theme.Accent }),
        Named("downward", new Box { Fill = Fill.Downward("#6C4AB6", "#35205F"), Radius = 14 }),
        Named("rightward", new Box { Fill = Fill.Rightward("#E36A5C", "#F2B84B"), Radius = 14 }),
        Named("outward", new Box { Fill = Fill.Outward("#1E7A5F", "#0C3B33"), Radius = 14, Shadow = Shadow.Soft }),
        Named("tinted", new Box { Fill = Fill.Rightward("#E36A5C", "#F2B84B"), Radius = 14, Color = new(0.5f, 0.7f, 1), Shadow = Shadow.High }));

    private static SceneObject Pictures()
    {
        // The picture is 2:1 and the samples are not, so the fits differ: whole and undistorted it
        // would measure 100 by 50, while covering the sample takes 168 by 84, with 68 of the width
        // cut off.
        var wide = Stripes();
        return Row(spacing: 28).With(
            Named("stretched", new Image { Picture = wide }),
            Named("inside", new Image { Picture = wide, Fit = ImageFit.Inside }),
            Named("cover", new Image { Picture = wide, Fit = ImageFit.Cover }),
            Named("round", new Image { Picture = wide, Fit = ImageFit.Cover, Radius = 99 }),
            Named("tinted", new Image { Picture = wide, Color = Theme.Accent.Fade(0.6f) }));
    }

    private static SceneObject Meshes() => Row(spacing: 28).With(
        Named("mesh", new Star()),
        Named("half seen", new Star(), opacity: 0.5f),
        Named("textured", new Star { Picture = Stripes() }),
        Named("faded", new Star { Picture = Stripes() }, opacity: 0.5f));

    private static SceneObject Named(string name, Graphic graphic, float opacity = 1)
    {
        // Opacity is set on the part alone; the caption is its sibling in the column and stays
        // fully readable.
        var part = new SceneObject(name) { Size = new(100, 84), Opacity = opacity };
        part.Add(graphic);
        return Column(spacing: 10, align: Align.Upper).With(part, Label(TextStyle.Note, name));
    }

    internal static Picture Stripes() => Picture.Draw(240, 120, canvas =>
    {
        using var paint = new SKPaint();
        for (var i = 0; i < 8; i++)
        {
            // Eight stripes of 30 fill the width of 240 exactly, light on even and red on odd
            // numbers.
            paint.Color = i % 2 == 0 ? new SKColor(0xFFFDFBF6) : new SKColor(0xFFD8344A);
            canvas.DrawRect(i * 30, 0, 30, 120, paint);
        }
    });

    /// <summary>A list that is longer than any in the app. It has to scroll smoothly without a graphics card.</summary>
    private static SceneObject LongList() => Scroll(Column(spacing: 8, padding: 40).With(Enumerable.Range(1, 100).Select(number =>
        Bar().GrowWidth().With(
            Label(TextStyle.Strong, $"Table {number}"),
            Label(TextStyle.Small, "Four players, Spades to 250"),
            Space(),
            Label(TextStyle.Note, "2 seats free"),
            Button("Join", ButtonStyle.Primary))))).Filling();

    private sealed class Star : MeshGraphic
    {
        protected override void Fill(Mesh mesh)
        {
            var half = Object.Size / 2;
            // Vertex 0 is the centre, shared by all triangles, so it must be added before the rim.
            // Its texture coordinate is the middle of the picture.
            mesh.Add(new Vertex(Vector2.Zero, Theme.Paper * Color, new(0.5f)));
            for (var i = 0; i < 10; i++)
            {
                // Ten steps of 36 degrees alternate between tips at radius 1 and notches at 0.45,
                // which gives five points. Step 0 is (0, 1), a tip on the vertical axis.
                var (sin, cos) = MathF.SinCos(i * MathF.PI / 5);
                var place = new Vector2(sin, cos) * (i % 2 == 0 ? 1 : 0.45f);
                // The position scales with the object, but the texture coordinate maps -1 to 1
                // onto 0 to 1 at any size: step 0 lies at (0, 42) in a sample 84 high and reads
                // the picture at (0.5, 1).
                mesh.Add(new Vertex(place * half, Theme.Accent * Color, (place / 2) + new Vector2(0.5f)));
                // The second rim index may point to a vertex that the next step adds. The
                // remainder closes the star: step 9 joins 0, 10 and 1.
                mesh.AddTriangle(0, 1 + i, 1 + ((i + 1) % 10));
            }
        }
    }
}
