using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Tour;

namespace Tavorin.Zorvik.Client;

/// <content>
/// What users do with the app, again and again: they sign in, read the news, come to the lobby, and play at a table. Each
/// pass has an <see cref="AppPass"/>, and ends early when a link opens another page.
/// </content>
internal sealed partial class Bootstrap
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<DeepLinkingCts>();

    /// <summary>The link with which the next pass begins: one that has started the app, was pasted, or stands behind a notice.</summary>
    private Link? startLink;

    /// <summary>Repeats the passes until the app ends. Once an update of the backend has begun, it only shows a message.</summary>
    public async Task Execute(CancellationToken ct)
    {
        using var loop = CancellationTokenSource.CreateLinkedTokenSource(ct);
        var reminders = new CancellationTokenSource();
        OnUpdatePlanned(app.Updates.PlannedUpdateInfo);
        app.Updates.OnNewPlannedUpdate += OnUpdatePlanned;
        app.Updates.OnUpdateStarted += OnUpdateStarted;
        try
        {
            await UpdateFlow.ExecuteUpdateInProgress(app.Updates, ct);
            await TellIfNothingIsSaved(ct);
            await AppLoop(loop.Token);
        }
        catch (OperationCanceledException) when (loop.IsCancellationRequested)
        {
            // The update has begun, or the app ends.
        }
        finally
        {
            app.Updates.OnNewPlannedUpdate -= OnUpdatePlanned;
            app.Updates.OnUpdateStarted -= OnUpdateStarted;
            reminders.Cancel();
        }
        // The backend may be down by now and no longer tell of the update, so this doesn't ask it.
        await UpdateFlow.ShowUpdateInProgressMessage(ct);

        void OnUpdatePlanned(PlannedUpdateData update)
        {
            reminders.Cancel();
            reminders = CancellationTokenSource.CreateLinkedTokenSource(ct);
            UpdateFlow.PlannedUpdateFlow(update, reminders.Token).Forget();
        }

        void OnUpdateStarted(PlannedUpdateData update)
        {
            // The gatekeeper may have switched on a feature since then, with which updates no longer stop the app.
            if (!app.Updates.IsUpdateInProgress)
                return;
            UpdateFlow.Log("The update has started! Quit everything now and close the app!");
            loop.Cancel();
        }
    }

    private async Task AppLoop(CancellationToken ct)
    {
        startLink = Links.GetValidStartAppLink().Link;
        if (Links.GetValidLatestAppLink() == Links.GetValidStartAppLink())
        {
            Logger.Info("StartDeepLink and LatestDeepLink were the same, consuming latest (SHOULD ALWAYS HAPPEN AFTER APP START)");
            Links.ConsumeLatestDeepLink();
        }
        if (app.Users.UserProfile is { IsGuest: true } && !FeatureFlags.Enabled(FeatureFlagsConstants.GuestAutoLogin))
            await app.Users.Logout();
        await AsyncUtil.Repeat(Pass, ct);
    }

    private async Task Pass(CancellationToken ct)
    {
        try
        {
            await app.Storage.WhenFree();
            using var pass = new AppPass(app) { FollowNext = link => startLink = link };
            connection.Inventory = pass.Inventory;
            app.Screens.OpenBackground().SetDefaultBackground();
            await (await connection.IsStillOnline(ct) ? AppFlow(pass, ct) : PlayOffline(pass, ct));
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // A link has ended this pass. The next one follows it.
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
            if (!ct.IsCancellationRequested)
                await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>A pass with the backend, from the sign-in to a table.</summary>
    private async Task AppFlow(AppPass pass, CancellationToken ct)
    {
        await UpdateFlow.ExecuteUpdateNeeded(app.Updates, ct);
        await TellOfDamage(ct);
        var link = startLink ?? GetLatestAppLink();
        startLink = null;
        using var end = new DeepLinkingCts(Links, ct);
        end.Subscribe();
        // The last pass may still be ending, with a hold of its own. This newer one replaces that.
        using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
        try
        {
            if (link is Link.Referral referral)
                link = await new FriendReferralFlow(pass).Execute(referral, end.Token);
            link = await ShowLegal(link, end.Token);
            if (!await Onboarding(pass, end.Token))
            {
                Links.KeepForLater(link);
                return;
            }
            pass.InvitationNotices.Start(place =>
            {
                startLink = place;
                end.Cancel();
            });
            await Boarding(pass, link, end.Token);
        }
        catch (OperationCanceledException)
        {
            Logger.Info(ct.IsCancellationRequested ? "Flow cancelled" : "Flow cancelled due to deepLinkingCts");
            throw;
        }
    }

    /// <summary>A pass without a backend, in which users can only play. Links wait until the backend is back, and the next pass begins.</summary>
    private async Task PlayOffline(AppPass pass, CancellationToken ct)
    {
        var games = new GamesFlow(pass) { Notice = () => connection.Reason };
        SelectGameResult? game = null;
        await AsyncFlow.Branch()
            .AddBranch(games.ChooseGame, chosen => game = chosen)
            // A user who is choosing the rules of a game plays it first.
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => connection.IsOnline && !games.IsAboutToPlay))
            .AddBranch(AskToLeave)
            .Await(ct);
        if (game is not null)
            await games.GameFlow(game, ct);
    }

    private Link? GetLatestAppLink()
    {
        Logger.Info("Checking if there is a latest deep link");
        if (!Links.HasLatestDeepLink)
        {
            Logger.Info("No deep link found");
            return null;
        }
        var link = Links.GetValidLatestAppLink().Link;
        Links.ConsumeLatestDeepLink();
        Logger.Info("Latest deep link consumed");
        return link;
    }

    /// <summary>Lets the user sign in and agree to the legal documents. False if no user is signed in afterwards.</summary>
    private async Task<bool> Onboarding(AppPass pass, CancellationToken ct)
    {
        // Start-up messages are shown again after each sign-in.
        if (!app.Users.LoggedIn)
            OpenMessageNotes().ClearPerLoginSave();
        using (DeepLinkingCts.Hold(DeepLinkingCts.Control.Force))
        {
            await AsyncFlow.Branch()
                .AddBranch(end => new OnboardingController(pass).Execute(OnboardingController.Data.CreateStandard(), end))
                .AddBranch(connection.SelectOffline)
                .Await(ct);
        }
        ct.ThrowIfCancellationRequested();
        if (app.Users.UserProfile is not { } user)
            return false;
        // After a game that broke off, the lobby gives up the seat, and tells what has become of the rating.
        if (!pass.PlayedOnline.Has(user.UserId))
            pass.Rooms.GiveUpOldSeat();
        // If this fails, the user can play, and is asked to agree in the next pass.
        await AppManager.Try(() => LegalFlow.ExecuteSign(pass, ct));
        ct.ThrowIfCancellationRequested();
        return app.Users.LoggedIn;
    }

    /// <summary>The tour for new users, the news, the lobby, and the game that the user chooses there.</summary>
    private async Task Boarding(AppPass pass, Link? link, CancellationToken ct)
    {
        await Patience.Cover(AppManager.Try(() => pass.Inventory.RefreshInventoryItems(ct)), ct);
        pass.RegisterTutorialDependencies();
        if (link is null)
        {
            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
            Logger.Info("No data passed with deep link or app not opened from deeplink. Showing tutorial and startup messages.");
            await new TutorialFlow(pass).Execute(ct);
            link = await ShowLegal(await StartupMessageFlow(OpenMessageNotes(), ct), ct);
        }
        if (link is not null)
            Logger.Info($"[APP LINK] {link}");
        if (link is Link.Test test)
        {
            await TestFlow.Execute(test, ct);
            link = null;
        }
        using var achievements = AchievementsFlow.StartPolling(pass);
        SelectGameResult? game = null;
        await AsyncFlow.Branch()
            .AddBranch(end => new LandingController(pass).Execute(link, end), chosen => game = chosen)
            .AddBranch(connection.TellOfSilence)
            .AddBranch(AskToLeave)
            .Await(ct);
        if (game is not null)
            await new GamesFlow(pass).GameFlow(game, ct);
    }

    /// <summary>Shows the legal document that a link opens. Any other link is returned, and still to be followed.</summary>
    private async Task<Link?> ShowLegal(Link? link, CancellationToken ct)
    {
        if (link is not Link.Legal legal)
            return link;
        await LegalFlow.ExecuteShow(app, legal.Document, ct);
        ct.ThrowIfCancellationRequested();
        return null;
    }

    /// <summary>Shows the backend's messages, and returns the link that the user wants to follow; null if there is none.</summary>
    private async Task<Link?> StartupMessageFlow(IMessagePersistence seen, CancellationToken ct)
    {
        var flow = new MessageFlow(seen);
        while (true)
        {
            // Messages that take too long to load are shown in the next pass.
            var messages = app.News.Get(flow.Validate, ct);
            var answer = await flow.Execute(await Patience.Cover(messages, ct) ? await messages : [], ct);
            ct.ThrowIfCancellationRequested();
            if (!answer.Retry)
                return answer.Link;
        }
    }

    /// <summary>Asks before Escape quits the app, since a user who leaves a table may press the key once too often. Never ends by itself.</summary>
    private static Task AskToLeave(CancellationToken ct) => BackHandler.Answer(
        async end =>
        {
            const string Question = "game.start.leave.";
            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
            var answer = await Dialog.ShowYesNoMessage(
                $"{Question}title".Localise(), $"{Question}body".Localise(), $"{Question}yes".Localise(), $"{Question}no".Localise(), end);
            if (answer.Yes)
                GameLoop.Current.Quit();
        },
        ct);

    /// <summary>The messages that the signed-in user has seen.</summary>
    private LocalMessagePersistence OpenMessageNotes() => LocalMessagePersistence.Open(
        app.Storage.PersistentDataPath, app.Backend.Server, app.Users.UserProfile?.UserId ?? long.MinValue);
}
