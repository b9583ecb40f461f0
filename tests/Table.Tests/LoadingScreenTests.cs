/*
 * Drives the loading screen through its panels and checks the texts on it and the tasks it hands
 * out. BeginLoading and StopLoading return tasks that end with their transitions, while the task
 * of BeginErrorMessage waits for the player and tells whether to try again. The tests step the
 * loop by hand, because panels change as its time passes. The constructor opens one screen, which
 * all steps of a test share.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Tests;

public sealed class LoadingScreenTests : LoopTest
{
    private readonly LoadingScreenView screen;

    public LoadingScreenTests()
    {
        GameContent.Register();
        Loop.Scene.Root.Size = new(1280, 720);
        screen = ViewController.Create().OpenView<LoadingScreenView>();
    }

    [Fact]
    public void The_loading_screen_shows_an_error_loads_again_and_disappears()
    {
        var loading = screen.BeginLoading();
        Loop.RunUntilEnd(loading);
        Assert.Equal(["Getting your table ready"], Texts);

        // A non-fatal error has two buttons. The task stays open until one is pressed, and "Try
        // again" makes it true.
        var again = screen.BeginErrorMessage("No table", "Try once more.", isNonFatal: true);
        Loop.Step(1);
        Assert.True(screen.IsShowingErrorMessage());
        Assert.Equal(["No table", "Try once more.", "Not now", "Try again"], Texts);
        Press("Try again");
        Assert.True(Loop.RunUntilEnd(again));

        Loop.RunUntilEnd(screen.BeginLoading());
        Assert.Equal(["Getting your table ready"], Texts);
        Loop.RunUntilEnd(screen.StopLoading());
        Assert.Empty(Texts);
        // An invisible blocker would still swallow presses on the table, so the absence of texts
        // is not enough.
        Assert.DoesNotContain(Loop.Scene.Root.FindAll<PressBlocker>(), blocker => blocker.IsActive);
    }

    [Fact]
    public void A_fatal_error_offers_no_second_try()
    {
        var again = screen.BeginErrorMessage("No table", "The house is full.", isNonFatal: false, showInstant: true);
        Loop.Step(1);
        Assert.Equal(["No table", "The house is full.", "OK"], Texts);
        Press("OK");
        // With a single button, the answer can't be a new try, so the task gives false.
        Assert.False(Loop.RunUntilEnd(again));
    }

    [Fact]
    public void An_error_that_comes_at_once_is_not_covered_by_the_loading_panel()
    {
        var loading = screen.BeginLoading();
        // The error arrives before the loop has moved at all. It must also complete the loading
        // task, or a caller that awaits it would hang.
        var error = screen.BeginErrorMessage("No table", "The house is full.", isNonFatal: false);
        Loop.Step(1);
        Assert.True(loading.IsCompleted);
        Assert.Equal(["No table", "The house is full.", "OK"], Texts);

        // A newer error takes the place of the first one, whose task is cancelled, and the press
        // on "OK" answers the newer task.
        var newer = screen.BeginErrorMessage("", "And it burns.", isNonFatal: false);
        Loop.Step(1);
        Assert.True(error.IsCanceled);
        Assert.Equal(["No table", "And it burns.", "OK"], Texts);
        Press("OK");
        Assert.False(Loop.RunUntilEnd(newer));
    }

    [Fact]
    public void A_cancelled_end_hides_the_loading_screen_at_once()
    {
        Loop.RunUntilEnd(screen.BeginLoading());
        // The token is cancelled beforehand, so the texts must be gone without a single step of
        // the loop.
        var end = screen.StopLoading(new CancellationToken(canceled: true));
        Assert.Empty(Texts);
        Assert.True(end.IsCanceled);
    }
}
