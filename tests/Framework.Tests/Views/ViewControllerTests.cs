/*
 * Drives a stack of screens on a stepped clock: each test opens and closes screens through one
 * ViewController, moves time on with Loop.Step, and then reads states, drawing orders or the steps
 * noted in Told. Shows and hides take time, so an assertion holds for the amount stepped just
 * before it, and leaving out a step means that the screens are still on their way. The small
 * screen classes at the end differ in a setting or two, and a test picks the one whose behaviour
 * it needs. Listen turns the events of a view into words, so that their order and number can be
 * compared as a list.
 */
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Tests.Views;

public sealed class ViewControllerTests : LoopTest
{
    private readonly ViewController screens;

    public ViewControllerTests()
    {
        Loop.Scene.Root.Size = new(1280, 720);
        screens = ViewController.Create();
    }

    [Fact]
    public void An_open_and_a_close_tell_their_steps_in_order()
    {
        // Listen has to be attached by the opening callback, which runs before loading begins;
        // attached to the returned screen it could come too late for the first steps.
        var screen = screens.OpenView<Kept>(Listen);
        Loop.Step(0.5);
        screen.View.Close();
        Loop.Step(0.5);
        // What lies below is hidden after the show has completed, and shown again before the hide
        // completes, so there is no moment without a page in either direction.
        Assert.Equal(
            ["start load", "load complete", "show", "show complete", "hide below", "close", "hide", "show below", "hide complete"],
            Told);
    }

    [Fact]
    public void The_statistics_count_every_page_that_is_shown()
    {
        screens.OpenBackground();
        screens.OpenView<Kept>();
        screens.OpenView<LoaderView>();
        // Three views are opened but the whole list of screen_view lines has one entry: neither
        // the background nor the LoaderView is counted.
        Assert.Equal(["[ZOR-ANALYTICS] screen_view screen_name=Kept"], Logged.Where(line => line.Contains("screen_view")));
    }

    [Fact]
    public void Screens_are_drawn_in_stack_order_and_a_closing_one_stays_above_what_comes_back()
    {
        var background = screens.OpenBackground();
        Assert.Equal(1, background.View.Object.Order);
        var a = screens.OpenView<Kept>(new ViewData().SetMeta("from", "lobby"));
        Loop.Step(0.5);
        var b = screens.OpenView<Other>();
        // The background takes order 1, and the pages follow as 2 and 3.
        Assert.Equal([1, 2, 3], screens.ViewStack.Select(view => view.Object.Order));
        Loop.Step(0.5);
        // The covering page hides the page below it but leaves the background shown.
        Assert.Equal(ViewState.Hidden, a.View.State);
        Assert.Equal(ViewState.Shown, background.View.State);

        b.View.Close();
        // Closing lifts b from 3 to 5, so it is still drawn above a, which comes back while b goes
        // out.
        Assert.Equal(5, b.View.Object.Order);
        Loop.Step(0.5);
        // Other keeps the default DestroyWhenClosed, so its object goes once the hide has ended.
        Assert.False(b.Exists());
        Assert.Equal(ViewState.Shown, a.View.State);
        Assert.Equal("lobby", a.View.ViewData.GetMeta<string>("from"));
        Assert.Empty(screens.ViewHistory);
    }

    [Fact]
    public void A_screen_that_is_always_on_top_does_not_change_the_order_of_the_others()
    {
        screens.OpenView<Kept>();
        var overlay = screens.OpenView<Overlay>();
        screens.OpenView<Other>();
        // The overlay has the fixed order 99 and uses up no number: Other gets 3, the next after
        // 2. The first page gets 2 even with no background open.
        Assert.Equal([2, 99, 3], screens.ViewStack.Select(view => view.Object.Order));
        Loop.Step(0.5);
        Assert.Equal(ViewState.Shown, overlay.View.State);
    }

