using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Play;
using EngineLog = Tavorin.Nimbrel.Engine.Log;

namespace Tavorin.Zorvik.App.Updates;

/// <summary>Tells the user of updates of the app and of the server.</summary>
public static class UpdateFlow
{
    private const string Planned = "update_planned.";

    private const float ReminderSeconds = 5;

    private static readonly TimeSpan LastMinute = TimeSpan.FromMinutes(1);
    private static readonly Picture UpdateIcon = NoticeIcon.Of(Icons.Clock, Theme.OwnTeam);

    /// <summary>Warns the user before a game if an update of the server is planned. Ends when the user has closed the message.</summary>
    public static async Task WarnOfPlannedUpdate(IUpdateService updates, CancellationToken ct)
    {
        if (updates.PlannedUpdateInfo is not { IsUpdatePlanned: true } update)
            return;
        var time = Format($"{Planned}time".Localise(), TimeUntil(update));
        await Dialog.ShowMessage($"{Planned}message.title".Localise(), $"{Planned}message.body_timer".LocaliseAndFormat(time), ct);
    }

    /// <summary>If the backend no longer works with this version of the app, this blocks the app until the token is cancelled.</summary>
    public static async Task ExecuteUpdateNeeded(IUpdateService updates, CancellationToken ct)
    {
        try
        {
            var isNeeded = updates.CheckUpdatedNeeded(ct);
            // If the answer doesn't come in time, or the user presses Escape, the app goes on, and asks again the next time.
            await AsyncFlow.Branch().AddBranch(end => Patience.Cover(isNeeded, end)).AddBranch(BackHandler.SelectBack).Await(ct);
            if (isNeeded.IsCompleted && await isNeeded)
                await ShowUpdateMessage(ct);
        }
        catch (OperationCanceledException)
        {
            EngineLog.Info("UpdateFlow cancelled");
        }
    }

    /// <summary>While the server is being updated, this blocks the app until the token is cancelled.</summary>
    public static async Task ExecuteUpdateInProgress(IUpdateService updates, CancellationToken ct)
    {
        if (updates.IsUpdateInProgress)
            await ShowUpdateInProgressMessage(ct);
    }

    public static Task ShowUpdateInProgressMessage(CancellationToken ct) => Dialog.Block(
        "exception.update_in_progress.title".Localise(), "exception.update_in_progress.body".Localise(), ct);

    /// <summary>
    /// Reminds the user of a planned update of the server: more often as it gets
    /// closer, and all through the last minute. Ends when the update begins.
    /// </summary>
    public static async Task PlannedUpdateFlow(PlannedUpdateData? data, CancellationToken ct)
    {
        if (data is not { IsUpdatePlanned: true })
        {
            Log(data is null ? "New planned update but data was null" : "New update data, but no update currently planned!");
            return;
        }
        var left = TimeUntil(data);
        var (title, body) = Texts("{0}h, {1}m and {2}s");
        var reminder = AchievementsNotifications.ShowNotification(title, body, ReminderSeconds, hideOnPress: true, UpdateIcon);
        try
        {
            var repeatAt = NextReminder();
            while (left > TimeSpan.Zero)
            {
                if (left.TotalMilliseconds <= repeatAt)
                {
                    var isLast = left <= LastMinute;
                    reminder = isLast
                        ? AchievementsNotifications.ShowNotification(title, body, hideOnPress: false, UpdateIcon)
                        : AchievementsNotifications.ShowNotification(title, body, ReminderSeconds, hideOnPress: true, UpdateIcon);
                    repeatAt = isLast ? double.MinValue : NextReminder();
                }
                await Clock.FrameDelay(1, ct);
                left = TimeUntil(data);
                (title, body) = Texts($"{Planned}time".Localise());
                reminder.UpdateText(title, body);
                Log($"Will show again in {left.TotalMilliseconds - repeatAt} ms");
            }
        }
        finally
        {
            reminder.Hide();
        }

        // The minutes are counted from the start of the app, so the next reminder might come late in the last one.
        double NextReminder() => Math.Max(CalculateRepeatTimeMilliSeconds(left), LastMinute.TotalMilliseconds);

        (string Title, string Body) Texts(string timeFormat) =>
            ($"{Planned}notification.title".Localise(), $"{Planned}notification.body".LocaliseAndFormat(Format(timeFormat, left)));
    }

    /// <summary>How much time will be left at the next reminder, if this much is left now.</summary>
    public static double CalculateRepeatTimeMilliSeconds(TimeSpan timeSpan)
    {
        var next = timeSpan.TotalMinutes switch
        {
            <= 5 => timeSpan - TimeSpan.FromMinutes(1),
            < 10 => TimeSpan.FromMinutes(5),
            > 10 and <= 35 => timeSpan - TimeSpan.FromMinutes(5),
            _ => timeSpan - TimeSpan.FromMinutes(10),
        };
        return next.TotalMilliseconds;
    }

    /// <summary>Logs what the reminders of an update do, if the feature flag for it is on.</summary>
    public static void Log(string msg)
    {
        if (FeatureFlags.Enabled(FeatureFlagsConstants.PlannedUpdateLogger))
            EngineLog.Info($"[UPDATE LOGGER] {msg}");
    }

    private static Task ShowUpdateMessage(CancellationToken ct) => Dialog.Block(
        "bootstrap.update_required.title".Localise(), "bootstrap.update_required.message".LocaliseAndFormat(AppVersion.Text), ct);

    private static TimeSpan TimeUntil(PlannedUpdateData update)
    {
        var left = update.UpdateStartUtcTime - Clock.UtcNow.UtcDateTime;
        return left > TimeSpan.Zero ? left : TimeSpan.Zero;
    }

    private static string Format(string timeFormat, TimeSpan left) =>
        string.Format(CultureInfo.InvariantCulture, timeFormat, (int)left.TotalHours, left.Minutes, left.Seconds);
}
