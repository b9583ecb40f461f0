using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Play;

namespace Tavorin.Zorvik.App.Links;

/// <summary>
/// Decides what happens to a link that comes in while the app runs. Either it cancels what the user is doing, so that the app
/// can follow the link, or the link is refused. Each pass of the app has one of these, and runs on its token.
/// </summary>
/// <param name="links">Receives the links.</param>
/// <param name="ct">Ends the pass when it is cancelled, also without a link.</param>
public sealed class DeepLinkingCts(DeepLinkingManager links, CancellationToken ct) : IDisposable
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<DeepLinkingCts>();
    private static readonly PerLoop<List<Held>> Holds = new(() => []);

    private readonly CancellationTokenSource cts = CancellationTokenSource.CreateLinkedTokenSource(ct);
    private bool isSubscribed;

    public enum Control
    {
        /// <summary>The user is busy, so links are refused.</summary>
        None,

        /// <summary>The user is asked whether to follow a link.</summary>
        RequestPermission,

        /// <summary>A link is followed at once.</summary>
        Force,
    }

    /// <summary>What happens to links now. The newest hold decides; without any, links are refused.</summary>
    public static Control ControlType => Holds.Current is [.., var newest] ? newest.Control : Control.None;

    public CancellationToken Token => cts.Token;

    /// <summary>
    /// Sets what happens to links until the result is disposed. Holds can end in
    /// any order, since the loser of a race may end after the winner has gone on.
    /// </summary>
    public static IDisposable Hold(Control control)
    {
        var hold = new Held(control);
        Holds.Current.Add(hold);
        Logger.Info($"Control type changed to {control}");
        return hold;
    }

    /// <summary>Ends the pass.</summary>
    public void Cancel() => cts.Cancel();

    public void Subscribe()
    {
        Unsubscribe();
        links.OnNewLatestDeepLink += Decide;
        isSubscribed = true;
    }

    public void Unsubscribe()
    {
        links.OnNewLatestDeepLink -= Decide;
        isSubscribed = false;
    }

    public void Dispose()
    {
        Unsubscribe();
        cts.Dispose();
    }

    private void Decide()
    {
        Logger.Info("OnNewLatestDeepLink invoked");
        if (!links.HasLatestDeepLink || cts.IsCancellationRequested)
        {
            Logger.Info("No new link found or flows are currently cancelling. Nothing will happen with deep link.");
            return;
        }
        Logger.Info("OnNewLatestDeepLink has a latest deep link");
        switch (ControlType)
        {
            case Control.Force:
                Logger.Info("Forcing cancel now");
                cts.Cancel();
                break;
            case Control.RequestPermission:
                Logger.Info("Will request permission first.");
                Ask().Forget();
                break;
            default:
                links.ConsumeLatestDeepLink();
                TurnDown();
                break;
        }
    }

    private async Task Ask()
    {
        if (Dialog.IsShowingDialog)
        {
            Logger.Info("Dialog already open, automatically denied permission.");
            links.ConsumeLatestDeepLink();
            return;
        }
        var isAllowed = false;
        try
        {
            isAllowed = (await Dialog.ShowYesNoMessage(
                "Are you sure?",
                "Are you sure you want to continue with this deeplink? You will be removed from your current activity.",
                Token)).Yes;
        }
        catch (OperationCanceledException)
        {
            // The dialog was closed without an answer, or the pass has ended.
        }
        // If the pass has ended, the next one follows the link.
        if (!isSubscribed || cts.IsCancellationRequested)
            return;
        if (isAllowed)
        {
            Logger.Info("User granted permission, will cancel now");
            cts.Cancel();
        }
        else
        {
            Logger.Info("User denied permission");
            links.ConsumeLatestDeepLink();
        }
    }

    private void TurnDown()
    {
        const string Texts = "friend_referral.not_available.";
        if (!AchievementsNotifications.HasPriorityOverCurrent(AchievementsNotifications.Priority.SystemInfo))
        {
            Logger.Info("Not allowed to cancel, already displaying achievement notification");
            return;
        }
        Logger.Info("Not allowed to cancel, will show popup (achievement notification)");
        AchievementsNotifications.Inform((Texts + "title").Localise(), (Texts + "body").Localise(), seconds: 3);
    }

    private sealed class Held(Control control) : IDisposable
    {
        public Control Control => control;

        public void Dispose()
        {
            if (Holds.Current.Remove(this))
                Logger.Info($"Control type changed to {ControlType}");
        }
    }
}
