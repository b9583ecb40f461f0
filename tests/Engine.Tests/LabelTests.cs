/*
 * Checks how labels measure, wrap, shrink, cut and paint their text, and how Legibility finds
 * texts that are faint, small or cut. Most tests put a label under an 800 by 600 root and compare
 * its measures with those of a single line, so they don't depend on exact font metrics. Some lay
 * out or run a frame first, where the size comes from a Column or a Canvas. Paint draws the scene
 * into a bitmap for the tests that need the drawing itself.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class LabelTests : LoopTest
{
    public LabelTests() => Loop.Scene.Root.Size = new(800, 600);

    [Fact]
    public void The_size_is_right_in_the_next_line()
    {
        var label = Place(new Label { Text = "Hearts" });
        var one = label.TextSize;
        // No frame runs between the change and the reading, so the size must be measured anew on
        // demand.
        label.Text = "Hearts and Spades";
        Assert.True(label.TextSize.X > one.X * 2);
        label.FontSize *= 2;
        Assert.Equal(one.Y * 2, label.TextSize.Y, tolerance: 1);
        label.Text = "";
        Assert.Equal(Vector2.Zero, label.TextSize);
    }

    /// <summary>
    /// The text is 14 units high in a page of 1280 by 720. At 960 by 540 the scale is 0.75, which
    /// would give 10.5 pixels, so the font grows to 16 units to reach 12. At 2560 by 1440 it stays
    /// at 14 units, which are 28 pixels.
    /// </summary>
    [Theory]
    [InlineData(1000, 640, 12)]
    [InlineData(960, 540, 12)]
    [InlineData(2560, 1440, 28)]
    public void Small_texts_shrink_with_the_window_only_as_far_as_people_can_read_them(float width, float height, float pixels)
    {
        Loop.Scene.Root.Size = new(1280, 720);
        var page = new SceneObject("page", Loop.Scene.Root);
        page.Add(new Canvas());
        var label = new SceneObject("text", page).Add(new Label { Text = "Hearts", Style = TextStyle.Note });
        var fitted = new SceneObject("text", page) { Size = new(200, 40) }.Add(new Label { Text = "Hearts", AutoSize = (10, 14) });
        Loop.RunFrame();
        var before = label.TextSize.X;
        Loop.Scene.Root.Size = new(width, height);
        Loop.RunFrame();
        Assert.Equal(pixels, label.FontSize * label.Object.WorldScale.X, tolerance: 0.01);
        // The upper bound of an automatic size is raised in the same way as a fixed size.
        Assert.Equal(label.FontSize, fitted.FontSize);
        Assert.Equal(label.FontSize / 14, label.TextSize.X / before, tolerance: 0.01);
    }

    [Fact]
    public void Faint_texts_are_found_by_what_lies_behind_them()
    {
        var paper = new SceneObject("paper", Loop.Scene.Root).Fill();
        paper.Add(new Box { Fill = Theme.Paper });
        foreach (var (i, color) in new[] { Theme.Ink, Theme.TextQuiet, Theme.Accent }.Index())
            new SceneObject("text", paper) { Size = new(200, 40), Offset = new(0, i * 50) }.Add(new Label { Text = $"{color}", Color = color });
        // Each label has its colour as its text, so the result tells which colours are too faint
        // on this background. The darker or lighter fill set next turns the answer round.
        Assert.Equal([$"{Theme.TextQuiet}", $"{Theme.Accent}"], Legibility.FindFaint(Loop.Scene).Select(text => text.Text));
        paper.Get<Box>()!.Fill = Theme.Surface;
        Assert.Equal([$"{Theme.Ink}"], Legibility.FindFaint(Loop.Scene).Select(text => text.Text));
        // The veil lies above all the texts, and covered texts are not reported.
        new SceneObject("veil", Loop.Scene.Root).Fill().Add(new Box { Fill = Theme.Veil });
        Assert.Empty(Legibility.FindFaint(Loop.Scene));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(2560, 1440)]
    public void Small_texts_are_found_whatever_has_made_them_small(int width, int height)
    {
        Loop.Scene.Root.Size = new(width, height);
        var page = new SceneObject("page", Loop.Scene.Root);
        page.Add<Canvas>();
        foreach (var (text, size, scale) in new[] { ("small", 13, 1), ("shrunk", 16, 0.5f), ("readable", 14, 1f) })
            new SceneObject("text", page) { Scale = new(scale) }.Add(new Label { Text = text, FontSize = size });
        Loop.Step();
        // The scale counts: 16 at half scale is 8, while 14 at full scale is large enough. The
        // larger window gives the same numbers, so the sizes are those on the page and not pixels
        // of the window.
        Assert.Equal([("small", 13), ("shrunk", 8)], Legibility.FindSmall(Loop.Scene));
    }

    [Fact]
    public void Texts_that_are_cut_are_found_with_the_width_that_is_missing()
    {
        foreach (var (text, width, lines) in new[] { ("whole", 200, 1), ("cut here", 40, 1), ("on two lines", 60, 2), ("too long for two lines", 60, 2) })
        {
            var label = new SceneObject("text", Loop.Scene.Root) { Size = new(width, 60) }.Add(new Label { Text = text, MaxLines = lines });
            // Shrinks the box to the text where there is room to spare, so an exact fit must not
            // be reported as cut.
            label.Object.Width = MathF.Min(width, label.TextSize.X);
        }
        Assert.Equal(["cut here", "too long for two lines"], Legibility.FindCut(Loop.Scene).Select(text => text.Text));
        Assert.All(Legibility.FindCut(Loop.Scene), text => Assert.True(text.Missing > 0));
    }

    [Fact]
    public void A_text_that_gets_the_width_it_wants_stays_on_one_line_and_wraps_below_that()
    {
        var label = Place(new Label { Text = "Dodge the queen or shoot the moon" });
        var (width, line) = (label.MeasureWidth().Preferred, label.TextSize.Y);
        Assert.Equal(line, label.MeasureHeight(width).Preferred);
        Assert.Equal(line * 2, label.MeasureHeight(width - 10).Preferred, tolerance: 1);
        label.MaxLines = 2;
        // A fifth of the width would need more than two lines, so here MaxLines sets the height.
        Assert.Equal(line * 2, label.MeasureHeight(width / 5).Preferred, tolerance: 1);
        label.Wraps = false;
        Assert.Equal(line, label.MeasureHeight(width / 5).Preferred);
    }

    /// <summary>
    /// The first text has enough words to take another one down with the last. The second has only
    /// two, so its last word has to stand alone. The third has a line break of its own.
    /// </summary>
    [Theory]
    [InlineData("Bid your tricks, mind the <link=\"last\">bags</link>", false)]
    [InlineData("<link=\"name\">Bartholomew.92</link> <link=\"last\">won</link>", true)]
    [InlineData("You won\nand they all lost a <link=\"last\">game</link>", true)]
    public void The_last_word_of_a_short_text_stands_alone_only_if_it_has_to(string text, bool alone)
    {
        var label = Place(new Label { Text = text });
        var line = label.TextSize.Y;
        // Two units less than the text needs on its own, which forces one more break.
        label.Object.Size = new(label.TextSize.X - 2, line * 3);
        // The last link begins at the left edge of the label only if its word stands alone on the
        // line. The next check makes sure that no link was split into two places.
        Assert.Equal(alone, label.Links.Last().Place.Min.X == label.Object.Area.Min.X);
        Assert.Equal(label.Links.Count(), label.Links.Select(link => link.Id).Distinct().Count());
        Assert.True(label.MeasureHeight(label.Object.Width).Preferred <= line * 2);
    }

    [Fact]
    public void Elements_below_a_text_move_down_when_it_grows()
    {
        var column = new SceneObject("column", Loop.Scene.Root) { Size = new(200, 300) };
        column.Add(new Column());
        var text = new SceneObject("text", column).Add(new Label { Text = "Short" });
        var below = new SceneObject("below", column) { Size = new(10, 10) };
        column.LayoutNow();
        var before = below.Position.Y;
        text.Text = "A text that needs several lines in such a narrow column";
        column.LayoutNow();
        Assert.Equal(text.MeasureHeight(200).Preferred, text.Object.Height);
        // The y axis points up, so moving down makes the position smaller.
        Assert.InRange(before - below.Position.Y, 40, 70);
    }

    [Fact]
    public void The_size_that_fits_lies_between_its_bounds_and_breaks_no_word()
    {
        Loop.Scene.Root.Size = new(2560, 1440);
        var label = Place(new Label { Text = "Congratulations", AutoSize = (10, 40) });
        label.Object.Size = new(1000, 200);
        Assert.Equal(40, label.FontSize);
        label.Object.Size = new(120, 200);
        Assert.InRange(label.FontSize, 12, 18);
        label.Object.Size = new(20, 200);
        // Even the smallest size is too wide for 20 units. The lower bound holds, and the text
        // sticks out.
        Assert.Equal(10, label.FontSize);
    }

    [Fact]
    public void A_link_is_found_under_a_point_in_every_line_it_covers()
    {
        var label = Place(new Label { Text = "By joining you accept <link=\"terms\">the terms of use</link>.", Align = new(0, 1) });
        label.Object.Size = new(200, 100);
        // The link begins in the first line and goes on in the second. The points without a link
        // are the words before it, the place after its end, and the empty space below the text.
        Assert.Equal("terms", label.LinkAt(At(195 - 20, 10)));
        Assert.Equal("terms", label.LinkAt(At(20, 32)));
        Assert.Null(label.LinkAt(At(20, 10)));
        Assert.Null(label.LinkAt(At(190, 32)));
        Assert.Null(label.LinkAt(At(20, 90)));

        // Turns distances from the top left corner of the 200 by 100 label into its own
        // coordinates, which start in the middle and point up.
        Vector2 At(float right, float down) => label.Object.ToWorld(new Vector2(right - 100, 50 - down));
    }

    [Fact]
    public void A_text_of_a_million_letters_is_cut()
    {
        var label = new Label { Text = string.Concat(Enumerable.Repeat("one two ", 125_000)) };
        Assert.EndsWith("one two …", label.Text);
        // The text has 8 times 125,000 letters. The one beyond the limit is the ellipsis that
        // marks the cut.
        Assert.Equal(Label.LongestText + 1, label.Text.Length);
    }

    [Fact]
    public void Long_texts_and_texts_in_any_script_are_laid_out()
    {
        var text = string.Concat(Enumerable.Repeat("Ελένη Дмитрий שרה محمد さくら 王芳 😀 <b>♥</b>\n", 400));
        var label = Place(new Label { Text = text });
        label.Object.Size = new(300, 600);
        // Each of the 400 rows takes one or two lines, with a line height between 20 and 30.
        // Painting afterwards only has to get through without an exception.
        Assert.InRange(label.MeasureHeight(300).Preferred, 400 * 20, 800 * 30);
        Paint();
    }

    [Fact]
    public void The_tint_and_the_opacity_reach_the_letters()
    {
        var label = Place(new Label { Text = "♦", FontSize = 100, Color = "#FF0000", Align = new(0.5f) });
        label.Object.Size = new(100, 100);
        label.Object.Opacity = 0.5f;
        // Half of 255 over black is 128, so tint and opacity both count. The point is the middle
        // of the bitmap, where the label lies and the large diamond is solid.
        Assert.Equal(new SKColor(128, 0, 0), Paint().GetPixel(400, 300));
    }

    private SKBitmap Paint()
    {
        var bitmap = new SKBitmap(800, 600);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(SKColors.Black);
        SceneDrawing.Draw(Loop.Scene, canvas);
        return bitmap;
    }

    private Label Place(Label label) => new SceneObject("label", Loop.Scene.Root).Add(label);
}
