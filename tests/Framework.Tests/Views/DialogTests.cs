/*
 * Drives dialogs, error messages, toasts, banners and pages of text with taps and keys, and checks
 * the answers, what is on screen and who gets the keys. The constructor creates the view
 * controller and registers an update service, which some tests of errors replace within a scope. A
 * test usually opens a view, steps the loop until it is shown, presses something, and steps again
 * before it reads the task. The lengths of the steps matter: 0.05 s is still within a dialog's
 * coming in, while 0.5 s is enough for it to come or go.
 */
using System.Net;
using System.Numerics;
using System.Security.Authentication;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Nimbrel.Views.Notifications;

namespace Tavorin.Nimbrel.Tests.Views;

public sealed class DialogTests : LoopTest
{
    /// <summary>
    /// Its token goes to most waits, and cancelling it closes the question that was opened with it.
    /// </summary>
    private readonly CancellationTokenSource source = new();

    public DialogTests()
    {
        Loop.Scene.Root.Size = new(1280, 720);
        ViewController.Create();
        DI.Register<IUpdateService>(new EmptyUpdateService());
    }

    [Theory]
    [InlineData("No", false)]
    [InlineData("Yes", true)]
    public void A_question_has_no_first_and_yes_second(string button, bool yes)
    {
        var answer = Dialog.ShowYesNoMessage("Leave?", "Now?", source.Token);
        Loop.Step(0.5);
        // Buttons without a label are left out first, because TextOf needs one.
        Assert.Equal(["No", "Yes"], Seen<Button>().Where(found => found.Object.Find<Label>() is not null).Select(TextOf));
        Press(button);
        // The press alone doesn't complete the task. The answer is there half a second later, when
        // the dialog no longer counts as showing.
        Assert.False(answer.IsCompleted);
        Loop.Step(0.5);
        Assert.Equal(yes, answer.Result.Yes);
        Assert.False(Dialog.IsShowingDialog);
    }

    [Fact]
    public void A_newer_dialog_takes_the_place_of_the_one_on_screen()
    {
        // All three are asked before the loop takes a step. The two that are replaced must end
        // with Cancel and not stay open forever.
        var (first, second, third) = (Ask("first"), Ask("second"), Ask("third"));
        Loop.Step(1);
        Assert.Equal(DialogResult.Cancel, first.Result);
        Assert.Equal(DialogResult.Cancel, second.Result);
        Assert.False(third.IsCompleted);
        Assert.Equal("third", Seen<DialogView>().Single().Object.FindAll<Label>().First().Text);
        Press("OK");
        Loop.Step(0.5);
        Assert.Equal(DialogResult.Ok, third.Result);
    }

    [Fact]
    public void The_first_answer_is_final_even_if_a_new_dialog_comes_while_the_old_one_goes()
    {
        var answer = Dialog.ShowYesNoMessage("Buy?", "Really?", source.Token);
        Loop.Step(0.5);
        Press("Yes");
        // Comes while the first dialog is still going. It would make an unanswered dialog end with
        // Cancel, but the Yes given before has to stand.
        var next = Ask("next");
        Loop.Step(0.5);
        Assert.True(answer.Result.Yes);
        Assert.False(next.IsCompleted);
    }

    [Fact]
    public void A_question_closes_when_its_journey_is_cancelled()
    {
        var answer = Dialog.ShowMessage("Hello", "there", source.Token);
        Loop.Step(0.5);
        source.Cancel();
        // A tenth of a second is enough for the task to end as cancelled, which is not the same as
        // the result Cancel. The view itself needs longer to go, hence the second step.
        Loop.Step(0.1);
        Assert.True(answer.IsCanceled);
        Assert.False(Dialog.IsShowingDialog);
        Loop.Step(0.5);
        Assert.Empty(Seen<DialogView>());
    }

    [Fact]
    public void A_timed_question_answers_by_itself_when_less_than_a_second_is_left()
    {
        var answer = Dialog.ShowTimedYesNoMessage("Still there?", "", TimeSpan.FromSeconds(5), source.Token);
        Loop.Step(1);
        Assert.Contains(Seen<Label>(), label => label.Text == "Closes in 4 s");
        // Now 3.9 s have passed and 1.1 s are left, so it is still open. The next step passes the
        // 4 s mark, and by 4.9 s it has answered with Timeout and gone.
        Loop.Step(2.9);
        Assert.False(answer.IsCompleted);
        Loop.Step(1);
        Assert.Equal(Dialog.TimedResult.Timeout, answer.Result);
        Assert.Empty(Seen<DialogView>());
    }

