/*
 * Checks how a UiItemComposite shows and hides its children in sequence and when it reports
 * completion. Add puts a fading child into the group and lets it write its name to Told when an
 * animation begins. StartsAfter makes a request, steps the loop frame by frame and turns those
 * names into start times, which the tests compare with the delays of the order in use. The other
 * tests disturb a running sequence by reversing, destroying or ignoring parts of it.
 */
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class GroupTests : LoopTest
{
    /// <summary>
    /// StartsAfter adds this much time for each Loop.Step() without an argument, so its times have
    /// a resolution of one frame.
    /// </summary>
    private const double Frame = 1 / 60.0;

    private readonly UiItemComposite group;

    public GroupTests() => group = new SceneObject("group", Loop.Scene.Root).Add(new UiItemComposite());

    [Fact]
    public void A_ripple_runs_from_the_middle_outward_and_passes_the_ends()
    {
        // Each string is one step with the indices that move in it. The empty step lies beyond the
        // ends: last when running outward, first when running inward, and twice there for an even
        // count.
        Assert.Equal(["2", "1 3", "0 4", ""], Steps(5, inward: false));
        Assert.Equal(["1 2", "0 3", ""], Steps(4, inward: false));
        Assert.Equal(["", "0 4", "1 3", "2"], Steps(5, inward: true));
        Assert.Equal(["", "", "0 3", "1 2"], Steps(4, inward: true));
        Assert.Empty(Steps(0, inward: false));

        IEnumerable<string> Steps(int count, bool inward)
        {
            var items = Enumerable.Range(0, count).Select(_ => Item()).ToList();
            return UiItemOrders.Ripple(inward: inward)(items, visible: true)
                .Select(step => string.Join(' ', step.Items.Select(item => items.IndexOf((UiItem)item))));
        }
    }

    [Fact]
    public void Timed_children_come_after_their_delays_and_go_with_the_same_gaps_in_reverse()
    {
        var delays = new Dictionary<UiItemBase, float> { [Add("a")] = 0.2f, [Add("b")] = 0.5f, [Add("c")] = 0.5f };
        // No HideOrder is set, so hiding has to derive its sequence from this order.
        group.Order = UiItemOrders.Timed(item => delays[item]);

        var starts = StartsAfter(() => group.SetVisibility(true), seconds: 2);
        Assert.Equal(0.2, starts["a"], 0.03);
        Assert.Equal(0.5, starts["b"], 0.05);
        Assert.Equal(0.5, starts["c"], 0.05);

        starts = StartsAfter(() => group.SetVisibility(false), seconds: 2);
        // Hiding turns the delays round: b, among the latest to come, goes at 0, c with the same
        // delay one frame later, and a after the gap of 0.5 − 0.2 = 0.3.
        Assert.Equal(0, starts["b"]);
        Assert.Equal(Frame, starts["c"], 0.001);
        Assert.Equal(0.3 + Frame, starts["a"], 0.03);
    }

    [Fact]
    public void A_line_skips_children_that_are_already_shown_and_ends_with_the_slowest()
    {
        Add("a");
        Add("b").SetInstantVisibility(true);
        Add("c", seconds: 1);
        group.Order = UiItemOrders.Line(0.1f);
        group.HideOrder = UiItemOrders.Line(0.1f, backward: true);
        group.OnShowComplete += () => Told.Add("complete");

        var starts = StartsAfter(() => group.SetVisibility(true), seconds: 1);
        Assert.Equal(["a", "c"], starts.Keys);
        // The visible b uses up no gap; if it did, c would start at 0.2.
        Assert.Equal(0.1, starts["c"], 0.03);
        // c starts at 0.1 and fades for 1 second, so the group can't be complete before 1.1. The
        // next 0.2 seconds carry it past that.
        Assert.DoesNotContain("complete", Told);
        Loop.Step(0.2);
        Assert.Contains("complete", Told);

        Assert.Equal(["c", "b", "a"], StartsAfter(() => group.SetVisibility(false), seconds: 1).Keys);
    }

    [Fact]
    public void A_quick_show_and_hide_hides_all_children()
    {
        for (var i = 0; i < 5; i++)
            Add($"{i}");
        group.Order = UiItemOrders.Line(0.1f);
        group.OnShowComplete += () => Told.Add("shown");
        group.OnHideComplete += () => Told.Add("hidden");
        group.SetVisibility(true);
        // After 0.25 seconds children 0, 1 and 2 have started and 3 and 4 still wait. The hide
        // must also call off those waiting starts, or they would appear later.
        Loop.Step(0.25);
        group.SetVisibility(false);
        Loop.Step(3);
        Assert.False(group.Visible);
        // Child names have one character, so the length filter leaves just the words of the group.
        Assert.Equal(["hidden"], Told.Where(word => word.Length > 1));
    }

    [Fact]
    public void An_ignored_child_is_not_changed_by_the_group_but_its_own_change_counts()
    {
        Add("a", seconds: 1);
        var ignored = Add("ignored");
        ignored.IgnoreInSequence = true;
        group.OnShowComplete += () => Told.Add("complete");
        group.SetVisibility(true);
        Assert.False(ignored.Visible);
        ignored.SetInstantVisibility(true);
        // No Loop.Step has run, so the fade of a is still ahead; the ignored child's own change
        // brings the completion within this call.
        Assert.Contains("complete", Told);
    }

    [Fact]
    public void A_child_that_is_destroyed_or_reversed_does_not_hold_up_the_group()
    {
        var (gone, turned) = (Add("gone", seconds: 1), Add("turned", seconds: 1));
        var show = group.Show();
        Loop.Step(0.1);
        gone.Object.Destroy();
        turned.SetInstantVisibility(false);
        // Both fades have about 0.9 seconds left, so the wait can end within 0.5 only if neither
        // child is waited for any longer.
        Loop.RunUntilEnd(show, atMostSeconds: 0.5);
    }

    [Fact]
    public void Children_that_arrive_twice_do_not_end_the_line_for_those_behind_them()
    {
        for (var i = 0; i < 5; i++)
            Add($"{i}");
        // The first three start on their own and are still fading when the group asks for them
        // too; the last two must get their turn all the same.
        foreach (var child in group.Object.Children.Take(3))
            child.Get<UiItem>()!.SetVisibility(true);
        group.Order = UiItemOrders.Line(0.5f);
        group.SetVisibility(true);
        Loop.Step(2);
        Assert.All(group.Object.Children, child => Assert.True(child.Get<UiItem>()!.Visible));
    }

    [Fact]
    public void A_group_that_is_shown_again_as_soon_as_it_has_gone_stays()
    {
        Add("a");
        group.DeactivateOnHide = true;
        group.SetInstantVisibility(true);
        // The handler runs inside the completion of the hide. A deactivation that came after it
        // would switch off the group that has just been shown.
        group.OnHideComplete += () => group.SetVisibility(true);
        group.SetVisibility(false);
        Loop.Step(1);
        Assert.True(group.Object.Active && group.Visible);
    }

    [Fact]
    public void A_group_of_all_below_remembers_what_it_was_asked_so_that_its_hide_can_be_awaited()
    {
        group.TakesAllBelow = true;
        // Neither item is handed to group.Add; TakesAllBelow has to find the child and the
        // grandchild through the scene tree.
        var child = Item(group.Object);
        var grandchild = Item(child.Object);
        Loop.RunUntilEnd(group.Show());
        Assert.True(child.Visible && grandchild.Visible);

        var hide = group.Hide();
        // The fades need time, so a task that is already complete here would mean that the group
        // took itself for hidden.
        Assert.False(hide.IsCompleted);
        Loop.RunUntilEnd(hide);
        Assert.False(child.Visible || grandchild.Visible || group.Visible);
    }

    [Fact]
    public void Without_children_or_at_once_a_group_completes_within_the_call()
    {
        group.OnShowComplete += () => Told.Add("shown");
        group.OnHideComplete += () => Told.Add("hidden");
        group.DeactivateOnHide = true;
        group.SetVisibility(true);
        Add("a");
        group.SetInstantVisibility(false);
        // The name of a is missing because an instant change raises no OnHide, just the
        // completion.
        Assert.Equal(["shown", "hidden"], Told);
        Assert.False(group.Object.Active);
    }

    private UiItem Item(SceneObject? parent = null) => new SceneObject("item", parent ?? Loop.Scene.Root)
        .Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f), DeactivateOnHide = false });

    /// <summary>
    /// Show and hide write the same name, so a test has to know which request it made; StartsAfter
    /// clears Told for that reason.
    /// </summary>
    private UiItem Add(string name, float seconds = 0.2f)
    {
        var item = Item(group.Object);
        item.UiAnimation = UiAnimation.Fade(seconds);
        item.OnShow += () => Told.Add(name);
        item.OnHide += () => Told.Add(name);
        group.Add(item);
        return item;
    }

    /// <summary>The time at which each child's animation began.</summary>
    private Dictionary<string, double> StartsAfter(Action request, double seconds)
    {
        var starts = new Dictionary<string, double>();
        Told.Clear();
        request();
        for (var time = 0.0; time < seconds; time += Frame)
        {
            // Told is read before the step, so a child that starts within the request itself gets
            // time 0. TryAdd keeps the first time although Told is read again in each frame.
            foreach (var name in Told.Where(name => name != "complete"))
                starts.TryAdd(name, time);
            Loop.Step();
        }
        return starts;
    }
}
