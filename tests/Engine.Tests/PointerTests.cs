/*
 * Checks which scene object receives a pointer's presses, releases, taps and drags. The
 * constructor sizes the root, `Element` puts targets of 100 by 100 centred on (50, 50) there, and
 * `Target` writes its callbacks to the `Told` list. Most checks drive `Loop.Pointer` and compare
 * that list in full, so order and unwanted calls count too; the last one asks `Topmost` directly.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class PointerTests : LoopTest
{
    public PointerTests() => Loop.Scene.Root.Size = new(400, 300);

    [Fact]
    public void The_topmost_element_gets_the_press()
    {
        // "lower still" is added last but has the lowest Order, so Order decides here and not the
        // time of adding.
        Element("below", order: 1);
        var above = Element("above", order: 2);
        Element("lower still", order: 0);
        Loop.Pointer.Tap(new Vector2(50, 50));
        above.Object.LetsPressesThrough = true;
        Loop.Pointer.Tap(new Vector2(50, 50));
        Assert.Equal(["above pressed", "above released", "above tapped", "below pressed", "below released", "below tapped"], Told);
    }

    [Fact]
    public void A_release_elsewhere_is_no_tap()
    {
        Element("card");
        // The card covers 0 to 100 on both axes, so x = 350 lies outside: the card still hears of
        // the release, but no tap follows.
        Loop.Pointer.Press(new(50, 50));
        Loop.Pointer.Release(new(350, 50));
        Assert.Equal(["card pressed", "card released"], Told);
    }

    [Fact]
    public void A_drag_goes_to_the_nearest_parent_that_wants_it_and_stays_there_when_the_pointer_leaves()
    {
        var list = Element("list", takesDrags: true);
        var button = new SceneObject("button", list) { Size = new(50) }.Add(new Target("button", Told, takesDrags: false));
        var at = button.Object.WorldPosition;
        Loop.Pointer.Press(at);
        // This one move both begins the drag and reports it. The button refuses drags, so its
        // parent gets them, while the release still goes to the button.
        Loop.Pointer.Move(at + new Vector2(0, 20));
        Loop.Pointer.Move(new(390, 290));
        Loop.Pointer.Release(new(390, 290));
        Assert.Equal(["button pressed", "list drag began", "list dragged", "list dragged", "button released", "list drag ended"], Told);
    }

    [Fact]
    public void Elements_that_are_disabled_destroyed_or_cut_off_get_no_press()
    {
        var frame = new SceneObject("frame", Loop.Scene.Root) { Size = new(100), Position = new(50, 50), Clips = true };
        var card = new SceneObject("card", frame) { Size = new(300) }.Add(new Target("card", Told, takesDrags: false));
        // The frame covers 0 to 100 and the card -100 to 200. (90, 90) is in both; (120, 90) is in
        // the card alone and is clipped away.
        Assert.Same(card, Loop.Pointer.Topmost(new(90, 90)));
        Assert.Null(Loop.Pointer.Topmost(new(120, 90)));
        frame.Interactive = false;
        Assert.Null(Loop.Pointer.Topmost(new(90, 90)));
        frame.Interactive = true;
        card.Object.Destroy();
        Assert.Null(Loop.Pointer.Topmost(new(90, 90)));
    }

    private Target Element(string name, int order = 0, bool takesDrags = false) =>
        new SceneObject(name, Loop.Scene.Root) { Size = new(100), Position = new(50, 50), Order = order }
            .Add(new Target(name, Told, takesDrags));

    private sealed class Target(string name, List<string> told, bool takesDrags) : PointerTarget
    {
        public override bool TakesDrags => takesDrags;

        protected override void Pressed(PointerEvent pointer) => told.Add($"{name} pressed");

        protected override void Released(PointerEvent pointer) => told.Add($"{name} released");

        protected override void Tapped(PointerEvent pointer) => told.Add($"{name} tapped");

        protected override void DragBegan(PointerEvent pointer) => told.Add($"{name} drag began");

        protected override void Dragged(PointerEvent pointer) => told.Add($"{name} dragged");

        protected override void DragEnded(PointerEvent pointer) => told.Add($"{name} drag ended");
    }
}