    [Fact]
    public void A_dialog_takes_an_answer_when_it_is_shown_and_not_deactivated()
    {
        var answer = Dialog.ShowYesNoMessage("Buy?", "Really?", source.Token);
        // The dialog is still coming in, so neither the click nor Enter may count.
        Loop.Step(0.05);
        PressYes();
        Loop.Step(1);
        var view = Seen<DialogView>().Single().View;
        // Even a dialog that is fully shown must ignore both while deactivated. After Reactivate
        // the same presses answer it.
        view.Deactivate();
        PressYes();
        Loop.Step(1);
        Assert.False(answer.IsCompleted);

        view.Reactivate();
        PressYes();
        Loop.Step(1);
        Assert.True(answer.Result.Yes);

        void PressYes()
        {
            Press("Yes");
            // Uses the keys directly, since Press(Key) would step the loop for half a second and
            // let the dialog finish coming in.
            Loop.Keys.Press(Key.Enter);
            Loop.Keys.Release(Key.Enter);
        }
    }

    [Fact]
    public void A_press_in_the_last_moment_of_a_timed_question_counts()
    {
        var answer = Dialog.ShowTimedYesNoMessage("Play?", "", TimeSpan.FromSeconds(5), source.Token);
        // 0.8 s are left, less than the second at which the question answers by itself, yet the
        // task is open and a press still decides it.
        Loop.Step(4.2);
        Assert.False(answer.IsCompleted);
        Press("Yes");
        Loop.Step(1);
        Assert.Equal(Dialog.TimedResult.Yes, answer.Result);
    }

    [Fact]
    public void A_page_that_opens_late_comes_in_beneath_the_open_question()
    {
        var question = Dialog.ShowYesNoMessage("Leave?", "Now?", source.Token);
        Loop.Step(0.5);
        var page = ViewController.Instance!.OpenView<TextView>();
        // This waits for the back key as well, and must still be waiting after the question has
        // taken Escape.
        var back = BackHandler.SelectBack(source.Token);
        Loop.Step(1);
        // What has the lower order lies further back, though the page opened later.
        Assert.True(page.Object.Order < Seen<DialogView>().Single().Object.Order);

        // The back key also goes to the question, not to the page.
        Loop.Keys.Press(Key.Escape);
        Loop.Keys.Release(Key.Escape);
        Loop.Step(1);
        Assert.True(question.Result.No);
        Assert.False(back.IsCompleted);
        Assert.Equal(ViewState.Shown, page.View.State);
    }

    [Fact]
    public void Whatever_opens_later_lies_below_an_open_question_and_gets_no_keys()
    {
        var leave = Dialog.ShowYesNoMessage("Close the app?", "", source.Token);
        Loop.Step(0.5);
        // Store doesn't hide the views beneath it and takes the focus when it shows, so it would
        // get the typed text if the question didn't hold it back.
        var store = ViewController.Instance!.OpenView<Store>();
        Loop.Step(0.5);
        Assert.Same(Seen<DialogView>().Single().View, ViewController.Instance.GetTopView());

        // The page has taken the focus, and gets the keys as soon as nothing lies in front of it.
        Loop.Keys.EnterText("under");
        Press(Key.Escape);
        Assert.True(leave.Result.No);
        Loop.Keys.EnterText("cards");
        // Exactly "cards" proves two things: "under" never reached the field, and the focus was
        // still there once the question had gone.
        Assert.Equal("cards", store.Search.Text);
    }