    [Fact]
    public void The_background_lies_below_all_that_was_there_before_it()
    {
        var screen = screens.OpenView<Kept>();
        var background = screens.OpenBackground();
        screens.OpenView<Note>();
        Loop.Step(0.5);
        // The background was opened second and still gets the lower order, and opening it does not
        // hide the page that was there.
        Assert.True(background.View.Object.Order < screen.View.Object.Order);
        Assert.Equal(ViewState.Shown, screen.View.State);
    }

    [Fact]
    public void All_that_a_covering_screen_hid_comes_back_when_it_goes()
    {
        var a = screens.OpenView<Kept>();
        Loop.Step(0.5);
        var b = screens.OpenView<AlsoKept>();
        Loop.Step(0.5);
        // A covered Note is destroyed under the default setting, so it must be kept here to be
        // able to come back.
        var note = screens.OpenView<Note>(screen => screen.View.DestroyWhenClosed = false);
        Loop.Step(0.5);
        var c = screens.OpenView<Other>();
        Loop.Step(0.5);
        c.View.Close();
        Loop.Step(0.5);
        // Closing c brings back b and note, which c had hidden. The first page was hidden by b,
        // which is still there, so it stays hidden.
        Assert.Equal(
            [ViewState.Hidden, ViewState.Shown, ViewState.Shown],
            new[] { a.View, b.View, note.View }.Select(view => view.State));
    }

    [Fact]
    public void A_dialog_opened_while_a_screen_comes_in_is_not_hidden_by_it()
    {
        screens.OpenView<Kept>();
        var note = screens.OpenView<Note>();
        var late = screens.OpenView<Other>();
        // No time has passed since Other was opened, so it is still coming in. When its show
        // completes it may hide only what lies below it, not this dialog above it.
        var question = screens.OpenView<Question>();
        Loop.Step(1);
        Assert.Equal(ViewState.Shown, question.View.State);
        Assert.Equal(ViewState.Shown, late.View.State);
        Assert.False(note.Exists());
    }

    [Fact]
    public void A_page_that_overtakes_another_one_hides_all_that_is_below_both()
    {
        var lobby = screens.OpenView<Kept>();
        Loop.Step(0.5);
        var overtaken = screens.OpenView<AlsoKept>();
        // Sudden has an empty animation and so is shown before AlsoKept, which was opened earlier.
        // It has to hide the lobby too, as AlsoKept is covered before it can do so.
        screens.OpenView<Sudden>();
        Loop.Step(0.5);
        Assert.Equal((ViewState.Hidden, ViewState.Hidden), (lobby.View.State, overtaken.View.State));
    }

    [Fact]
    public void A_kept_screen_shows_once_each_time_it_is_opened()
    {
        for (var i = 0; i < 3; i++)
        {
            // The same kept object comes back at each opening and still has its listeners.
            // Attaching Listen every time would count 1 + 2 + 3 = 6 shows instead of 3.
            var screen = screens.OpenView<Kept>(i == 0 ? Listen : null);
            Loop.Step(0.5);
            screen.View.Close();
            Loop.Step(0.5);
        }
        Assert.Equal(3, Told.Count(step => step == "show"));
        Assert.Equal(3, Told.Count(step => step == "hide complete"));
    }

    [Fact]
    public void Closing_during_the_show_waits_for_it_and_happens_once()
    {
        var screen = screens.OpenView<Kept>(Listen);
        screen.View.Close();
        screen.View.Close();
        // A close during the show is only noted: the state stays Showing until the show has run,
        // and the second call adds nothing.
        Assert.Equal(ViewState.Showing, screen.View.State);
        Loop.Step(1);
        Assert.Equal(ViewState.Hidden, screen.View.State);
        Assert.Single(Told, step => step == "close");
        // A screen that is about to close does not hide what is below it, although a completed
        // show otherwise does.
        Assert.DoesNotContain("hide below", Told);
    }

