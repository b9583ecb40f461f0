/*
 * Checks a CircularLayout that keeps a window of items around a fractional progress and sets them
 * on an arc of radius 3000. The constructor puts the carousel under the scene root and lets its
 * callbacks and focus events write to Told, where the tests read what happened and in which order.
 * Make supplies the items through the has filter, and At finds a placed one by its index.
 */
using Tavorin.Nimbrel.UI.Layouts;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class CarouselTests : LoopTest
{
    private readonly CircularLayout<Item> carousel;
    private Func<int, bool> has = static _ => true;

    public CarouselTests()
    {
        carousel = new SceneObject("carousel", Loop.Scene.Root).Add(new CircularLayout<Item>(
            Make, item => Told.Add($"returned {item.Index}"), item => Told.Add($"updated {item.Index}")));
        carousel.OnFocus += item => Told.Add($"+{item.Index}");
        carousel.OnLostFocus += item => Told.Add($"-{item.Index}");
    }

    [Fact]
    public void Items_come_and_go_as_the_position_rounds_to_another_one()
    {
        // 4.5 and 5.5 are ties that go to the even number: 4.5 makes 4 the middle with items 3 to
        // 5, 4.4 keeps it, and 5.5 makes 6 the middle, so 3 and 4 leave while 6 and 7 come.
        carousel.SetProgress(4.5f);
        Assert.Equal(["+3", "+4", "+5"], Told);
        Told.Clear();
        carousel.SetProgress(4.4f);
        Assert.Empty(Told);
        carousel.SetProgress(5.5f);
        Assert.Equal(["returned 3", "-3", "returned 4", "-4", "+6", "+7"], Told);
    }

    [Fact]
    public void Items_stand_on_the_arc_and_lean_with_it()
    {
        carousel.SetProgress(5);
        var item = carousel.Children[0];
        Assert.Equal(0, At(5).Position.Length(), 0.01f);

        carousel.MoveTo(item, 0.1f, 0.5f);
        Loop.Step(0.6);
        // An angle of 0.1 on radius 3000 gives x = 3000 · sin 0.1 = 299.5 and y = 3000 · (cos 0.1
        // − 1) = −14.99; 0.1 radians are 5.73 degrees.
        Assert.Equal(299.5f, item.UiRect.Position.X, 0.01f);
        Assert.Equal(-14.99f, item.UiRect.Position.Y, 0.01f);
        Assert.Equal(-5.73f, item.UiRect.WorldRotation, 0.01f);
    }

    [Fact]
    public void Neighbours_move_by_the_width_of_the_middle_item()
    {
        var width = MathF.Asin(101 / 3000f);
        carousel.SetProgress(6.25f);
        foreach (var (index, widths) in new[] { (5, -1.25f), (6, -0.25f), (7, 0.75f) })
            Assert.Equal(widths * width * 180 / MathF.PI, -At(index).Rotation, 0.001f);
    }

    [Fact]
    public void An_index_without_an_item_takes_no_room()
    {
        // The filter has to change before the items are made. An Amount of 4 reaches two to each
        // side, so item 7 exists, and without 6 it stands one width from 5 instead of two.
        has = index => index != 6;
        carousel.Amount = 4;
        carousel.SetProgress(5);
        Assert.Equal(MathF.Asin(101 / 3000f) * 180 / MathF.PI, -At(7).Rotation, 0.001f);
    }

    [Fact]
    public void A_highlighted_item_is_where_the_others_return_to()
    {
        carousel.SetProgress(5);
        // The children are 4, 5 and 6 at this point, so the highlighted one is item 6.
        Loop.RunUntilEnd(carousel.HighlightCard(carousel.Children[2], CancellationToken.None));
        Assert.Equal(6, carousel.Progress);
        Assert.Equal(0, At(6).Position.X, 0.01f);
        Assert.Equal(carousel.EdgeAngle * 180 / MathF.PI, At(5).Rotation, 0.01f);

        Loop.RunUntilEnd(carousel.ReturnToNormal(CancellationToken.None));
        Assert.Equal([5, 6, 7], carousel.Children.Select(item => item.Index));
        Assert.Equal(101, At(7).Position.X, 0.1f);
    }

    [Fact]
    public void The_nearest_of_several_items_that_show_the_same_is_found()
    {
        carousel.Amount = 6;
        carousel.SetProgress(5.2f);
        // Seen from 5.2, item 6 is 0.8 away and item 4 is 1.2 away, so "even" leads to 6.
        Assert.Equal(
            (5, 6, null),
            (carousel.GetProgressOfItemWithIdClosestToCurrent("odd"), carousel.GetProgressOfItemWithIdClosestToCurrent("even"),
                carousel.GetProgressOfItemWithIdClosestToCurrent("none")));
        Told.Clear();
        carousel.UpdateData();
        Assert.Equal(Enumerable.Range(2, 7).Select(index => $"updated {index}"), Told);
    }

    private Item? Make(int index) =>
        has(index) ? new Item(new SceneObject($"{index}", carousel) { Size = new(100) }, index % 2 == 0 ? "even" : "odd") : null;

    private SceneObject At(int index) => carousel.Children.Single(item => item.Index == index).UiRect;

    private sealed record Item(SceneObject UiRect, string Id) : ICircularLayoutChild
    {
        public int Index { get; set; }
    }
}