    [Fact]
    public void Only_the_dialog_in_front_hears_Enter()
    {
        var leave = Dialog.ShowYesNoMessage("Leave the game?", "", source.Token);
        Loop.Step(0.5);
        MessageDialogController.ShowException(new InvalidOperationException("boom"));
        // While it comes in, it takes no answer, and keeps the keys from the question.
        Loop.Step(0.05);
        Loop.Pointer.Tap(Vector2.Zero);
        Press(Key.Enter);
        Assert.Single(Seen<ErrorDialogView>());
        Assert.False(leave.IsCompleted);
        // A tap on the text of the error must not take Enter away from its button.
        Loop.Pointer.Tap(Seen<ErrorDialogView>().Single().Object.Find<Label>()!);
        Press(Key.Enter);
        Assert.Empty(Seen<ErrorDialogView>());
        Assert.False(leave.IsCompleted);
        // The first Enter after the error was shown closed just the error. This one goes to the
        // question and means Yes.
        Press(Key.Enter);
        Assert.True(leave.Result.Yes);
    }

    [Fact]
    public void What_cannot_be_undone_needs_more_than_Enter()
    {
        var erase = Dialog.ShowYesNoWarning("Erase everything?", "", source.Token);
        Loop.Step(0.5);
        Press(Key.Enter);
        Assert.False(erase.IsCompleted);
        // A warning gives Enter no button to press at first. The first Tab goes to No and the
        // second to Yes, so agreeing takes a deliberate choice.
        foreach (var key in new[] { Key.Tab, Key.Tab, Key.Enter })
            Press(key);
        Assert.True(erase.Result.Yes);
    }

    [Fact]
    public void A_page_that_goes_from_beneath_a_question_leaves_it_open()
    {
        var question = Ask("first");
        Loop.Step(0.5);
        var page = ViewController.Instance!.OpenView<TextView>();
        Loop.Step(0.25);
        // The page goes a quarter of a second after it was opened. The question must stay on top
        // and still take the press on OK, without ending early.
        page.View.Close();
        Loop.Step(1);
        Press("OK");
        Loop.Step(1);
        Assert.Equal(DialogResult.Ok, question.Result);
        Assert.Empty(Seen<DialogView>());
    }

    [Fact]
    public void A_press_beside_a_question_is_told_each_time_and_closes_nothing()
    {
        var dialog = ViewController.Instance!.OpenView<DialogView>();
        dialog.SetData(DialogData.Create().WithTitle("Sure?").AndChoiceButtons(new ButtonInfo()));
        Loop.Step(0.5);
        // Each SelectResult waits for one press. Two rounds show that a press beside the buttons
        // gives Other again and again, and that the dialog stays shown, as nothing here closes it
        // on an answer.
        for (var i = 0; i < 2; i++)
        {
            var press = dialog.SelectResult(source.Token);
            Assert.False(press.IsCompleted);
            // 600 to the left and 300 up is still on the screen of 1280 by 720, but beside the
            // dialog.
            Loop.Pointer.Tap(dialog.Object.WorldPosition + new Vector2(-600, 300));
            Assert.Equal(DialogResult.Other, Loop.RunUntilEnd(press));
        }
        Assert.Equal(ViewState.Shown, dialog.View.State);
    }

    [Fact]
    public void The_keys_do_not_reach_the_page_behind_a_dialog()
    {
        var page = new SceneObject("page", Loop.Scene.Root).With(Elements.Button("Pay"));
        page.Add(new Canvas());
        page.MoveToBack();
        page.Find<Button>()!.Clicked += () => Told.Add("paid");
        // Puts the focus on "Pay", so that the next Enter would pay if the dialog let it through.
        Loop.Keys.Press(Key.Tab);
        MessageDialogController.ShowBlockingMessage("Back soon", "");
        Loop.Step(0.5);
        Loop.Keys.Press(Key.Enter);
        Loop.Keys.Press(Key.Tab);
        // The blocking message offers nothing to focus, so Tab must find nothing, not even on the
        // page behind it.
        Assert.Null(Loop.Keys.Focus);

        Ask("Sure?");
        Loop.Step(0.5);
        Loop.Keys.Press(Key.Tab);
        // Tab stays within the dialog in front and finds its one button.
        Assert.Equal("OK", TextOf((Button)Loop.Keys.Focus!));
        Assert.Empty(Told);

        Loop.Keys.Press(Key.Enter);
        Loop.Step(0.5);
        // With the last dialog gone, the focus returns to the button that had it before the first
        // one came.
        Assert.Equal("Pay", TextOf((Button)Loop.Keys.Focus!));
    }