    [Fact]
    public void A_hide_ends_a_show_that_still_runs_and_carries_out_the_close_it_held_up()
    {
        var screen = screens.OpenView<Kept>(Listen);
        screen.View.Close();
        // The pending close waits for the show, which this hide cuts short. The close must still
        // be carried out, or the screen would stay on the stack for good.
        screen.View.VisualHide();
        Loop.Step(1);
        Assert.Equal(ViewState.Hidden, screen.View.State);
        Assert.Empty(screens.ViewStack);
        Assert.DoesNotContain("show complete", Told);
    }

    [Fact]
    public void A_screen_opened_again_on_its_way_out_ends_the_wait_for_its_close_and_stays()
    {
        var screen = screens.OpenView<Kept>(view => view.View.WaitForAnimateOut = true);
        Loop.Step(0.5);
        var close = AsyncViewUtil.Close(screen.View, CancellationToken.None);
        // A tenth of a second leaves the hide unfinished, so the next opening meets the kept
        // object on its way out.
        Loop.Step(0.1);
        screens.OpenView<Kept>();
        Loop.Step(0.5);
        // The hide that the close waits for is broken off by the new opening; the task has to end
        // all the same, or its caller would hang.
        Assert.True(close.IsCompletedSuccessfully);
        Assert.Equal(ViewState.Shown, screen.View.State);
    }

    [Fact]
    public void Closing_a_screen_that_is_not_on_top_reactivates_no_other_screen()
    {
        var a = screens.OpenView<Kept>();
        var b = screens.OpenView<AlsoKept>();
        var note = screens.OpenView<Note>();
        Loop.Step(0.5);
        var reactivated = 0;
        a.View.OnReactivate += () => reactivated++;
        b.View.Close();
        Loop.Step(0.5);
        // The note is still on top when b goes, and the page that b had covered is listed in the
        // history.
        Assert.Equal([typeof(Kept)], screens.ViewHistory.Select(entry => entry.ViewType));
        note.View.Close();
        Loop.Step(0.5);
        // The first page is shown again without OnReactivate having run, so being shown does not
        // imply being reactivated.
        Assert.Equal(0, reactivated);
        Assert.Equal(ViewState.Shown, a.View.State);
    }

    [Fact]
    public void Each_question_has_an_object_of_its_own()
    {
        var first = screens.OpenView<Question>();
        var second = screens.OpenView<Question>();
        Assert.NotSame(first, second);
    }

    [Fact]
    public void A_journey_opens_a_screen_and_closes_it_when_it_leaves()
    {
        var journey = Journey();
        Loop.RunUntilEnd(journey);
        Assert.Empty(screens.ViewStack);

        async Task Journey()
        {
            // Leaving the method disposes the screen and awaits its close, so the stack is already
            // empty when the journey has ended.
            await using var screen = await AsyncViewUtil.LoadView<Other>(CancellationToken.None);
            await AsyncViewUtil.WaitForShow(screen, CancellationToken.None);
            Assert.Equal(ViewState.Shown, screen.View.State);
        }
    }

    [Fact]
    public void A_screen_is_opened_with_what_it_shows_and_not_before_it_is_ready()
    {
        var opening = screens.Open(() => new Slow("news"), CancellationToken.None);
        // Another view coming and going above the loading page must not bring that page up early.
        screens.OpenView<Note>().View.Close();
        Loop.Step(1);
        Assert.DoesNotContain(Seen<Slow>(), screen => screen.View.State != ViewState.Hidden);

        // This makes 2.5 seconds in all, past the load delay of 2 with time left for the show.
        Loop.Step(1.5);
        Assert.Equal((ViewState.Shown, "news"), (opening.Result.View.State, opening.Result.Text));
        Loop.RunUntilEnd(opening.Result.DisposeAsync().AsTask());
        Assert.Empty(screens.ViewStack);
    }

