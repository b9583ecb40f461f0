using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class PointerTests : IDisposable
{
    private readonly GameLoop loop = new(new ManualTime());
    private readonly List<string> told = [];

    public PointerTests() => loop.Scene.Root.Size = new(400, 300);

    public void Dispose() => loop.Dispose();

    [Fact]
    public void The_topmost_element_gets_the_press()
    {
        Element("below", order: 1);
        var above = Element("above", order: 2);
        Element("lower still", order: 0);
        loop.Pointer.Tap(new Vector2(50, 50));
        above.Object.LetsPressesThrough = true;
        loop.Pointer.Tap(new Vector2(50, 50));
        Assert.Equal(["above pressed", "above released", "above tapped", "below pressed", "below released", "below tapped"], told);
    }

    [Fact]
    public void A_release_elsewhere_is_no_tap()
    {
        Element("card");
        loop.Pointer.Press(new(50, 50));
        loop.Pointer.Release(new(350, 50));
        Assert.Equal(["card pressed", "card released"], told);
    }

    [Fact]
    public void A_drag_goes_to_the_nearest_parent_that_wants_it_and_stays_there_when_the_pointer_leaves()
    {
        var list = Element("list", takesDrags: true);
        var button = new SceneObject("button", list) { Size = new(50) }.Add(new Target("button", told, takesDrags: false));
        var at = button.Object.WorldPosition;
        loop.Pointer.Press(at);
        loop.Pointer.Move(at + new Vector2(0, 20));
        loop.Pointer.Move(new(390, 290));
        loop.Pointer.Release(new(390, 290));
        Assert.Equal(["button pressed", "list drag began", "list dragged", "list dragged", "button released", "list drag ended"], told);
    }

    [Fact]
    public void What_is_switched_off_destroyed_or_cut_off_cannot_be_met()
    {
        var frame = new SceneObject("frame", loop.Scene.Root) { Size = new(100), Position = new(50, 50), Clips = true };
        var card = new SceneObject("card", frame) { Size = new(300) }.Add(new Target("card", told, takesDrags: false));
        Assert.Same(card, loop.Pointer.Topmost(new(90, 90)));
        Assert.Null(loop.Pointer.Topmost(new(120, 90)));
        frame.Interactive = false;
        Assert.Null(loop.Pointer.Topmost(new(90, 90)));
        frame.Interactive = true;
        card.Object.Destroy();
        Assert.Null(loop.Pointer.Topmost(new(90, 90)));
    }

    private Target Element(string name, int order = 0, bool takesDrags = false) =>
        new SceneObject(name, loop.Scene.Root) { Size = new(100), Position = new(50, 50), Order = order }
            .Add(new Target(name, told, takesDrags));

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
