/*
 * Checks how a scroll area moves its content by wheel, drag, flick, scroll bar, keyboard focus and
 * code. The constructor builds the list and runs one frame, so that the layout has its sizes
 * before a test reads them. The view is centred in the root and spans y from 50 to 250. Tests move
 * the pointer, let time pass with `Loop.Step` and then read `Seen` or `area.Position`, where a Y
 * of 1 is the top of the list and 0 its end.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>A list of twenty rows, each 50 high, seen through a window of 200.</summary>
public sealed class ScrollTests : LoopTest
{
    private static readonly Vector2 Middle = new(200, 150);

    private readonly ScrollArea area;
    private readonly SceneObject list;
    private readonly List<Vector2> told = [];

    public ScrollTests()
    {
        Loop.Scene.Root.Size = new(400, 300);
        area = new SceneObject("area", Loop.Scene.Root) { Size = new(300, 200) }.Add<ScrollArea>();
        list = new SceneObject("list", area).Add(new Column { Stretch = true }).Object;
        for (var i = 0; i < 20; i++)
            AddRow();
        area.Changed += told.Add;
        Loop.RunFrame();
    }

    /// <summary>
    /// How much of the list lies below the view, in units instead of a share: 800 at the top, 0 at
    /// the end. It counts on a content height of 1000, so it only holds for the twenty rows of the
    /// constructor.
    /// </summary>
    private float Seen => 1000 - 200 - ((1 - area.Position.Y) * 800);

    [Fact]
    public void The_content_is_as_wide_as_the_view_and_as_long_as_it_wants()
    {
        Assert.Equal(new(300, 1000), list.Size);
        Assert.Equal(new(300, 50), list.Children[0].Size);
        Assert.Equal(1, area.Position.Y);
        Assert.Equal(250, list.WorldCorners()[1].Y);
    }

    [Fact]
    public void A_position_set_after_a_change_counts_for_the_new_content()
    {
        area.Position = Vector2.Zero;
        // No frame runs between adding the row and setting the position, so the setter itself has
        // to take in the new height of 1050; with the old one the list's lower edge would miss the
        // view's at 50.
        AddRow();
        area.Position = Vector2.Zero;
        Assert.Equal(50, list.WorldCorners()[0].Y);
        area.Position = Vector2.One;
        Assert.Equal(250, list.WorldCorners()[1].Y);
        // One was set for both axes, but X is told as 0, since the content is just as wide as the
        // view.
        Assert.Equal([Vector2.Zero, new(0, 1)], [told[0], told[^1]]);
    }

    [Fact]
    public void The_wheel_glides_on_notch_by_notch_and_stops_at_the_end()
    {
        Loop.Pointer.Move(Middle);
        Loop.Pointer.Wheel(new(0, -1));
        Loop.Pointer.Wheel(new(0, -1));
        // Nothing has moved yet, since the wheel only sets the goal. Two notches of 90 then lead
        // from 800 to 620, and twenty more would go past the end, where the list stops.
        Assert.Equal(800, Seen);
        Loop.Step(1);
        Assert.Equal(620, Seen, 0.1f);
        for (var i = 0; i < 20; i++)
            Loop.Pointer.Wheel(new(0, -1));
        Loop.Step(1);
        Assert.Equal(0, area.Position.Y);
    }

    [Fact]
    public void A_drag_follows_the_hand_and_a_flick_glides_on()
    {
        Loop.Pointer.Press(Middle);
        // The move that begins the drag doesn't scroll. Only the ten moves of 5 after it count, so
        // 800 becomes 750, and 5 per frame at 60 frames a second is a speed of about 300.
        Loop.Pointer.Move(Middle + new Vector2(0, 10));
        for (var i = 0; i < 10; i++)
        {
            Loop.Pointer.Move(Loop.Pointer.Position + new Vector2(0, 5));
            Loop.Step();
        }
        Assert.Equal(750, Seen, 0.1f);
        Assert.InRange(area.Velocity.Y, 250, 310);

        Loop.Pointer.Release(Loop.Pointer.Position);
        Loop.Step(3);
        Assert.InRange(Seen, 580, 640);
        Assert.Equal(Vector2.Zero, area.Velocity);
    }

    [Fact]
    public void A_press_on_a_row_stops_a_gliding_list()
    {
        list.Children[8].Add<Button>();
        area.Velocity = new(0, 1000);
        // At 1000 a second the list covers at most about 200 in this time, so the press catches it
        // midway, far from both ends.
        Loop.Step(0.2);
        Loop.Pointer.Press(Middle);
        Loop.Step(0.1);
        var stopped = Seen;
        Loop.Step(1);
        Assert.Equal(stopped, Seen);
        Assert.InRange(stopped, 500, 700);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_list_dragged_beyond_its_end_springs_back_or_stops(bool elastic)
    {
        area.Elastic = elastic;
        Loop.Pointer.Press(Middle);
        Loop.Pointer.Move(Middle - new Vector2(0, 10));
        // 100 beyond the top after the move that begins the drag. An elastic list follows only
        // part of the way, a rigid one not at all.
        Loop.Pointer.Move(Middle - new Vector2(0, 110));
        var drawn = Seen - 800;
        if (elastic)
            Assert.InRange(drawn, 20, 60);
        else
            Assert.Equal(0, drawn);
        Loop.Pointer.Release(Loop.Pointer.Position);
        Loop.Step(1);
        Assert.Equal(1, area.Position.Y);

        area.Velocity = new(0, 3000);
        Loop.Step(3);
        Assert.Equal(0, area.Position.Y);
    }

    [Fact]
    public void A_row_is_scrolled_into_view_as_little_as_it_takes()
    {
        // Row 2 lies 100 to 150 below the top and is in view already, so nothing moves.
        area.ScrollTo(list.Children[2]);
        Loop.Step(1);
        Assert.Equal(1, area.Position.Y);
        // Row 9 ends 500 below the top, so the view's lower edge goes there, which leaves 500
        // below. Row 4 begins at 200, so the upper edge goes there, which leaves 800 - 200 = 600.
        area.ScrollTo(list.Children[9], instantly: true);
        Assert.Equal(500, Seen);
        area.ScrollTo(list.Children[4], instantly: true);
        Assert.Equal(600, Seen);

        var button = list.Children[15].Add<Button>();
        // Giving a button the focus scrolls it into view too: row 15 ends at 800, which leaves 200
        // below.
        Loop.Keys.Press(Key.Tab);
        Loop.Step(1);
        Assert.Same(button, Loop.Keys.Focus);
        Assert.Equal(200, Seen);
    }

    [Fact]
    public void A_tap_on_a_row_is_no_drag_and_a_drag_by_a_row_no_tap()
    {
        var pressed = 0;
        list.Children[1].Add<Button>().Clicked += () => pressed++;
        Loop.Pointer.Tap(list.Children[1]);
        Assert.Equal(1, pressed);
        Loop.Pointer.Press(Middle);
        Loop.Pointer.Move(Middle + new Vector2(0, 10));
        Loop.Pointer.Move(Middle + new Vector2(0, 30));
        Loop.Pointer.Release(Middle + new Vector2(0, 30));
        Assert.Equal(1, pressed);
        Assert.NotEqual(1, area.Position.Y);
    }

    [Fact]
    public void A_list_that_fits_leaves_the_wheel_to_the_list_around_it()
    {
        var inner = new SceneObject("inner", list.Children[1]).Fill().Add<ScrollArea>();
        // With a height of 10 in a row of 50 the inner area has nothing to scroll, so the notch
        // moves the outer list by 90, from 800 to 710.
        new SceneObject("short", inner) { Size = new(10) }.MoveToBack();
        Loop.RunFrame();
        Loop.Pointer.Move(list.Children[1].WorldPosition);
        Loop.Pointer.Wheel(new(0, -1));
        Loop.Step(1);
        Assert.Equal(710, Seen, 0.1f);
    }

    [Fact]
    public void The_scroll_bar_shows_while_the_list_can_scroll_and_can_be_dragged()
    {
        Loop.Step(1);
        var bar = area.Object.Children[1];
        Assert.Equal(1, bar.Opacity);
        // The bar's share of the view is the view's share of the content: 200 * 200 / 1000 = 40.
        Assert.Equal(40, bar.Height);
        Assert.Equal(250, bar.WorldCorners()[1].Y);

        var at = bar.WorldPosition;
        Loop.Pointer.Press(at);
        Loop.Pointer.Move(at - new Vector2(0, 10));
        // The bar can travel 200 - 40 = 160. Without the 10 that begin the drag it moves by 80,
        // which is half the way.
        Loop.Pointer.Move(at - new Vector2(0, 90));
        Loop.Pointer.Release(at - new Vector2(0, 90));
        Assert.Equal(0.5f, area.Position.Y, 0.01f);
        Loop.Step(1);
        // Once the bar has come to rest, it must not ask for further drawing, or an idle list
        // would be drawn in each frame.
        Loop.NeedsDrawing = false;
        Loop.Step(1);
        Assert.False(Loop.NeedsDrawing);

        list.DestroyChildren();
        Loop.Step(1);
        Assert.Equal(0, bar.Opacity);
    }

    private void AddRow() => _ = new SceneObject("row", list) { Size = new(100, 50) };
}