    /// <summary>
    /// With 1 the cover goes while the page still loads; with 3 it goes after the load delay of 2
    /// has run out, when the page is ready but must have stayed hidden.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_page_that_was_covered_while_it_loaded_is_shown_when_it_is_uncovered(double coveredFor)
    {
        screens.Open(() => new Slow("news"), CancellationToken.None).Forget();
        var above = screens.OpenView<Other>();
        Loop.Step(coveredFor);
        Assert.Equal([above.View], screens.ViewStack.Where(view => view.State == ViewState.Shown));
        above.View.Close();
        Loop.Step(2);
        Assert.Equal(ViewState.Shown, screens.ViewStack.Single().State);
    }

    [Fact]
    public void A_screen_closes_if_its_journey_is_cancelled_while_it_opens()
    {
        using var end = new CancellationTokenSource();
        var opening = screens.Open(() => new Slow(""), end.Token);
        Loop.Step(0.5);
        end.Cancel();
        // Stepping well past the load delay of 2 proves that the cancelled screen does not turn up
        // later.
        Loop.Step(3);
        Assert.True(opening.IsCanceled);
        Assert.Empty(screens.ViewStack);
    }

    [Fact]
    public void A_page_comes_back_to_its_journey_from_the_page_that_it_led_to()
    {
        var friends = Loop.RunUntilEnd(screens.Open(() => new Other(), CancellationToken.None));
        var profile = Loop.RunUntilEnd(screens.Open(() => new Other(), CancellationToken.None));
        Loop.Step(0.5);
        // Both pages are of type Other, yet each opening through a factory has its own object, and
        // the covered one is hidden rather than destroyed while its journey still holds it.
        Assert.Equal(ViewState.Hidden, friends.View.State);
        Loop.RunUntilEnd(profile.DisposeAsync().AsTask());
        Loop.Step(0.5);
        Assert.Equal([friends.View], screens.ViewStack);
        Assert.Equal(ViewState.Shown, friends.View.State);
    }

    /// <summary>
    /// After 0.05 seconds the lower page has not yet finished being covered; after 0.5 it is
    /// hidden, and disposing it has no visible hide left to wait for.
    /// </summary>
    [Theory]
    [InlineData(0.05)]
    [InlineData(0.5)]
    public void A_journey_can_leave_a_page_that_is_covered_and_it_does_not_come_back(double coveredFor)
    {
        var below = Loop.RunUntilEnd(screens.Open(() => new Other(), CancellationToken.None));
        var above = Loop.RunUntilEnd(screens.Open(() => new Other(), CancellationToken.None));
        Loop.Step(coveredFor);
        Loop.RunUntilEnd(below.DisposeAsync().AsTask(), atMostSeconds: 1);
        Assert.Equal((false, ViewState.Shown), (below.Exists(), above.View.State));
        Loop.RunUntilEnd(above.DisposeAsync().AsTask(), atMostSeconds: 1);
        Assert.Empty(screens.ViewStack);
        // The stack alone would not show a leftover object, so the scene is searched as well.
        Assert.Empty(Seen<Other>());
    }

    [Theory]
    [InlineData("closed")]
    [InlineData("closed while it loads")]
    [InlineData("covered")]
    public void Closing_a_screen_while_it_opens_cancels_the_wait_for_it(string how)
    {
        // The type argument is needed because the two branches create different screens. Slow is
        // still loading when it is closed, while Question has no load delay.
        var opening = screens.Open<TestScreen>(() => how == "closed while it loads" ? new Slow("") : new Question(), CancellationToken.None);
        if (how == "covered")
            screens.OpenView<Other>();
        else
            screens.GetTopView()!.Close();
        Loop.Step(4);
        Assert.True(opening.IsCompleted);
        // Only the covering Other may be left, and only in the covered case; the screen that was
        // being opened must be gone in each.
        Assert.DoesNotContain(screens.ViewStack, view => view.Object.Get<Other>() is null);
    }