    [Theory]
    [InlineData(Key.Enter, "there")]
    [InlineData(Key.Escape, null)]
    public void A_text_is_given_by_Enter_and_refused_by_Escape(Key key, string? given)
    {
        var dialog = ViewController.Instance!.OpenView<InputFieldView>();
        dialog.SetData(new("Where to?", "", "Go", "Link"));
        // Who presses the field before the dialog is shown completely can type, too.
        Loop.Step(0.05);
        Loop.Pointer.Tap(dialog.Object.Find<TextField>()!);
        Loop.Step(0.5);
        Loop.Keys.EnterText("there");
        // Both waits run at once, and a key may end just one of them: Enter the text, Escape the
        // refusal.
        var (text, cancel) = (dialog.Select(source.Token), dialog.SelectCancel(source.Token));
        Loop.Keys.Press(key);
        Loop.Keys.Release(key);
        Loop.Step(0.1);
        Assert.Equal(given is null, cancel.IsCompleted);
        Assert.Equal(given, text.IsCompleted ? text.Result : null);
    }

    [Fact]
    public void A_banner_goes_by_itself_or_at_once_but_not_twice_and_lets_presses_through_that_do_not_hide_it()
    {
        // Fills the screen behind the banner, so each tap that the banner lets through is noted.
        new SceneObject("page", Loop.Scene.Root) { Order = -1 }.Fill().AsButton(() => Told.Add("behind"));
        var banner = ViewController.Instance!.OpenView<NotificationView>();
        banner.SetData("First win!", "You earned 50 coins.");
        banner.ShowAndAutoHide(3, hideOnPress: false);
        Assert.Equal(1, Loop.Sound.VoiceCount);
        Loop.Step(2.9);
        // After 2.9 of the 3 seconds the banner is still up. As it doesn't hide on a press, the
        // tap goes through to the page.
        Loop.Pointer.Tap(Seen<ClickZone>().Single());
        Assert.True(banner.IsVisible);
        Assert.Equal(["behind"], Told);
        Loop.Step(0.2);
        Assert.False(banner.IsVisible);

        Loop.Step(1);
        banner.ShowAndAutoHide(3, hideOnPress: false);
        Loop.Step(1);
        banner.HideInstant();
        // Shown anew without a time limit. The hiding planned for the second showing falls due
        // within the next step, and must not take this banner away.
        banner.Show(hideOnPress: true);
        Loop.Step(3);
        Assert.True(banner.IsVisible);
        Loop.Pointer.Tap(Seen<ClickZone>().Single());
        Assert.False(banner.IsVisible);
        // The tap that hid the banner was used up by it and didn't reach the page as well.
        Assert.Single(Told);
    }

    [Fact]
    public void A_banner_lies_in_front_of_what_has_opened_since_the_last_one()
    {
        var banner = ViewController.Instance!.OpenView<NotificationView>();
        ViewController.Instance!.OpenView<TextView>(page => page.View.AlwaysOnTop = true);
        // The last child lies in front. The page that stays on top has pushed the banner from that
        // place, and Show must bring it back.
        Assert.NotSame(banner.Object, banner.Object.Parent!.Children[^1]);
        banner.Show(hideOnPress: true);
        Assert.Same(banner.Object, banner.Object.Parent!.Children[^1]);
    }

    [Fact]
    public void A_banner_makes_way_when_a_table_opens_under_it()
    {
        var banner = ViewController.Instance!.OpenView<NotificationView>();
        banner.ShowAndAutoHide(3, hideOnPress: true);
        Loop.Step(1);
        Assert.Equal((false, false), Place());

        // The banner is on screen already, so it has to move when the page asks for another place.
        var table = ViewController.Instance!.OpenView<TextView>(page => page.View.NoticePlace = Align.Upper);
        Loop.Step(1);
        Assert.True(Place().IsAbove);

        table.View.Close();
        Loop.Step(0.5);
        Assert.Equal((false, false), Place());
        // 3.5 s after it was shown the banner is gone: the moves there and back don't start its 3
        // seconds again.
        Loop.Step(1);
        Assert.False(banner.IsVisible);

        ViewController.Instance!.OpenView<TextView>(page => page.View.NoticePlace = Align.LowerRight);
        banner.Show(hideOnPress: true);
        Loop.Step(1);
        Assert.Equal((false, true), Place());

        (bool IsAbove, bool IsAtRight) Place()
        {
            var position = banner.Object.Find<ClickZone>()!.Object.WorldPosition;
            return (position.Y > Loop.Scene.Root.Height / 2, position.X > Loop.Scene.Root.Width / 2);
        }
    }

