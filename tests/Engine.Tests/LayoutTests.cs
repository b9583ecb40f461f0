/*
 * Checks how rows, columns, grids, canvases and fitted objects share out room below a scene root
 * of 1280 by 720. A test builds a small tree with Part, whose leaves are private components that
 * report known sizes, such as Wish and Words. It then lays the tree out, with LayoutNow or by
 * running frames of the loop, and compares sizes or places. Seen counts places from the parent's
 * lower left corner with y upward, so tests that read from the top subtract from the parent's
 * height. Words counts its measurements in a static counter, of which only differences mean
 * anything.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class LayoutTests : LoopTest
{
    /// <summary>
    /// The safe area test expects the device to have just this size.
    /// </summary>
    public LayoutTests() => Loop.Scene.Root.Size = new(1280, 720);

    /// <summary>Children are written as "least/preferred/flexible", places as "from+length".</summary>
    [Theory]
    [InlineData("fixed, at the start", 300, 0, "50/50/0 60/60/0", "10+50 70+60")]
    [InlineData("fixed, in the middle", 300, 0.5f, "50/50/0 60/60/0", "90+50 150+60")]
    [InlineData("fixed, at the end", 300, 1, "50/50/0 60/60/0", "170+50 230+60")]
    [InlineData("one takes what is left", 300, 0.5f, "50/50/0 0/0/1 60/60/0", "10+50 70+150 230+60")]
    [InlineData("flexible ones share", 300, 0, "0/50/1 0/20/3", "10+100 120+170")]
    [InlineData("all shrink alike", 130, 0, "20/80/0 20/40/0", "10+65 85+35")]
    [InlineData("none below its least", 60, 0, "50/50/0 20/40/1", "10+50 70+20")]
    [InlineData("nothing at all", 60, 0, "", "")]
    public void Children_share_the_room_along_a_line(string name, float length, float alignment, string children, string places)
    {
        // The same numbers must come out along both axes. With length 130, padding and spacing
        // leave 100 for two children that want 120 and need 40, so each gets 60/80 of the way from
        // least to preferred: 20+45=65 and 20+15=35.
        foreach (var axis in new[] { Axis.Horizontal, Axis.Vertical })
        {
            // A column runs from the top while y grows upward, so its alignment is turned round
            // below: 0, the start, becomes 1, the top.
            Line line = axis == Axis.Horizontal ? new Row() : new Column();
            (line.Padding, line.Spacing, line.Alignment) = (10, 10, axis == Axis.Horizontal ? new(alignment, 0) : new(0, 1 - alignment));
            var parent = new SceneObject(name, Loop.Scene.Root) { Size = new(length) }.Add(line).Object;
            foreach (var child in children.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            {
                // The invariant culture keeps the numbers readable on a machine that writes
                // decimals with a comma.
                var wanted = child.Split('/').Select(part => float.Parse(part, CultureInfo.InvariantCulture)).ToArray();
                new SceneObject(child, parent).Add(new Wish(new Extent(wanted[0], wanted[1], wanted[2])));
            }
            Loop.RunFrame();
            // For a column, the distance from the parent's top to the child's upper edge is what
            // matches the distance from the left in a row.
            Assert.Equal(places, string.Join(' ', parent.Children.Select(Seen).Select(area => axis == Axis.Horizontal
                ? $"{area.Min.X:0}+{area.Size.X:0}"
                : $"{parent.Height - area.Max.Y:0}+{area.Size.Y:0}")));
        }
    }

    /// <summary>
    /// The panel holds a row, and the row an icon and a text. A change deep inside must reach the
    /// panel's size in a single LayoutNow on the panel.
    /// </summary>
    [Fact]
    public void Sizes_follow_their_content_through_all_containers_in_the_next_line()
    {
        var panel = Part(new Column { Padding = 20, Spacing = 8 }, new FitContent());
        var row = Part(panel, new Row { Spacing = 4 });
        var icon = new SceneObject("icon", row) { Size = new(24) };
        var name = Part(row, new Words(100));
        Part(panel, new Words(60));
        panel.LayoutNow();
        // Width is icon, spacing, text and twice the padding; height is the icon's 24, the
        // spacing, the second text's 20 and twice the padding.
        Assert.Equal(new(24 + 4 + 100 + 40, 24 + 8 + 20 + 40), panel.Size);

        name.Get<Words>()!.Length = 200;
        panel.LayoutNow();
        Assert.Equal(268, panel.Width);

        // Without the icon its spacing goes too, so the width is 200+40. The badge of 500 is
        // ignored, and the row is now as high as its text: 20+8+20+40=88.
        icon.Destroy();
        new SceneObject("badge", panel).Add(new LayoutItem { Ignore = true }).Object.Size = new(500);
        panel.LayoutNow();
        Assert.Equal(new(240, 88), panel.Size);

        // An inactive text takes no room, which leaves the 60 of the other text and the padding.
        name.Active = false;
        panel.LayoutNow();
        Assert.Equal(100, panel.Width);
    }

    [Fact]
    public void A_text_that_wraps_makes_its_containers_higher()
    {
        // Only the height follows the content here. The width stays as set, because the number of
        // lines depends on it.
        var dialog = Part(new Column { Padding = 10, Stretch = true }, new FitContent { Width = false });
        dialog.Width = 220;
        var row = Part(dialog, new Row());
        var text = Part(row, new Words(1000));
        var below = Part(dialog, new Words(50));
        Loop.RunFrame();
        // Padding leaves 200 of the 220, so a text of 1000 wraps into five lines of 20. The
        // dialog's height adds the second text's 20 and the padding of 20.
        Assert.Equal(new(200, 100), text.Size);
        Assert.Equal(140, dialog.Height);
        Assert.Equal(10, Seen(below).Min.Y);

        dialog.Width = 520;
        Loop.RunFrame();
        // At a width of 500 two lines are enough: 40+20+20.
        Assert.Equal(80, dialog.Height);
    }

    [Fact]
    public void Changes_within_a_frame_are_laid_out_before_it_is_drawn()
    {
        var row = Part(new Row());
        var drawn = new List<float>();
        // Records the widths at the moment of drawing, so a layout that came one frame late would
        // show up in the list.
        Loop.Drawing += () => drawn.Add(row.Children.Sum(child => child.Width));
        var first = Part(row, new Words(10));
        row.Size = new(500, 20);
        Loop.RunFrame();
        row.DestroyChildren();
        Part(row, new Words(30));
        Part(row, new Words(40));
        Loop.RunFrame();
        Assert.Equal([10, 70], drawn);
        Assert.False(first.Exists());
    }

    /// <summary>
    /// Stretching must not overwrite the size that the box was given, or the column could never
    /// become narrower than its widest child once was.
    /// </summary>
    [Fact]
    public void A_stretched_child_takes_its_own_size_again()
    {
        var column = Part(new Column { Stretch = true }, new FitContent());
        var box = new SceneObject("box", column) { Size = new(40, 10) };
        var text = Part(column, new Words(300));
        column.LayoutNow();
        Assert.Equal(300, box.Width);
        text.Destroy();
        column.LayoutNow();
        Assert.Equal(new(40, 10), column.Size);
    }

    /// <summary>
    /// The order of precedence is tested in steps on one object, and each step builds on the state
    /// that the last one left.
    /// </summary>
    [Fact]
    public void A_size_that_was_set_holds_over_the_content_and_a_layout_item_over_both()
    {
        var row = Part(new Row(), new FitContent());
        var text = Part(row, new Words(300));
        // A width of 50 breaks the text of 300 into six lines, hence the height of 120.
        text.Width = 50;
        row.LayoutNow();
        Assert.Equal(new(50, 120), text.Size);
        // Zero counts as a width that was set, not as none.
        text.Width = 0;
        row.LayoutNow();
        Assert.Equal(0, row.Width);
        text.Add(new LayoutItem { PreferredWidth = 100, PreferredHeight = 10 });
        row.LayoutNow();
        Assert.Equal(new(100, 10), text.Size);
        // FitContent lets the content decide again over the width of 0 set above, but only once
        // the layout item no longer names a width.
        text.Add<FitContent>();
        text.Get<LayoutItem>()!.PreferredWidth = null;
        row.LayoutNow();
        Assert.Equal(300, text.Width);
    }

    [Fact]
    public void A_layout_that_is_switched_off_leaves_its_children_where_they_are()
    {
        var row = Part(new Row { Spacing = 10 });
        row.Size = new(100, 20);
        var (a, b) = (Part(row, new Words(10)), Part(row, new Words(10)));
        row.LayoutNow();
        row.Get<Row>()!.Enabled = false;
        // While the row is off, b must neither close the gap left by a nor lose its shift of 5. It
        // stays at 20, which is the width of a plus the spacing.
        a.Destroy();
        b.Position += new Vector2(0, 5);
        row.LayoutNow();
        Assert.Equal(new Vector2(20, 5), Seen(b).Min);
        row.Get<Row>()!.Enabled = true;
        row.LayoutNow();
        Assert.Equal(Vector2.Zero, Seen(b).Min);
    }

    /// <summary>
    /// The widest text makes each cell 50 by 20, so cells follow at steps of 60 and 30. With 0
    /// columns as many are used as fit: three take 170 of the 200, four would need 230. Two
    /// stretched columns get (200-10)/2=95 each, so the second starts at 105.
    /// </summary>
    [Theory]
    [InlineData(0, false, "0,0 60,0 120,0 0,30 60,30")]
    [InlineData(2, false, "0,0 60,0 0,30 60,30 0,60")]
    [InlineData(2, true, "0,0 105,0 0,30 105,30 0,60")]
    public void A_grid_fills_its_rows(int columns, bool stretch, string places)
    {
        var grid = Part(new Grid { Columns = columns, Spacing = 10, Stretch = stretch });
        grid.Size = new(200, 100);
        for (var i = 0; i < 5; i++)
            Part(grid, new Words(i == 2 ? 50 : 30));
        Loop.RunFrame();
        Assert.Equal(places, string.Join(' ', grid.Children.Select(child => $"{Seen(child).Min.X},{100 - Seen(child).Max.Y}")));
    }

    [Fact]
    public void The_cells_of_a_grid_shrink_before_it_pushes_its_neighbour_out()
    {
        // The cells would like 200 together and the neighbour needs its 50, so the grid has to
        // make do with 150.
        var row = Part(new Row());
        row.Size = new(200, 50);
        var grid = Part(row, new Grid { Columns = 2, Stretch = true });
        var neighbour = Part(row, new Wish(new(50, 50)));
        for (var i = 0; i < 2; i++)
            Part(grid, new Wish(new(20, 100)));
        Loop.RunFrame();
        Assert.Equal((150, 150), (grid.Width, Seen(neighbour).Min.X));
    }

    [Theory]
    [InlineData(false, 100, 50)]
    [InlineData(true, 400, 200)]
    public void Proportions_are_kept_inside_or_filling(bool fills, float width, float height)
    {
        var frame = new SceneObject("frame", Loop.Scene.Root) { Size = new(50, 50) };
        var picture = Part(frame, new AspectFit { Ratio = 2, Fills = fills });
        // The picture is laid out once in the square frame first, so the second frame shows that
        // it follows a change of its parent.
        Loop.RunFrame();
        frame.Size = new(100, 200);
        Loop.RunFrame();
        // With a ratio of 2 in a frame of 100 by 200, the width limits the picture to 100 by 50,
        // while filling the height takes 400 by 200. What then sticks out has to be clipped by the
        // frame.
        Assert.Equal(new(width, height), picture.Size);
        Assert.Equal(new(50, 100), Seen(picture).Centre);
        Assert.Equal(fills, frame.Clips);
    }

    /// <summary>
    /// The smaller of width/1280 and height/720 becomes the scale, and the canvas size is the
    /// window's divided by it. At 1280 by 1440 these are 1 and 2, so the scale is 1 and the canvas
    /// gets higher.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1, 1280, 720)]
    [InlineData(2560, 1440, 2, 1280, 720)]
    [InlineData(1280, 1440, 1, 1280, 1440)]
    [InlineData(320, 180, 0.25f, 1280, 720)]
    public void A_canvas_scales_with_the_window(float width, float height, float scale, float seenWidth, float seenHeight)
    {
        var canvas = Part(new Canvas());
        Loop.RunFrame();
        Loop.Scene.Root.Size = new(width, height);
        Loop.RunFrame();
        Assert.Equal(scale, canvas.Get<Canvas>()!.ScaleFactor);
        Assert.Equal(new(seenWidth, seenHeight), canvas.Size);
        // Whatever the scale, the corners must meet those of the window, listed from the lower
        // left by way of the upper left.
        Assert.Equal([new(0, 0), new(0, height), new(width, height), new(width, 0)], canvas.WorldCorners());
    }

    [Fact]
    public void Each_new_size_is_reported_once_and_may_cause_another_change()
    {
        var parent = new SceneObject("parent", Loop.Scene.Root) { Size = new(100) };
        var child = new SceneObject("child", parent).Fill();
        var sizes = new List<float>();
        var below = new SceneObject("below", child);
        // The callback changes a size itself while sizes are being reported. That must neither be
        // lost nor report the child again.
        child.Add(new Watcher(() =>
        {
            sizes.Add(child.Width);
            below.Width = child.Width / 2;
        }));
        Loop.Step(0.1);
        parent.Width = 300;
        // A move without a new size must not be reported.
        parent.Position = new(5, 5);
        Loop.Step(0.1);
        Assert.Equal([100, 300], sizes);
        Assert.Equal(150, below.Width);
    }

    [Fact]
    public void A_screen_is_measured_before_it_is_shown()
    {
        var panel = Part(new Column(), new FitContent());
        panel.Active = false;
        var text = Part(panel, new Words(80));
        // Called on the text, yet the panel around it is measured as well, although it is
        // inactive.
        text.LayoutNow();
        Assert.Equal(80, panel.Width);
        text.Active = false;
        Part(panel, new Words(30));
        panel.Active = true;
        Loop.RunFrame();
        Assert.Equal(30, panel.Width);
    }

    /// <summary>
    /// Counts measurements as well as time, because the count doesn't depend on the machine. 100
    /// rows of three texts make the 400 elements.
    /// </summary>
    [Fact]
    public void A_large_screen_is_laid_out_within_a_frame_and_costs_nothing_at_rest()
    {
        var list = Part(new Column { Spacing = 4, Stretch = true }, new FitContent());
        Words? last = null;
        for (var i = 0; i < 100; i++)
        {
            var row = Part(list, new Row { Spacing = 8, Padding = 4 });
            for (var j = 0; j < 3; j++)
                last = Part(row, new Words(20 + (j * i))).Get<Words>();
        }
        Loop.RunFrame();
        var asked = Words.Asked;
        Loop.Step(1);
        // A second in which nothing changes must not measure a single text.
        Assert.Equal(asked, Words.Asked);

        last!.Length = 500;
        Loop.RunFrame();
        // One changed text must not make the other 299 be measured again.
        Assert.InRange(Words.Asked - asked, 1, 3);

        const int Rounds = 50;
        var best = double.MaxValue;
        asked = Words.Asked;
        for (var round = 0; round < Rounds; round++)
        {
            foreach (var text in list.FindAll<Words>())
                text.Length = 10 + round;
            var start = Stopwatch.GetTimestamp();
            list.LayoutNow();
            // The fastest round counts, as other work on the machine can only make a round slower.
            // The limit of 16 ms is about one frame at 60 frames a second.
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        // Each of the 300 texts tells its width and its height once. Usually, that takes half a millisecond.
        Assert.Equal(Rounds * 300 * 2, Words.Asked - asked);
        Assert.True(best < 16, $"400 elements took {best:0.00} ms.");
    }

    [Fact]
    public void An_element_that_fails_to_measure_itself_is_logged_and_the_others_are_laid_out()
    {
        var row = Part(new Row(), new FitContent());
        Part(row, new Broken());
        Part(row, new Words(30));
        Loop.Step(1);
        Assert.Equal(30, row.Width);
        // The step spans many frames, so a count of two also shows that the failure isn't logged
        // anew in each of them.
        Assert.Equal(2, Logged.Count(message => message.Contains("No font")));
    }

    [Fact]
    public void The_window_can_imitate_another_device_while_the_app_runs()
    {
        var heard = 0;
        Loop.DeviceChanged += () => heard++;
        Assert.Equal(new Area(Vector2.Zero, new(1280, 720)), Loop.Device.SafeArea);
        Loop.Device = new DeviceProfile { Kind = DeviceKind.Phone, Covered = new(40, 0, 0, 20) };
        // 40 are covered at the left and 20 at the bottom. An area is given by its lower left
        // corner and its size, so 1240 by 700 remain.
        Assert.Equal(new Area(new(40, 20), new(1240, 700)), Loop.Device.SafeArea);
        Assert.Equal(1, heard);
    }

    private SceneObject Part(params Component[] components) => Part(Loop.Scene.Root, components);

    /// <summary>
    /// Needs at least one component, as the first gives the object its name.
    /// </summary>
    private static SceneObject Part(SceneObject parent, params Component[] components)
    {
        var part = new SceneObject(components[0].GetType().Name, parent);
        foreach (var component in components)
            part.Add(component);
        return part;
    }

    /// <summary>Where an object lies in its parent, from the parent's lower left corner.</summary>
    private static Area Seen(SceneObject part) => new(part.Position + part.Area.Min - part.Parent!.Area.Min, part.Size);

    /// <summary>
    /// Reports the same extent for both axes, whatever the width, so one set of numbers serves rows
    /// and columns.
    /// </summary>
    private sealed class Wish(Extent extent) : Component, IMeasured
    {
        public Extent MeasureWidth() => extent;

        public Extent MeasureHeight(float width) => extent;
    }

    private sealed class Broken : Component, IMeasured
    {
        public Extent MeasureWidth() => throw new InvalidOperationException("No font");

        public Extent MeasureHeight(float width) => throw new InvalidOperationException("No font");
    }

    /// <summary>A component that stands for a text, and wraps into lines of 20.</summary>
    private sealed class Words(float length) : Component, IMeasured
    {
        /// <summary>
        /// Shared by all instances in this class, so a test notes the value first and compares the
        /// difference.
        /// </summary>
        public static int Asked { get; private set; }

        /// <summary>
        /// The initial length goes straight into the field. The setter would fail at that point,
        /// since it needs the object to which the component is added only later.
        /// </summary>
        public float Length
        {
            get;
            set
            {
                field = value;
                Object.RequestLayout();
            }
        } = length;

        /// <summary>
        /// The least width is 0, so a container may squeeze the text at will, and it wraps instead.
        /// </summary>
        public Extent MeasureWidth()
        {
            Asked++;
            return new Extent(0, Length);
        }

        public Extent MeasureHeight(float width)
        {
            Asked++;
            // An empty text still takes one line, and a width below 1 counts as 1, which avoids a
            // division by zero.
            var lines = MathF.Max(1, MathF.Ceiling(Length / MathF.Max(1, width)));
            return new Extent(lines * 20, lines * 20);
        }
    }

    private sealed class Watcher(Action changed) : Component, ISizeChanged
    {
        public void SizeChanged() => changed();
    }
}