    [Fact]
    public void A_screen_that_is_to_close_runs_nothing_more_even_while_it_still_comes_in()
    {
        var screen = screens.OpenView<Other>();
        screen.Object.With(Elements.Button("Pay"));
        FindButton("Pay")!.Clicked += () => Told.Add("paid");
        // No step is made between opening, closing and pressing, so the press arrives during the
        // show with the close still pending.
        screen.View.Close();
        Press("Pay");
        Assert.Empty(Told);
    }

    [Fact]
    public void A_page_takes_presses_again_only_when_it_comes_back_from_under_another_one()
    {
        var below = screens.OpenView<Kept>();
        below.Object.With(Elements.Button("Pay"));
        FindButton("Pay")!.Clicked += () => Told.Add("paid");
        Loop.Step(0.5);
        var above = screens.OpenView<Other>();
        // After 0.3 seconds the upper page has come in and the lower one is halfway out; the 0.5
        // used elsewhere would find it Hidden already.
        Loop.Step(0.3);
        Assert.Equal(ViewState.Hiding, below.View.State);
        Press("Pay");
        Assert.Empty(Told);

        above.View.Close();
        Loop.Step(0.5);
        Press("Pay");
        // One entry means that the press made during the hide was dropped, not saved up for the
        // return.
        Assert.Equal(["paid"], Told);
    }

    [Fact]
    public void A_phone_has_the_screens_of_a_tablet_and_a_desktop_unless_it_has_its_own()
    {
        screens.TabletViews.Add(() => new Slow("tablet"));
        screens.TabletViews.Add(() => new Titled { Title = "tablet" });
        screens.PhoneViews.Add(() => new Titled { Title = "phone" });
        foreach (var (kind, title) in new[] { (DeviceKind.Desktop, "all"), (DeviceKind.Tablet, "tablet"), (DeviceKind.Phone, "phone") })
        {
            Loop.Device = Loop.Device with { Kind = kind };
            Assert.Equal(title, screens.OpenView<Titled>().Title);
            Loop.Step(0.5);
        }
        // The device is a phone by now. The phone list has no Slow, so the one for tablets is
        // taken; Other is in neither list and opens as it is.
        Assert.Equal("tablet", screens.OpenView<Slow>().Text);
        Assert.NotNull(screens.OpenView<Other>());
    }

    [Theory]
    [InlineData(false, "shore")]
    [InlineData(true, "none")]
    public void A_screen_waits_for_its_scene_which_goes_with_it(bool fails, string seen)
    {
        // The test decides when the scene arrives or fails, so it can watch the screen wait for
        // longer than a show takes.
        var loaded = new TaskCompletionSource<SceneObject>();
        var screen = screens.OpenView<Kept>(screen => screen.Object.Add(new Nimbrel.Views.Components.SceneLoader(() => loaded.Task)));
        Loop.Step(1);
        Assert.Equal(ViewState.Hidden, screen.View.State);
        if (fails)
            loaded.SetException(new InvalidOperationException("No such scene"));
        else
            loaded.SetResult(new SceneObject("shore"));
        Loop.Step(1);
        // A scene that fails to load ends the wait too: the screen is shown without it.
        Assert.Equal((ViewState.Shown, seen), (screen.View.State, Loop.Scene.Root.FindNamed("shore")?.Name ?? "none"));

        // While another page covers the screen, its scene is hidden with it.
        var cover = screens.OpenView<Other>();
        Loop.Step(1);
        // After a failed load there is no such object and the expression is null, which also
        // differs from true, so one assertion serves both cases.
        Assert.NotEqual(true, screen.Object.FindNamed("shore")?.Active);
        cover.View.Close();
        Loop.Step(1);
        Assert.Equal((ViewState.Shown, !fails), (screen.View.State, screen.Object.FindNamed("shore")?.Active == true));

        screen.View.Close();
        Loop.Step(1);
        // Kept survives its close, so its object can still be searched, and the scene must be gone
        // from it.
        Assert.Null(screen.Object.FindNamed("shore"));
    }