    [Fact]
    public void Each_toast_stays_for_two_seconds_unless_a_newer_one_takes_its_place()
    {
        Dialog.Toast("one");
        Loop.Step(1.5);
        Dialog.Toast("two");
        // The first toast would have had 0.2 s left, but just one may be on screen.
        Loop.Step(0.3);
        Assert.Single(Seen<ToastView>());
        // "two" is now 1.9 s old and must still be there, though the time of "one" ran out
        // meanwhile. Half a second later it is gone.
        Loop.Step(1.6);
        Assert.True(Dialog.IsShowingToast);
        Assert.Equal("two", Seen<ToastView>().Single().Object.Find<Label>()!.Text);
        Loop.Step(0.5);
        Assert.False(Dialog.IsShowingToast);
        Assert.Empty(Seen<ToastView>());
    }

    [Fact]
    public void Escape_takes_the_way_out_and_Enter_the_main_button()
    {
        var stays = Ask("one");
        Loop.Step(0.5);
        Loop.Keys.Press(Key.Enter);
        Loop.Step(0.5);
        Assert.Equal(DialogResult.Ok, stays.Result);

        var leave = Dialog.ShowYesNoMessage("Leave?", "", source.Token);
        Loop.Step(0.5);
        Loop.Keys.Press(Key.Escape);
        Loop.Keys.Release(Key.Escape);
        Loop.Step(0.5);
        Assert.True(leave.Result.No);

        // A message with a single button closes with both keys, also after a press beside it and one on its text.
        foreach (var key in new[] { Key.Escape, Key.Enter })
        {
            var read = Dialog.ShowMessage("It is late", "Good night.", source.Token);
            Loop.Step(0.5);
            // A tap in the corner of the screen and one on the text must neither close the message
            // nor keep the keys from it.
            Loop.Pointer.Tap(new Vector2(5, 5));
            Loop.Pointer.Tap(Seen<DialogView>().Single().Object.Find<Label>()!);
            Loop.Keys.Press(key);
            Loop.Keys.Release(key);
            Loop.Step(0.5);
            Assert.True(read.IsCompletedSuccessfully);
        }
    }

    [Fact]
    public void Escape_never_agrees()
    {
        // Escape picks the button that refuses, here the third one with Cancel, and not the only
        // option.
        var buy = MessageDialogController.Ask(DialogData.Create().WithTitle("Buy?")
            .AndOptionButtons(new ButtonInfo("Buy", DialogResult.Yes)).AndTertiaryButton("Not now", DialogResult.Cancel));
        Escape();
        Assert.Equal(DialogResult.Cancel, buy.Result);

        // Both options lead somewhere and none refuses, so Escape has nothing to choose and the
        // dialog stays.
        var choose = MessageDialogController.Ask(DialogData.Create().WithTitle("Where to?")
            .AndOptionButtons(new ButtonInfo("Here", DialogResult.Yes), new ButtonInfo("There", DialogResult.Continue)));
        Escape();
        Assert.False(choose.IsCompleted);

        // A single button isn't enough for Escape, because pressing this one does something. Only
        // with IsOnlyToRead may Escape close the picture.
        var picture = ImageDialogData.Create(Engine.Drawing.Picture.Draw(2, 1, _ => { })).AndSingleButton("Show me", DialogResult.Ok);
        var follow = Dialog.Show(picture, source.Token);
        Escape();
        Assert.False(follow.IsCompleted);
        var read = Dialog.Show(picture with { IsOnlyToRead = true }, source.Token);
        Escape();
        Assert.True(read.IsCompletedSuccessfully);

        void Escape()
        {
            Loop.Step(0.5);
            Press(Key.Escape);
        }
    }

