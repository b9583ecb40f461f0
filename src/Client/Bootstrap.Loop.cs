using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Tour;

namespace Tavorin.Zorvik.Client;

/// <content>
/// What people do with the app, again and again: they sign in, read the news, and come to the lobby and from there to a table. Each pass has a
/// scope of its own for what belongs to the user, and ends where a link leads elsewhere.
/// </content>
internal sealed partial class Bootstrap
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<DeepLinkingCts>();

    /// <summary>Where the first pass begins; null if no link has started the app, and from then on.</summary>
    private Link? startLink;

    /// <summary>Ends with the app. Once the backend is being updated, there is nothing to do but to wait.</summary>
    public async Task Execute(CancellationToken ct)
    {
        using var loop = CancellationTokenSource.CreateLinkedTokenSource(ct);
        var reminders = new CancellationTokenSource();
        OnUpdatePlanned(Updates.PlannedUpdateInfo);
        Updates.OnNewPlannedUpdate += OnUpdatePlanned;
        Updates.OnUpdateStarted += OnUpdateStarted;
        try
        {
            await UpdateFlow.ExecuteUpdateInProgress(ct);
            await AppLoop(loop.Token);
        }
        catch (OperationCanceledException) when (loop.IsCancellationRequested)
        {
            // The update has begun, or the app ends.
        }
        finally
        {
            Updates.OnNewPlannedUpdate -= OnUpdatePlanned;
            Updates.OnUpdateStarted -= OnUpdateStarted;
            reminders.Cancel();
        }
        // By now the backend may be gone, and with it the news of the update.
        await UpdateFlow.ShowUpdateInProgressMessage(ct);

        void OnUpdatePlanned(PlannedUpdateData update)
        {
            reminders.Cancel();
            reminders = CancellationTokenSource.CreateLinkedTokenSource(ct);
            UpdateFlow.PlannedUpdateFlow(update, reminders.Token).Forget();
        }

        void OnUpdateStarted(PlannedUpdateData update)
        {
            // The gatekeeper may have switched off since then that updates stop anybody.
            if (!Updates.IsUpdateInProgress)
                return;
            UpdateFlow.Log("The update has started! Quit everything now and close the app!");
            loop.Cancel();
        }
    }

    private async Task AppLoop(CancellationToken ct)
    {
        var links = DI.Get<DeepLinkingManager>();
        startLink = links.GetValidStartAppLink().Link;
        if (links.GetValidLatestAppLink() == links.GetValidStartAppLink())
        {
            Logger.Info("StartDeepLink and LatestDeepLink were the same, consuming latest (SHOULD ALWAYS HAPPEN AFTER APP START)");
            links.ConsumeLatestDeepLink();
        }
        if (Users.UserProfile is { IsGuest: true } && !FeatureFlags.Enabled(FeatureFlagsConstants.GuestAutoLogin))
            await Users.Logout();
        await AsyncUtil.Repeat(Pass, ct);
    }

    private async Task Pass(CancellationToken ct)
    {
        try
        {
            using var scope = DI.StartScope("AppFlow");
            UserServices.Register(scope);
            DI.Get<ViewController>().OpenBackground().SetDefaultBackground();
            await (await connection.IsStillOnline(ct) ? AppFlow(scope, ct) : PlayOffline(ct));
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The next pass begins where a link leads.
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
            if (!ct.IsCancellationRequested)
                await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>From the way in to the table and back.</summary>
    private async Task AppFlow(Scope scope, CancellationToken ct)
    {
        await UpdateFlow.ExecuteUpdateNeeded(ct);
        var link = startLink ?? GetLatestAppLink();
        startLink = null;
        using var pass = new DeepLinkingCts(DI.Get<DeepLinkingManager>(), ct);
        pass.Subscribe();
        // The last pass may still be ending, and hold links until then.
        using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
        try
        {
            if (link is Link.Referral referral)
                link = await new FriendReferralFlow().Execute(referral, pass.Token);
            if (await Onboarding(pass.Token))
                await Boarding(scope, link, pass.Token);
            else
                DI.Get<DeepLinkingManager>().KeepForLater(link);
        }
        catch (OperationCanceledException)
        {
            Logger.Info(ct.IsCancellationRequested ? "Flow cancelled" : "Flow cancelled due to deepLinkingCts");
            throw;
        }
    }

    /// <summary>Without a backend there is nothing but the games. Links wait until it is back, and then everything begins anew.</summary>
    private async Task PlayOffline(CancellationToken ct)
    {
        SelectGameResult? game = null;
        await AsyncFlow.Branch()
            .AddBranch(new GamesFlow().ChooseGame, chosen => game = chosen)
            .AddBranch(connection.SelectOnline)
            .AddBranch(AskToLeave)
            .Await(ct);
        if (game is not null)
            await GamesFlow.GameFlow(game, ct);
    }

    private static Link? GetLatestAppLink()
    {
        var links = DI.Get<DeepLinkingManager>();
        Logger.Info("Checking if there is a latest deep link");
        if (!links.HasLatestDeepLink)
        {
            Logger.Info("No deep link found");
            return null;
        }
        var link = links.GetValidLatestAppLink().Link;
        links.ConsumeLatestDeepLink();
        Logger.Info("Latest deep link consumed");
        return link;
    }

    /// <summary>Answers whether somebody is signed in now, with all that an account needs.</summary>
    private async Task<bool> Onboarding(CancellationToken ct)
    {
        // Whoever comes next hasn't been told anything yet.
        if (!Users.LoggedIn)
            OpenMessageNotes().ClearPerLoginSave();
        using (DeepLinkingCts.Hold(DeepLinkingCts.Control.Force))
        {
            await AsyncFlow.Branch()
                .AddBranch(end => new OnboardingController().Execute(OnboardingController.Data.CreateStandard(), end))
                .AddBranch(connection.SelectOffline)
                .Await(ct);
        }
        ct.ThrowIfCancellationRequested();
        if (!Users.LoggedIn)
            return false;
        // Who can't be asked now is asked in the next pass. Until then they play.
        await AppManager.Try(() => LegalFlow.ExecuteSign(ct));
        ct.ThrowIfCancellationRequested();
        return true;
    }

    /// <summary>The tour for new users, the news, the lobby, and the game that is chosen there.</summary>
    private async Task Boarding(Scope scope, Link? link, CancellationToken ct)
    {
        await Patience.Cover(AppManager.Try(() => DI.Get<Inventory>().RefreshInventoryItems(ct)), ct);
        UserServices.RegisterTutorialDependencies(scope);
        if (link is null)
        {
            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
            Logger.Info("No data passed with deep link or app not opened from deeplink. Showing tutorial and startup messages.");
            await new TutorialFlow().Execute(ct);
            link = await StartupMessageFlow(OpenMessageNotes(), ct);
        }
        if (link is not null)
            Logger.Info($"[APP LINK] {link}");
        if (link is Link.Test test)
        {
            await TestFlow.Execute(test, ct);
            link = null;
        }
        using var achievements = AchievementsFlow.StartPolling();
        SelectGameResult? game = null;
        await AsyncFlow.Branch()
            .AddBranch(end => new LandingController().Execute(link, end), chosen => game = chosen)
            .AddBranch(AskToLeave)
            .Await(ct);
        if (game is not null)
            await GamesFlow.GameFlow(game, ct);
    }

    /// <summary>Tells what the backend has to tell, and yields the link that the person wants to follow; null if there is none.</summary>
    private static async Task<Link?> StartupMessageFlow(IMessagePersistence seen, CancellationToken ct)
    {
        while (true)
        {
            // What takes longer is told in the next pass.
            var messages = DI.Get<ServerMessages>().Get(ct);
            var answer = await new MessageFlow(seen).Execute(await Patience.Cover(messages, ct) ? await messages : [], ct);
            ct.ThrowIfCancellationRequested();
            if (!answer.Retry)
                return answer.Link;
        }
    }

    /// <summary>Whoever leaves a table with Escape may press it once too often. Never ends by itself.</summary>
    private static async Task AskToLeave(CancellationToken ct)
    {
        const string Question = "game.start.leave.";
        while (true)
        {
            await BackHandler.SelectBack(ct);
            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
            var answer = await Dialog.ShowYesNoMessage(
                $"{Question}title".Localise(), $"{Question}body".Localise(), $"{Question}yes".Localise(), $"{Question}no".Localise(), ct);
            if (answer.Yes)
                GameLoop.Current.Quit();
        }
    }

    /// <summary>The notes on what this user was told, or nobody yet.</summary>
    private LocalMessagePersistence OpenMessageNotes() => LocalMessagePersistence.Open(
        Storage.PersistentDataPath, Backend.Client.Configuration.BasePath, Users.UserProfile?.UserId ?? long.MinValue);
}
