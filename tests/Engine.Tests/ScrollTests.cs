using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>A list of twenty rows, each 50 high, seen through a window of 200.</summary>
public sealed class ScrollTests : IDisposable
{
    private static readonly Vector2 Middle = new(200, 150);

    private readonly GameLoop loop = new(new ManualTime());
    private readonly ScrollArea area;
    private readonly SceneObject list;
    private readonly List<Vector2> told = [];

    public ScrollTests()
    {
        loop.Scene.Root.Size = new(400, 300);
        area = new SceneObject("area", loop.Scene.Root) { Size = new(300, 200) }.Add<ScrollArea>();
        list = new SceneObject("list", area).Add(new Column { Stretch = true }).Object;
        for (var i = 0; i < 20; i++)
            AddRow();
        area.Changed += told.Add;
        loop.RunFrame();
    }

    private float Seen => 1000 - 200 - ((1 - area.Position.Y) * 800);

    public void Dispose() => loop.Dispose();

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
        AddRow();
        area.Position = Vector2.Zero;
        Assert.Equal(50, list.WorldCorners()[0].Y);
        area.Position = Vector2.One;
        Assert.Equal(250, list.WorldCorners()[1].Y);
        Assert.Equal([Vector2.Zero, new(0, 1)], [told[0], told[^1]]);
    }

    [Fact]
    public void The_wheel_glides_on_notch_by_notch_and_stops_at_the_end()
    {
        loop.Pointer.Move(Middle);
        loop.Pointer.Wheel(new(0, -1));
        loop.Pointer.Wheel(new(0, -1));
        Assert.Equal(800, Seen);
        loop.Step(1);
        Assert.Equal(620, Seen, 0.1f);
        for (var i = 0; i < 20; i++)
            loop.Pointer.Wheel(new(0, -1));
        loop.Step(1);
        Assert.Equal(0, area.Position.Y);
    }

    [Fact]
    public void A_drag_follows_the_hand_and_a_flick_glides_on()
    {
        loop.Pointer.Press(Middle);
        loop.Pointer.Move(Middle + new Vector2(0, 10));
        for (var i = 0; i < 10; i++)
        {
            loop.Pointer.Move(loop.Pointer.Position + new Vector2(0, 5));
            loop.Step();
        }
        Assert.Equal(750, Seen, 0.1f);
        Assert.InRange(area.Velocity.Y, 250, 310);

        loop.Pointer.Release(loop.Pointer.Position);
        loop.Step(3);
        Assert.InRange(Seen, 580, 640);
        Assert.Equal(Vector2.Zero, area.Velocity);
    }

    [Fact]
    public void A_press_on_a_row_stops_a_gliding_list()
    {
        list.Children[8].Add<Button>();
        area.Velocity = new(0, 1000);
        loop.Step(0.2);
        loop.Pointer.Press(Middle);
        loop.Step(0.1);
        var stopped = Seen;
        loop.Step(1);
        Assert.Equal(stopped, Seen);
        Assert.InRange(stopped, 500, 700);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Beyond_its_end_it_springs_back_or_stops(bool elastic)
    {
        area.Elastic = elastic;
        loop.Pointer.Press(Middle);
        loop.Pointer.Move(Middle - new Vector2(0, 10));
        loop.Pointer.Move(Middle - new Vector2(0, 110));
        var drawn = Seen - 800;
        if (elastic)
            Assert.InRange(drawn, 20, 60);
        else
            Assert.Equal(0, drawn);
        loop.Pointer.Release(loop.Pointer.Position);
        loop.Step(1);
        Assert.Equal(1, area.Position.Y);

        area.Velocity = new(0, 3000);
        loop.Step(3);
        Assert.Equal(0, area.Position.Y);
    }

    [Fact]
    public void A_row_is_scrolled_into_view_as_little_as_it_takes()
    {
        area.ScrollTo(list.Children[2]);
        loop.Step(1);
        Assert.Equal(1, area.Position.Y);
        area.ScrollTo(list.Children[9], instantly: true);
        Assert.Equal(500, Seen);
        area.ScrollTo(list.Children[4], instantly: true);
        Assert.Equal(600, Seen);

        var button = list.Children[15].Add<Button>();
        loop.Keys.Press(Key.Tab);
        loop.Step(1);
        Assert.Same(button, loop.Keys.Focus);
        Assert.Equal(200, Seen);
    }

    [Fact]
    public void A_tap_on_a_row_is_no_drag_and_a_drag_by_a_row_no_tap()
    {
        var pressed = 0;
        list.Children[1].Add<Button>().Clicked += () => pressed++;
        loop.Pointer.Tap(list.Children[1]);
        Assert.Equal(1, pressed);
        loop.Pointer.Press(Middle);
        loop.Pointer.Move(Middle + new Vector2(0, 10));
        loop.Pointer.Move(Middle + new Vector2(0, 30));
        loop.Pointer.Release(Middle + new Vector2(0, 30));
        Assert.Equal(1, pressed);
        Assert.NotEqual(1, area.Position.Y);
    }

    [Fact]
    public void What_fits_needs_no_scrolling_and_lets_the_wheel_go_to_the_list_around_it()
    {
        var inner = new SceneObject("inner", list.Children[1]).Fill().Add<ScrollArea>();
        new SceneObject("short", inner) { Size = new(10) }.MoveToBack();
        loop.RunFrame();
        loop.Pointer.Move(list.Children[1].WorldPosition);
        loop.Pointer.Wheel(new(0, -1));
        loop.Step(1);
        Assert.Equal(710, Seen, 0.1f);
    }

    [Fact]
    public void The_bar_shows_while_it_is_of_use_and_can_be_drawn()
    {
        loop.Step(1);
        Assert.Single(area.Object.Children);
        loop.Pointer.Move(Middle);
        loop.Step(1);
        var bar = area.Object.Children[1];
        Assert.Equal(1, bar.Opacity);
        Assert.Equal(40, bar.Height);
        Assert.Equal(250, bar.WorldCorners()[1].Y);

        var at = bar.WorldPosition;
        loop.Pointer.Press(at);
        loop.Pointer.Move(at - new Vector2(0, 10));
        loop.Pointer.Move(at - new Vector2(0, 90));
        loop.Pointer.Release(at - new Vector2(0, 90));
        Assert.Equal(0.5f, area.Position.Y, 0.01f);
        loop.Pointer.Move(new(5, 5));
        loop.Step(1);
        Assert.Equal(0, bar.Opacity);
        loop.NeedsDrawing = false;
        loop.Step(1);
        Assert.False(loop.NeedsDrawing);
    }

    private void AddRow() => _ = new SceneObject("row", list) { Size = new(100, 50) };
}