    [Theory]
    [InlineData(0.1)]
    [InlineData(0.25)]
    public void A_second_click_on_a_dialog_that_goes_does_not_press_the_page_behind(double later)
    {
        var page = new SceneObject("page", Loop.Scene.Root) { Order = -1 }.Fill().AsButton(() => Told.Add("behind"));
        Ask("Sure?").Forget();
        Loop.Step(0.5);
        // Kept for the second tap, when the dialog is on its way out. That tap must hit the same
        // spot, as a double click would.
        var place = FindButton("OK")!.Object.WorldPosition;
        Loop.Pointer.Tap(place);
        Loop.Step(later);
        Loop.Pointer.Tap(place);
        Loop.Step(1);
        Assert.Empty(Told);
        // Once the dialog has gone completely, the page gets its presses again.
        Loop.Pointer.Tap(page);
        Assert.Equal(["behind"], Told);
    }

    [Fact]
    public void Closing_a_page_of_text_ends_the_wait_for_its_links()
    {
        var page = ViewController.Instance!.OpenView<TextView>();
        var link = page.SelectLink(CancellationToken.None);
        Loop.Step(0.5);
        page.View.Close();
        Loop.Step(0.5);
        // Closing the page cancels the wait. A token cancelled by the caller ends the same wait
        // with null instead.
        Assert.True(link.IsCanceled);
    }

    /// <summary>
    /// Known codes have a title of their own. An unknown code and a missing one both fall back on
    /// the general title.
    /// </summary>
    [Theory]
    [InlineData("CONNECTION_ERROR", "No connection")]
    [InlineData("WRONG_CREDENTIALS", "That didn’t match")]
    [InlineData("never heard of", "Sorry about that")]
    [InlineData(null, "Sorry about that")]
    public void A_failure_of_the_backend_is_told_in_its_own_words_if_there_are_any(string? error, string title)
    {
        DialogResult? answer = null;
        MessageDialogController.ShowException(
            new ApiException(409, "Error calling Login: ", new ServiceExceptionDTO(error)), result => answer = result);
        Loop.Step(0.5);
        Assert.Equal(title, Seen<ErrorDialogView>().Single().Object.FindAll<Label>().First().Text);
        Press("OK");
        Loop.Step(0.5);
        // The result reaches the callback after the press on OK, not when the error is shown.
        Assert.Equal(DialogResult.Ok, answer);
    }

    [Fact]
    public void A_known_reply_has_its_own_message_and_any_other_the_general_one()
    {
        MessageDialogController.ShowException(new ApiException(403, """Error calling Join: {"error":"Forbidden"}"""));
        Loop.Step(0.5);
        // This reply gets an ordinary dialog, so the title is looked for in DialogView and not in
        // ErrorDialogView.
        Assert.Equal("This room has moved on", Seen<DialogView>().Single().Object.FindAll<Label>().First().Text);

        MessageDialogController.ShowException(new InvalidOperationException("boom"), isFatal: true);
        Loop.Step(0.5);
        var error = Seen<ErrorDialogView>().Single();
        // After a fatal error there must be no active button to go on with. One that is present
        // but inactive is allowed.
        Assert.DoesNotContain(error.Object.FindAll<Button>(), button => button.Object.Name == "btn.continue" && button.IsActive);
    }

    /// <summary>
    /// No status at all means that no answer came. 502 and 504 come from a proxy that can't reach
    /// the backend, so they count as no connection, while 500 comes from the backend itself.
    /// </summary>
    public static TheoryData<HttpRequestException, string> FailedRequests => new()
    {
        { new HttpRequestException("No answer"), "No connection" },
        { new UntrustedServerException(null, new AuthenticationException()), "This connection isn’t safe" },
        { new HttpRequestException("A proxy can't reach the backend", null, HttpStatusCode.BadGateway), "No connection" },
        { new HttpRequestException("A proxy has waited in vain", null, HttpStatusCode.GatewayTimeout), "No connection" },
        { new HttpRequestException("The backend has failed", null, HttpStatusCode.InternalServerError), "Sorry about that" },
    };

    [Theory]
    [MemberData(nameof(FailedRequests))]
    public void A_lost_connection_is_told_apart_from_a_backend_in_trouble(HttpRequestException failure, string title)
    {
        // The registration below holds within this scope. That service throws when it is asked for
        // updates, which would spoil the expected title.
        using var scope = DI.StartScope("test");
        // It isn't asked about updates while it is away.
        if (failure.StatusCode != HttpStatusCode.InternalServerError)
            DI.Register<IUpdateService>(new BrokenUpdateService(isUpdateInProgress: false), scope);
        MessageDialogController.ShowException(failure);
        Loop.Step(0.5);
        Assert.Equal(title, Seen<ErrorDialogView>().Single().Object.FindAll<Label>().First().Text);
    }

