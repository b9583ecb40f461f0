/*
 * Follows one UiItem through showing and hiding with different animations. The constructor lets
 * its four events write to Told, and the two completion events add the state they find, which
 * shows whether Visible and Active have changed by then. The tests then set an animation, request
 * a change and step the loop past its end, mostly by 1.1 seconds for an animation of one second.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class ItemTests : LoopTest
{
    private readonly UiItem item;

    public ItemTests()
    {
        item = new SceneObject("item", Loop.Scene.Root) { Size = new(200, 50) }.Add(new UiItem());
        item.OnShow += () => Told.Add("show");
        item.OnHide += () => Told.Add("hide");
        item.OnShowComplete += () => Told.Add($"shown, was {item.Visible}");
        item.OnHideComplete += () => Told.Add($"hidden, {(item.Object.Active ? "active" : "off")}");
    }

    [Fact]
    public void An_item_that_is_reversed_reports_only_its_last_change_as_complete()
    {
        item.UiAnimation = UiAnimation.Fade();
        item.SetVisibility(true);
        Loop.Step(0.5);
        var seen = item.Object.Opacity;
        item.SetVisibility(false);
        // A hide that interrupts a show goes on from the opacity reached, without a jump.
        Assert.Equal(seen, item.Object.Opacity);
        Loop.Step(0.5);
        item.SetVisibility(true);
        // A show that interrupts a hide begins at zero.
        Assert.Equal(0, item.Object.Opacity);
        // Asking for a state that is already on its way raises no second "show" but does add a
        // completion, hence two at the end and none for the interrupted changes.
        item.SetVisibility(true);
        Loop.Step(1.1);
        Assert.Equal(["show", "hide", "show", "shown, was True", "shown, was True"], Told);
    }

    [Fact]
    public void A_change_without_animation_only_reports_its_end()
    {
        item.SetInstantVisibility(true);
        // The mode In leaves hiding without an animation, so the item is off within the call and
        // "hide" is not told.
        item.UiAnimation = new UiChildrenAnimation(UiAnimation.Fade()) { Mode = AnimationMode.In };
        item.SetVisibility(false);
        // "was False" means that Visible still has its old value while the handler of an instant
        // show runs.
        Assert.Equal(["shown, was False", "hidden, off"], Told);

        Told.Clear();
        item.UiAnimation = UiAnimation.Fade();
        // The item is hidden already, yet with a fade in place the request runs and reports in
        // full.
        item.SetVisibility(false);
        Loop.Step(1.1);
        Assert.Equal(["hide", "hidden, off"], Told);
    }

    [Fact]
    public void A_handler_of_the_hide_event_can_show_the_item_again()
    {
        item.SetInstantVisibility(true);
        // The handler shows the item in the middle of its hide; nothing that follows in the hide
        // may switch it off again.
        item.OnHideComplete += () => item.SetInstantVisibility(true);
        item.SetInstantVisibility(false);
        Assert.True(item.Visible && item.Object.Active);
    }

    [Fact]
    public void A_slide_comes_from_one_side_and_leaves_by_the_other()
    {
        item.UiAnimation = UiAnimation.Slide(SlideReference.Local, SlideDirection.Left, SlideDirection.Right);
        item.SetVisibility(true);
        // The distance is the item's own width of 200: it starts at −200, rests at 0 and leaves to
        // +200.
        Assert.Equal(new Vector2(-200, 0), item.Object.Offset);
        Loop.Step(1.1);
        Assert.Equal(Vector2.Zero, item.Object.Offset);
        item.SetVisibility(false);
        Loop.Step(1.1);
        Assert.Equal(new Vector2(200, 0), item.Object.Offset);
    }

    [Fact]
    public void A_fade_ignores_its_delay_and_a_move_stops_all_other_movement()
    {
        item.UiAnimation = UiAnimation.Fade().Lasting(1, delay: 0.5f);
        item.SetVisibility(true);
        Loop.Step(0.4);
        // With the delay of 0.5 in force, the opacity would still be 0 after 0.4 seconds.
        Assert.True(item.Object.Opacity > 0);

        var (grow, rise) = (item.ScaleTo(3, 1), Tween.To(item.Object, Property.Y, 100, 1));
        // This animation was never played on the item; stopping it must still end the scaling and
        // the tween of Y, which were started elsewhere.
        UiAnimation.Move(Vector2.Zero, Vector2.One).KillAnimation(item);
        Assert.False(grow.IsRunning || rise.IsRunning);
    }

    [Fact]
    public void Neighbours_close_up_when_an_item_shrinks_to_nothing()
    {
        var next = new SceneObject("next") { Size = new(50) };
        var row = Row(spacing: 0).With(item, next);
        row.Parent = Loop.Scene.Root;
        // The item stays active at the end, so the final width of the row comes from its size of
        // zero and not from its absence.
        item.DeactivateOnHide = false;
        item.UiAnimation = UiAnimation.LayoutSize(default, (Vector2.Zero, new(200, 50))).Lasting(1, Ease.Linear);
        item.SetInstantVisibility(true);
        Loop.Step();
        Assert.Equal(250, row.Width);
        item.SetVisibility(false);
        Loop.Step(0.5);
        // Half of the linear second leaves 100 of the 200, and 100 + 50 = 150.
        Assert.Equal(150, row.Width, 5f);
        Loop.Step(0.6);
        Assert.Equal(50, row.Width);
    }
}
