/*
 * Checks the life of scene objects and components: callback order, destruction, lookups, placement
 * and scheduled calls. `Witness` writes its callbacks to the `Told` list, and the tests drive time
 * by hand with `Loop.RunFrame` and `Loop.Step`, so they can tell what happens at once from what
 * waits for a frame. Destruction is split that way: an object goes missing immediately, but its
 * `Destroyed` callback and the end of its `Lifetime` come in the next frame.
 */
using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class SceneTests : LoopTest
{
    [Fact]
    public void The_callbacks_of_a_component_come_in_order()
    {
        // The object starts inactive, so that creation can be seen apart from activation:
        // `Created` comes with `Add`, the rest only once Active is set.
        var part = new SceneObject("card", Loop.Scene.Root) { Active = false };
        part.Add(new Witness("a", Told));
        Assert.Equal(["a created"], Told);

        part.Active = true;
        Loop.RunFrame();
        part.Active = false;
        Loop.RunFrame();
        part.Destroy();
        // The list has no "destroyed" yet, because that callback waits for the next frame. There
        // is also no second "deactivated", as the object was already inactive when it was
        // destroyed.
        Assert.Equal(["a created", "a activated", "a started", "a updated", "a deactivated"], Told);
        Loop.RunFrame();
        Assert.Equal("a destroyed", Told[^1]);
    }

    [Fact]
    public void A_destroyed_object_counts_as_missing_at_once_and_its_waits_end_in_the_next_frame()
    {
        var row = new SceneObject("row", Loop.Scene.Root);
        var witness = new SceneObject("card", row).Add(new Witness("a", Told));
        var wait = Clock.Delay(100, witness.Lifetime);
        row.Destroy();
        Assert.False(witness.Exists());
        Assert.Empty(Loop.Scene.FindAll<Witness>());
        Assert.Empty(Loop.Scene.Root.Children);
        // The first frame cancels the Lifetime; the delay that waits on it is checked as cancelled
        // only after a second one.
        Loop.RunFrame();
        Assert.True(witness.Lifetime.IsCancellationRequested);
        Loop.RunFrame();
        Assert.True(wait.IsCanceled);

        // A component added below an already destroyed object must not live on: its Lifetime ends
        // too, and its call, due in each frame, never runs.
        var late = new SceneObject("late", row).Add(new Witness("late", Told));
        late.Every(0, () => Told.Add("late call"));
        Loop.Step(1);
        Assert.True(late.Lifetime.IsCancellationRequested);
        Assert.DoesNotContain("late call", Told);
    }

    [Fact]
    public void At_the_end_newer_objects_end_before_the_older_ones_that_they_may_use()
    {
        // Each name is told when its Lifetime is cancelled. "journey" is made last and so ends
        // first, while the older "screens" still lives.
        foreach (var name in new[] { "screens", "journey" })
            new SceneObject(name, Loop.Scene.Root).Add(new Button()).Lifetime.Register(() => Told.Add(name));
        Loop.Dispose();
        Assert.Equal(["journey", "screens"], Told);
    }

    [Fact]
    public void Components_may_be_added_and_removed_during_an_update()
    {
        var first = new SceneObject("first", Loop.Scene.Root).Add(new Witness("first", Told));
        var second = new SceneObject("second", Loop.Scene.Root).Add(new Witness("second", Told));
        // Runs in the middle of the update round: "second" is destroyed before its turn and must
        // be skipped, while "third" is started in this frame but first updated in the next.
        // Clearing OnUpdate keeps this to one run.
        first.OnUpdate = () =>
        {
            second.Object.Destroy();
            new SceneObject("third", Loop.Scene.Root).Add(new Witness("third", Told));
            first.OnUpdate = null;
        };
        Loop.RunFrame();
        Assert.DoesNotContain("second updated", Told);
        Assert.DoesNotContain("third updated", Told);
        Assert.Contains("third started", Told);
        Loop.RunFrame();
        Assert.Contains("third updated", Told);
    }

    [Fact]
    public void Lookups_go_up_and_down_in_tree_order_and_find_inactive_parts()
    {
        var top = new SceneObject("top", Loop.Scene.Root);
        var a = new SceneObject("a", top) { Active = false }.Add(new Witness("a", Told));
        var b = new SceneObject("b", a).Add(new Witness("b", Told));
        var c = new SceneObject("c", top).Add(new Witness("c", Told));
        // Depth first, a parent before its children: a, then b below it, then c. The inactive a
        // and its child are found as well, and an interface will do as the type.
        Assert.Equal([a, b, c], top.FindAll<IUpdated>());
        Assert.Same(a, new SceneObject("leaf", a).FindAbove<Witness>());
        c.Object.MoveToBack();
        Assert.Equal([c, a, b], top.FindAll<Witness>());
    }

    [Fact]
    public void Places_turn_and_scale_with_their_parents()
    {
        var parent = new SceneObject("table", Loop.Scene.Root) { Position = new(100, 50), Rotation = 90, Scale = new(2) };
        var child = new SceneObject("card", parent) { Position = new(10, 0) };
        // (10, 0) doubled is (20, 0), turned by 90 degrees (0, 20), and with the parent's (100,
        // 50) added (100, 70).
        Near(new(100, 70), child.WorldPosition);
        Near(new(10, 0), parent.FromWorld(new(100, 70)));

        child.MoveTo(Loop.Scene.Root);
        Near(new(100, 70), child.Position);
        Assert.Equal(90, child.Rotation);
        Assert.Equal(new(2), child.Scale);

        // With a scale of zero there is no way back from world to local values, so the move keeps
        // the child's own position and scale instead of dividing by zero.
        parent.Scale = Vector2.Zero;
        child.MoveTo(parent);
        parent.Scale = Vector2.One;
        Assert.Equal((new(100, 70), new(2)), (child.Position, child.Scale));
    }

    [Fact]
    public void A_rectangle_stretches_between_its_anchors()
    {
        var parent = new SceneObject("panel", Loop.Scene.Root) { Size = new(200, 100) };
        // The anchors span the parent's full width at its top edge, so SizeDelta adds to 200 by 0:
        // 200 - 20 = 180 and 0 + 30 = 30. Position counts from the parent's centre: the top edge
        // is at 50, and the offset of -5 gives 45.
        var child = new SceneObject("bar", parent) { AnchorMin = new(0, 1), AnchorMax = new(1, 1), Pivot = new(0.5f, 1) };
        child.SizeDelta = new(-20, 30);
        child.Offset = new(0, -5);
        Assert.Equal(new(180, 30), child.Size);
        Assert.Equal(new(0, 45), child.Position);
        parent.Width = 300;
        Assert.Equal(280, child.Width);
        child.Size = new(100, 10);
        Assert.Equal(new(100, 10), child.Size);
    }

    [Fact]
    public void Only_marked_objects_survive_a_change_of_the_scene()
    {
        var stays = new SceneObject("music", Loop.Scene.Root) { SurvivesSceneChange = true };
        _ = new SceneObject("table", Loop.Scene.Root);
        Loop.Scene.Change();
        Assert.Equal([stays], Loop.Scene.Root.Children);
    }

    [Fact]
    public void Scheduled_calls_repeat_pause_and_end_with_their_component()
    {
        var calls = 0;
        var owner = new SceneObject("bar", Loop.Scene.Root).Add(new Witness("a", Told));
        owner.After(0.5, () => calls += 100);
        var repeated = owner.Every(1, () => calls++);
        // In 2.1 seconds the single call adds 100 and the repeated one 2.
        Loop.Step(2.1);
        Assert.Equal(102, calls);
        // Paused time is not made up for: after 5 paused seconds, one more second brings just one
        // call.
        repeated.Paused = true;
        Loop.Step(5);
        repeated.Paused = false;
        Loop.Step(1);
        Assert.Equal(103, calls);
        // An interval of 0 means one call per frame: 0.1 seconds are six frames, so 103 becomes
        // 109.
        var always = owner.Every(0, () => calls++);
        Loop.Step(0.1);
        always.Dispose();
        Assert.Equal(109, calls);
        owner.Destroy();
        Loop.Step(5);
        Assert.Equal(109, calls);
    }

    /// <summary>
    /// Turning by an angle leaves small rounding errors, so points are compared by distance and not
    /// for equality.
    /// </summary>
    private static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.001f, $"{actual} is not near {expected}.");

    private sealed class Witness(string name, List<string> told) : Component, IUpdated
    {
        public Action? OnUpdate { get; set; }

        public void Update()
        {
            told.Add($"{name} updated");
            OnUpdate?.Invoke();
        }

        protected override void Created() => told.Add($"{name} created");

        protected override void Started() => told.Add($"{name} started");

        protected override void Activated() => told.Add($"{name} activated");

        protected override void Deactivated() => told.Add($"{name} deactivated");

        protected override void Destroyed() => told.Add($"{name} destroyed");
    }
}