    [Fact]
    public void An_error_is_shown_even_if_the_backend_has_frozen()
    {
        using var scope = DI.StartScope("test");
        // The task of this source never ends, so the question about updates stays without an
        // answer.
        DI.Register<IUpdateService>(new BrokenUpdateService(isUpdateInProgress: false) { Check = new TaskCompletionSource<bool>().Task }, scope);
        MessageDialogController.ShowException(new InvalidOperationException("boom"));
        Loop.Step(1);
        Assert.Single(Seen<LoaderView>());
        // After one second the loader was still waiting. By five seconds the wait must have been
        // given up, with the error in the loader's place.
        Loop.Step(4);
        Assert.Single(Seen<ErrorDialogView>());
        Assert.Empty(Seen<LoaderView>());
    }

    [Fact]
    public void If_showing_an_error_fails_the_general_message_is_shown()
    {
        using var scope = DI.StartScope("test");
        // With null even the look at IsUpdateInProgress throws, so the handling of the error fails
        // itself.
        DI.Register<IUpdateService>(new BrokenUpdateService(null), scope);
        MessageDialogController.ShowException(new InvalidOperationException("boom"));
        Loop.Step(0.5);
        Assert.Single(Seen<ErrorDialogView>());
    }

    [Fact]
    public void A_second_press_on_a_dialog_that_goes_changes_nothing()
    {
        var answers = new List<DialogResult>();
        MessageDialogController.ShowOkCancelMessage("Sure?", "", answers.Add);
        Loop.Step(0.5);
        Press("Cancel");
        // No step lies between the two presses, so the dialog is still there for the second. The
        // callback must run once, with the first answer.
        Press("OK");
        Loop.Step(1);
        Assert.Equal([DialogResult.Cancel], answers);
    }

    /// <summary>
    /// Presses and releases a key, then gives the views half a second to come or go. Tests that
    /// must act within that time use Loop.Keys instead.
    /// </summary>
    private void Press(Key key)
    {
        Loop.Keys.Press(key);
        Loop.Keys.Release(key);
        Loop.Step(0.5);
    }

    /// <summary>
    /// Fails for a button without a label.
    /// </summary>
    private static string TextOf(Button button) => button.Object.Find<Label>()!.Text;

    /// <summary>
    /// Asks with a single default button, which reads "OK" and answers Ok.
    /// </summary>
    private static Task<DialogResult> Ask(string title) => MessageDialogController.Ask(
        DialogData.Create().WithTitle(title).AndChoiceButtons(new ButtonInfo()));

    /// <summary>A page that hides nothing, with a field that has the focus.</summary>
    private sealed class Store : Screen
    {
        public TextField Search { get; } = Elements.Field();

        protected override SceneObject Build() => Elements.Layer().With(Search);

        protected override void Configure(View view) => view.DisableViewsUnderneath = false;

        protected override void Created()
        {
            base.Created();
            // The focus is taken when the view shows, and not while it is built, so it competes
            // with a dialog that is already open.
            View.OnVisualShow += () => GameLoop.Current.Keys.SetFocus(Search);
        }
    }

    /// <summary>
    /// Fails on purpose in one of two places: with null IsUpdateInProgress throws, and without a
    /// Check the question about updates does. A Check that never ends plays a frozen backend.
    /// </summary>
    private sealed class BrokenUpdateService(bool? isUpdateInProgress) : IUpdateService
    {
        public Task<bool>? Check { get; init; }

        /// <summary>
        /// The events are never raised, so the accessors simply drop the handlers.
        /// </summary>
        public event Action<PlannedUpdateData> OnNewPlannedUpdate { add { } remove { } }

        public event Action<PlannedUpdateData> OnUpdateStarted { add { } remove { } }

        public PlannedUpdateData PlannedUpdateInfo => PlannedUpdateData.None;

        public bool IsUpdateInProgress => isUpdateInProgress ?? throw new InvalidOperationException("broken");

        public Task<bool> CheckUpdatedNeeded(CancellationToken ct) => Check ?? throw new InvalidOperationException("broken");
    }
}
