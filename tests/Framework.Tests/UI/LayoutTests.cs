/*
 * Compares the sizes and places that layouts compute with figures worked out by hand. A test
 * builds a small tree under a root of 1280 by 720, has it laid out by LayoutNow or by a step of
 * the loop, and then reads sizes, positions or corners. Filled creates the children of the grid
 * and the ring, and Place expresses a child's position relative to the top left corner of its
 * group.
 */
using System.Numerics;
using Tavorin.Nimbrel.UI.Layouts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class LayoutTests : LoopTest
{
    public LayoutTests() => Loop.Scene.Root.Size = new(1280, 720);

    /// <summary>
    /// Cells of 100 with a gap of 10 repeat each 110, and half of that is the shift of 55. Four
    /// cells in two rows make two columns; the shifted row ends at 165 + 100 = 265, the width of
    /// the grid.
    /// </summary>
    [Theory]
    [InlineData(OffsetMode.UnevenRows, 2, false, 4, "55,0 165,0 0,110 110,110", 265)]
    [InlineData(OffsetMode.EvenRows, 2, false, 4, "0,0 110,0 55,110 165,110", 265)]
    [InlineData(OffsetMode.UnevenRows, 2, false, 5, "55,0 165,0 275,0 0,110 110,110", 320)]
    [InlineData(OffsetMode.UnevenRows, 3, false, 3, "55,0 0,110 55,220", 100)]
    [InlineData(OffsetMode.UnevenRows, 1, false, 3, "0,0 110,0 220,0", 320)]
    [InlineData(OffsetMode.UnevenRows, 2, true, 3, "0,0 110,0 0,110", 210)]
    [InlineData(OffsetMode.EvenRows, 2, true, 3, "55,0 165,0 55,110", 210)]
    public void Every_other_row_is_shifted_by_half_a_cell(
        OffsetMode mode, int rows, bool skip, int count, string places, float width)
    {
        var grid = Filled(new OffsetGridLayout { OffsetMode = mode, RowCount = rows, SkipSideOffset = skip, Spacing = new(10) }, count);
        // Without FitContent the grid would not take its width from its cells, and the last check
        // has nothing to measure.
        grid.Object.Add(new FitContent());
        grid.LayoutNow();
        Assert.Equal(places, string.Join(' ', grid.Object.Children.Select(child => Place(grid, child))));
        Assert.Equal(width, grid.Object.Width);
    }

    [Fact]
    public void A_ring_spreads_its_children_over_the_full_circle()
    {
        var ring = Filled(new RadialLayoutGroup { Fill = RadialFill.Clockwise }, 5);
        ring.Object.Size = new(400, 200);
        // An inactive child takes no place, so four remain and stand 90 degrees apart.
        ring.Object.Children[1].Active = false;
        ring.LayoutNow();
        // Position refers to the pivot; adding the way from the pivot to the middle gives centres
        // that can be compared with the ring.
        var places = ring.Object.Children.Where(child => child.Active)
            .Select(child => child.Position + ((new Vector2(0.5f) - child.Pivot) * child.Size));
        // The ring follows the size of 400 by 200, so it is 200 wide and 100 high on each side of
        // the middle.
        Vector2[] wanted = [new(200, 0), new(0, 100), new(-200, 0), new(0, -100)];
        foreach (var (place, other) in places.Zip(wanted))
            Assert.Equal(0, Vector2.Distance(place, other), 0.01f);
    }

    [Fact]
    public void The_safe_area_leaves_covered_edges_free_except_ignored_sides()
    {
        var screen = new SceneObject("screen", Loop.Scene.Root);
        screen.Add(new Canvas());
        var safe = new SceneObject("safe", screen);
        safe.Add(new SafeArea { Padding = 10, IgnoreTop = true });
        Loop.Device = new DeviceProfile { Covered = new Insets(60, 40, 0, 20) };
        Loop.Scene.Root.Size = new(2560, 1440);
        Loop.Step(0.1);
        // The root is twice as large as the canvas measures, so covered pixels count half: 60 on
        // the left become 30 and 20 at the bottom become 10. The 40 at the top are ignored, but
        // the padding of 10 remains on all four sides.
        Assert.Equal(new Vector2(1280 - 30 - 20, 720 - 10 - 20), safe.Size);
        // World units are doubled again: (30 + 10) · 2 = 80 from the left and (10 + 10) · 2 = 40
        // from the bottom.
        Assert.Equal(new Vector2(80, 40), safe.WorldCorners()[0]);
    }

    [Fact]
    public void A_safe_area_in_percent_fits_a_small_picture_of_the_screen()
    {
        var picture = new SceneObject("picture", Loop.Scene.Root) { Size = new(128, 72) };
        var safe = new SceneObject("safe", picture);
        safe.Add(new SafeArea { Padding = 1, UsePercentage = true, IgnoreRight = true });
        Loop.Device = new DeviceProfile { Covered = new Insets(320, 180, 640, 0) };
        Loop.Step(0.1);
        // The left cover is 320 of 1280, a quarter, which takes 32 of 128; the top is 180 of 720
        // and takes 18 of 72. The right side is ignored, and the padding takes 1 from each side.
        Assert.Equal(new Vector2(96 - 2, 54 - 2), safe.Size);
        Loop.Scene.Root.Size = new(640, 720);
        Loop.Step(0.1);
        // On a screen 640 wide the same 320 are half, so 64 remain before the padding.
        Assert.Equal(64 - 2, safe.Width);
    }

    [Fact]
    public void A_panel_grows_with_its_list_until_the_list_scrolls()
    {
        var list = Column(spacing: 0);
        var scroll = Scroll(list);
        var panel = Panel(padding: 10, spacing: 0).HeightUpTo(200).With(Line(), scroll);
        panel.Parent = Loop.Scene.Root;
        // The height is 10 + 50 for the fixed line + 50 for each line in the list + 10. Five lines
        // would need 320 and are held at 200.
        foreach (var (lines, height) in new[] { (1, 120), (2, 170), (5, 200) })
        {
            while (list.Children.Count < lines)
                list.With(Line());
            panel.LayoutNow();
            Assert.Equal(height, panel.Height);
        }
        // 200 − 20 of padding − 50 for the fixed line.
        Assert.Equal(130, scroll.Object.Height);

        static SceneObject Line() => new("line") { Size = new(100, 50) };
    }

    /// <summary>
    /// The smaller of the two ratios decides, so that the part keeps its shape: 200 by 50 in a
    /// frame of 100 gives 0.5 and 2, hence 0.5. A small part is enlarged.
    /// </summary>
    [Theory]
    [InlineData(200, 200, 0.5f)]
    [InlineData(200, 50, 0.5f)]
    [InlineData(50, 50, 2)]
    public void A_fitted_element_is_scaled_as_a_whole(float width, float height, float scale)
    {
        var frame = new SceneObject("frame", Loop.Scene.Root) { Size = new(100) };
        var part = new SceneObject("part", frame) { Size = new(width, height) };
        part.Add(new ScaleFitter());
        Loop.Step();
        Assert.Equal(new Vector2(scale), part.Scale);
    }

    [Fact]
    public void The_frame_of_a_film_is_as_high_as_its_width_asks_for()
    {
        var column = Column().Width(320);
        column.Parent = Loop.Scene.Root;
        var film = new SceneObject("film", column).GrowWidth();
        film.Add(new VideoFrameAspectRatio { AspectRatio = 16 / 9f });
        column.LayoutNow();
        // 320 · 9 / 16 = 180.
        Assert.Equal(180, film.Height, 0.01f);
    }

    private LayoutGroup Filled(LayoutGroup layout, int count)
    {
        var group = new SceneObject("group", Loop.Scene.Root).Add(layout);
        for (var i = 0; i < count; i++)
            _ = new SceneObject($"{i}", group) { Size = new(100) };
        return group;
    }

    /// <summary>
    /// World Y grows upward, so the subtraction is turned round for Y to make distances downward
    /// positive. Rounding keeps float noise out of the compared text.
    /// </summary>
    private static string Place(IScenePart group, SceneObject child)
    {
        var (outer, inner) = (group.Object.WorldCorners()[1], child.WorldCorners()[1]);
        return $"{MathF.Round(inner.X - outer.X)},{MathF.Round(outer.Y - inner.Y)}";
    }
}