    [Fact]
    public void Nothing_opens_for_a_journey_that_has_ended()
    {
        var opening = screens.Open(() => new Other(), new CancellationToken(canceled: true));
        Assert.True(opening.IsCanceled);
        Assert.Empty(screens.ViewStack);
    }

    /// <summary>
    /// The fallback 3 makes the value an int. The key is present with null, which reads as the int
    /// default 0; the fallback is for a missing key.
    /// </summary>
    [Fact]
    public void A_null_under_a_key_is_not_replaced_by_the_fallback() => Assert.Equal(0, new ViewData().SetMeta("seat", null).GetMeta("seat", 3));

    [Fact]
    public void A_new_background_fades_in_over_the_old_one_for_a_second()
    {
        var first = new Engine.Drawing.Artwork((_, _) => { });
        var second = new Engine.Drawing.Artwork((_, _) => { });
        var background = screens.OpenBackground();
        background.SetSprite(first);
        var fade = background.FadeToNewBackground(second, CancellationToken.None);
        Loop.Step(0.9);
        Assert.False(fade.IsCompleted);
        // Artwork already names the new picture while the fade still runs.
        Assert.Same(second, background.Artwork);
        Loop.Step(0.2);
        Assert.True(fade.IsCompletedSuccessfully);
        // The steps add up to 1.1 seconds, so the fade is over and a single picture is left
        // active.
        Assert.Single(background.Object.FindAll<Engine.Drawing.Sprite>(), picture => picture.Object.Active);
    }

    /// <summary>
    /// Each call adds another set of handlers, so it must run once per view object or every step is
    /// told twice.
    /// </summary>
    private void Listen(IView screen)
    {
        var view = screen.View;
        view.OnStartLoad += () => Told.Add("start load");
        view.OnLoadComplete += () => Told.Add("load complete");
        view.OnVisualShow += () => Told.Add("show");
        view.OnVisualShowComplete += () => Told.Add("show complete");
        view.OnHideBelow += () => Told.Add("hide below");
        view.OnClose += () => Told.Add("close");
        view.OnVisualHide += () => Told.Add("hide");
        view.OnShowBelow += () => Told.Add("show below");
        view.OnVisualHideComplete += _ => Told.Add("hide complete");
    }

    private abstract class TestScreen : Screen
    {
        protected override SceneObject Build() => new SceneObject("content").Fill();
    }

    private class Kept : TestScreen
    {
        protected override void Configure(View view) => view.DestroyWhenClosed = false;
    }

    /// <summary>
    /// A type of its own gives it an object of its own, so it can be on the stack together with
    /// Kept, whose settings it inherits.
    /// </summary>
    private sealed class AlsoKept : Kept;

    private sealed class Other : TestScreen;

    private sealed class Sudden : TestScreen
    {
        /// <summary>
        /// An item without any animation in it makes the show end at once.
        /// </summary>
        protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());
    }

    private sealed class Titled : TestScreen
    {
        public string Title { get; init; } = "all";

        /// <summary>
        /// Without this, opening Titled for the next device would hand back the object made for the
        /// previous one.
        /// </summary>
        protected override void Configure(View view) => view.OneObjectPerOpening = true;
    }

    private sealed class Slow(string text) : TestScreen
    {
        public string Text => text;

        protected override void Configure(View view) => Object.Add(new Nimbrel.Views.Components.ViewLoadDelay { Delay = 2 });
    }

    private sealed class Note : TestScreen
    {
        protected override void Configure(View view) => view.DisableViewsUnderneath = false;
    }

    private sealed class Overlay : TestScreen
    {
        protected override void Configure(View view) => (view.AlwaysOnTop, view.DisableViewsUnderneath) = (true, false);
    }

    private sealed class Question : TestScreen
    {
        protected override void Configure(View view) => (view.OneObjectPerOpening, view.DisableViewsUnderneath) = (true, false);
    }
}
