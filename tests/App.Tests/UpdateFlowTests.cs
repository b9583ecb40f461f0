/*
 * Checks how the app counts down to a planned update, keeps its message in front while one is
 * needed or in progress, and asks the server whether one is needed. The static methods of
 * UpdateFlow run on the test loop, and the tests look at the screen, the log and Told. Flows that
 * go on in the background are started with Forget, while others are run to their end with
 * RunUntilEnd. Updates plays the server, with an answer that each test chooses.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Updates;

namespace Tavorin.Zorvik.App.Tests;

public sealed class UpdateFlowTests : LoopTest
{
    public UpdateFlowTests()
    {
        ViewController.Create();
        FeatureFlags.SetEnabledFlags([]);
    }

    /// <summary>
    /// The result is the time that will be left at the next reminder, not the time to wait for it.
    /// Above 35 minutes it is 10 minutes less, so 35:01 gives 25:01, while 35:00 gives 30:00, 5
    /// less. From 5:01 to 9:59 it is 5:00 sharp, and from 5:00 down one minute less, so 30 seconds
    /// give a moment after the start.
    /// </summary>
    [Theory]
    [InlineData("00:00:30", "-00:00:30")]
    [InlineData("00:05:00", "00:04:00")]
    [InlineData("00:05:01", "00:05:00")]
    [InlineData("00:09:59", "00:05:00")]
    [InlineData("00:10:00", "00:00:00")]
    [InlineData("00:10:01", "00:05:01")]
    [InlineData("00:35:00", "00:30:00")]
    [InlineData("00:35:01", "00:25:01")]
    [InlineData("1.06:00:00", "1.05:50:00")]
    public void The_closer_an_update_the_sooner_comes_the_next_reminder(string left, string next) =>
        Assert.Equal(TimeSpan.Parse(next).TotalMilliseconds, UpdateFlow.CalculateRepeatTimeMilliSeconds(TimeSpan.Parse(left)));

    /// <summary>
    /// From 59:59 the next reminders come at 49:59, 39:59, 29:59 and 24:59, which rounded up reads
    /// 50 40 30 25. With no time left there is none.
    /// </summary>
    [Theory]
    [InlineData("00:59:59", "60 50 40 30 25 20 15 10 5 4 3 2 1")]
    [InlineData("00:07:00", "7 5 4 3 2 1")]
    [InlineData("00:03:00", "3 2 1")]
    [InlineData("00:02:30", "3 2 1")]
    [InlineData("00:00:00", "")]
    public void Reminders_count_down_and_the_last_one_stays_until_the_update_begins(string left, string minutes)
    {
        var start = Clock.UtcNow.UtcDateTime + TimeSpan.Parse(left);
        var reminders = UpdateFlow.PlannedUpdateFlow(new(true, start, ""), default);
        // Looks at the screen once per simulated second and notes the minutes left when a notice
        // appears. Reminders are told apart by the gap between them, so one that stays up is noted
        // once.
        for (var wasThere = false; !reminders.IsCompleted; Loop.Step(1, frame: 0.25))
        {
            var isThere = AchievementsNotifications.IsDisplaying;
            if (isThere && !wasThere)
                Told.Add($"{Math.Ceiling((start - Clock.UtcNow.UtcDateTime).TotalMinutes)}");
            wasThere = isThere;
            // The last notice has to be up in each pass from here on, which leaves it the first
            // two seconds of the last minute to appear.
            if (start - Clock.UtcNow.UtcDateTime < TimeSpan.FromSeconds(58))
                Assert.True(isThere);
        }
        Assert.Equal(minutes, string.Join(' ', Told));
        Assert.False(AchievementsNotifications.IsDisplaying);
        // Passes are a second apart, so the end of the flow is noticed a little late; two seconds
        // allow for that.
        Assert.True(Clock.UtcNow.UtcDateTime - start < TimeSpan.FromSeconds(2));
    }

    [Fact]
    public void A_reminder_counts_whole_hours_and_changes_no_other_notice()
    {
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.PlannedUpdateLogger]);
        using var first = new CancellationTokenSource();
        Remind(TimeSpan.FromHours(30), first.Token);
        Loop.Step(2.1);
        // The 30 hours are shown as hours and not as a day and six hours.
        Assert.Contains(Texts, text => text.Contains("29h, 59m and 58s"));
        // The next reminder is due in ten minutes, or 600 seconds. After one and two seconds 599
        // and 598 remain, which both begin with 59, so two matches mean one line per second.
        Assert.Equal(2, Logged.Count(line => line.StartsWith("[UPDATE LOGGER] Will show again in 59")));

        // The update was postponed. The end of the old countdown doesn't end the new one.
        Remind(TimeSpan.FromHours(40), default);
        first.Cancel();
        Loop.Step(1.1);
        Assert.Contains(Texts, text => text.Contains("39h, 59m and 59s"));

        using var second = new CancellationTokenSource();
        Remind(TimeSpan.FromHours(50), second.Token);
        // The flows for 40 and 50 hours are both still running, and the first has no token to end
        // it. Neither may write over this notice while counting, nor close it when cancelled.
        AchievementsNotifications.ShowNotification("Ten games won", "Well played", hideOnPress: false, icon: null);
        Loop.Step(2);
        second.Cancel();
        Loop.Step(1);
        Assert.Equal(["Ten games won", "Well played"], Texts);

        void Remind(TimeSpan left, CancellationToken ct) =>
            UpdateFlow.PlannedUpdateFlow(new(true, Clock.UtcNow.UtcDateTime + left, ""), ct).Forget();
    }

    [Theory]
    [InlineData(true, "Time for an update")]
    [InlineData(false, "Back soon")]
    public void The_message_about_an_update_comes_back_after_other_dialogs(bool isNeeded, string title)
    {
        var updates = new Updates(_ => Task.FromResult(true));
        // This message is still open when the update begins, so the update's message has to show
        // in spite of it.
        Dialog.ShowMessage("Welcome", "", default).Forget();
        Loop.Step(1);
        using var end = new CancellationTokenSource();
        var block = isNeeded ? UpdateFlow.ExecuteUpdateNeeded(updates, end.Token) : UpdateFlow.ExecuteUpdateInProgress(updates, end.Token);
        Loop.Step(1);
        Assert.Contains(title, Texts);

        // Dialogs can be opened in two ways, and both cover the update's message. It has to return
        // after OK, with the flow still running, or the user would get past it.
        foreach (var interrupt in new Action[]
        {
            () => Dialog.ShowMessage("No connection", "", default).Forget(),
            () => MessageDialogController.ShowMessage("No connection", ""),
        })
        {
            interrupt();
            Loop.Step(1);
            Assert.DoesNotContain(title, Texts);
            Press("OK");
            Loop.Step(1);
            Assert.Contains(title, Texts);
            Assert.False(block.IsCompleted);
        }

        end.Cancel();
        Loop.RunUntilEnd(block, atMostSeconds: 1);
    }

    /// <summary>In the lobby, Escape offers to close the app if nothing else takes it.</summary>
    [Fact]
    public void Escape_ends_the_wait_for_a_slow_server_which_is_asked_again()
    {
        // This older handler writes to Told if Escape reaches it. Told stays empty because the
        // flow's own wait, being newer, takes the key.
        BackHandler.Answer(() => Told.Add("Close Zorvik?"), default).Forget();
        var answer = new TaskCompletionSource<bool>();
        // The task stays open until SetResult, like a server that does not answer. Both flows
        // below wait for this same task.
        var updates = new Updates(_ => answer.Task);
        var first = UpdateFlow.ExecuteUpdateNeeded(updates, default);
        Loop.Step(2);
        Loop.Keys.Press(Key.Escape);
        Loop.Keys.Release(Key.Escape);
        Loop.RunUntilEnd(first, atMostSeconds: 1);
        Assert.Empty(Told);

        // The server is as slow as before, but the user waits for it.
        UpdateFlow.ExecuteUpdateNeeded(updates, default).Forget();
        Loop.Step(2);
        answer.SetResult(true);
        Loop.Step(1);
        Assert.Contains("Time for an update", Texts);
    }

    [Fact]
    public void A_check_that_is_cancelled_lets_the_app_go_on_and_one_that_fails_does_not()
    {
        // A cancelled check is logged and the flow ends normally, while an
        // InvalidOperationException comes out through RunUntilEnd.
        Check(_ => throw new TaskCanceledException());
        Assert.Contains("UpdateFlow cancelled", Logged);
        Assert.Throws<InvalidOperationException>(() => Check(_ => throw new InvalidOperationException()));

        void Check(Func<CancellationToken, Task<bool>> check) => Loop.RunUntilEnd(UpdateFlow.ExecuteUpdateNeeded(new Updates(check), default));
    }

    /// <summary>
    /// Hands the check to the test's delegate. Its events drop their subscribers and
    /// IsUpdateInProgress stays true, so nothing here tells the flow that the update is over and
    /// the test has to end it by its token.
    /// </summary>
    private sealed record Updates(Func<CancellationToken, Task<bool>> Check) : IUpdateService
    {
        public event Action<PlannedUpdateData> OnNewPlannedUpdate { add { } remove { } }

        public event Action<PlannedUpdateData> OnUpdateStarted { add { } remove { } }

        public bool IsUpdateInProgress => true;

        public PlannedUpdateData PlannedUpdateInfo => PlannedUpdateData.None;

        public Task<bool> CheckUpdatedNeeded(CancellationToken ct) => Check(ct);
    }
}
