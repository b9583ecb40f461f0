using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Notifications;

namespace Tavorin.Zorvik.App.Play;

/// <summary>The one banner over all screens, for whatever people should know without having asked. A new notice replaces the one before.</summary>
public static class AchievementsNotifications
{
    private static readonly PerLoop<Notice> Latest = new(() => new Notice(null));

    /// <summary>Whoever can wait asks <see cref="HasPriorityOverCurrent"/> first.</summary>
    public enum Priority
    {
        SystemUpdate,
        SystemInfo,
        Achievement,
        None,
    }

    public static bool IsDisplaying => Banner is { IsVisible: true };

    private static NotificationView? Banner => Latest.Current.Banner.Exists() ? Latest.Current.Banner : null;

    /// <summary>Only news of an update may take the place of a notice that is there.</summary>
    public static bool HasPriorityOverCurrent(Priority priority) => !IsDisplaying || priority == Priority.SystemUpdate;

    /// <summary>Shows a notice until it is hidden or, if that may be, tapped.</summary>
    public static Notice ShowNotification(string title, string body, bool hideOnPress, Picture? icon)
    {
        Prepare(title, body, icon).Show(hideOnPress);
        return Latest.Current;
    }

    /// <summary>Shows a notice for some seconds, or until it is tapped.</summary>
    public static Notice ShowNotification(string title, string body, float autoHideTime, bool hideOnPress, Picture? icon)
    {
        Prepare(title, body, icon).ShowAndAutoHide(autoHideTime, hideOnPress);
        return Latest.Current;
    }

    /// <summary>Ends when the notice goes. Cancelled, it ends quietly if a tap would have ended it, too.</summary>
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

    /// <summary>Changes the texts of the notice that is there.</summary>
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

    /// <summary>What one caller has shown. Once another notice has taken its place, that is left alone.</summary>
    public sealed class Notice
    {
        internal Notice(NotificationView? banner) => Banner = banner;

        internal NotificationView? Banner { get; }

        internal CancellationTokenSource Replaced { get; } = new();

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
