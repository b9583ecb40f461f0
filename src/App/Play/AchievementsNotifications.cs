using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Notifications;
using Tavorin.Zorvik.App.Messages;

namespace Tavorin.Zorvik.App.Play;

/// <summary>The banner over all screens, for news that the user hasn't asked for. A new notice replaces the one before.</summary>
public static class AchievementsNotifications
{
    private static readonly PerLoop<Notice> Latest = new(() => new Notice(null));
    private static readonly Picture InfoIcon = NoticeIcon.Of(Icons.Info, Theme.OtherTeam);

    /// <summary>If a notice can wait, the caller asks <see cref="HasPriorityOverCurrent"/> first.</summary>
    public enum Priority
    {
        SystemUpdate,
        SystemInfo,
        Achievement,
        None,
    }

    public static bool IsDisplaying => Banner is { IsVisible: true };

    private static NotificationView? Banner => Latest.Current.Banner.Exists() ? Latest.Current.Banner : null;

    /// <summary>Whether a notice may be shown now. Only one about an update may replace another.</summary>
    public static bool HasPriorityOverCurrent(Priority priority) => !IsDisplaying || priority == Priority.SystemUpdate;

    /// <summary>Tells the user something about the app itself, for some seconds or until a tap.</summary>
    public static Notice Inform(string title, string body, float seconds) =>
        ShowNotification(title, body, seconds, hideOnPress: true, InfoIcon);

    /// <summary>Shows a notice until it is hidden or, if <paramref name="hideOnPress"/> allows it, tapped.</summary>
    public static Notice ShowNotification(string title, string body, bool hideOnPress, Picture? icon)
    {
        Prepare(title, body, icon).Show(hideOnPress);
        return Latest.Current;
    }

    /// <summary>Shows a notice for some seconds or, if <paramref name="hideOnPress"/> allows it, until it is tapped.</summary>
    public static Notice ShowNotification(string title, string body, float autoHideTime, bool hideOnPress, Picture? icon)
    {
        Prepare(title, body, icon).ShowAndAutoHide(autoHideTime, hideOnPress);
        return Latest.Current;
    }

    /// <summary>Shows a notice, and ends when it is gone. If a tap can hide the notice, a cancellation throws no exception.</summary>
    public static async Task ShowNotification(
        string title, string body, float autoHideTime, bool hideOnPress, Picture? icon, CancellationToken ct)
    {
        var banner = Prepare(title, body, icon);
        banner.Show(hideOnPress: false);
        var notice = Latest.Current;
        using var end = CancellationTokenSource.CreateLinkedTokenSource(ct, notice.Replaced.Token);
        var waits = AsyncFlow.Together().Add(token => Clock.FrameDelay(autoHideTime, token));
        await (hideOnPress ? waits.Add(banner.SelectBackground) : waits).AwaitAny(end.Token);
        notice.Hide();
        if (!hideOnPress)
            ct.ThrowIfCancellationRequested();
    }

    /// <summary>Changes the texts of the notice that is shown.</summary>
    public static void UpdateText(string title, string body) => Banner?.UpdateText(title, body);

    public static void HideAllNotifications() => Banner?.Hide();

    private static NotificationView Prepare(string title, string body, Picture? icon)
    {
        var banner = Banner ?? ViewController.Instance!.OpenView<NotificationView>();
        var before = Latest.Current;
        Latest.Current = new Notice(banner);
        before.Replaced.Cancel();
        banner.HideInstant();
        banner.SetData(title, body, icon);
        return banner;
    }

    /// <summary>The notice that a caller has shown. After another notice has replaced it, these methods do nothing.</summary>
    public sealed class Notice
    {
        internal Notice(NotificationView? banner) => Banner = banner;

        internal NotificationView? Banner { get; }

        internal CancellationTokenSource Replaced { get; } = new();

        public bool IsShown => Latest.Current == this && IsDisplaying;

        public bool WasReplaced => Latest.Current != this;

        /// <summary>Whether the user has hidden the notice with a press.</summary>
        public bool WasPressed => Latest.Current == this && Banner is { WasPressed: true };

        public void UpdateText(string title, string body)
        {
            if (Latest.Current == this)
                AchievementsNotifications.UpdateText(title, body);
        }

        public void Hide()
        {
            if (Latest.Current == this)
                HideAllNotifications();
        }
    }
}
