using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Rankings;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>
/// The lobby, which leads the user from place to place. A place ends by naming the next one, or when the user picks another one in the
/// header. The side menu and the settings are places, too, but the catalogue of games stays open beneath them.
/// </summary>
public sealed class LandingController(AppPass app)
{
    /// <summary>For this long after a page has opened, presses on the header are ignored: they may be meant for the page before.</summary>
    private const float SecondsToArrive = 0.5f;

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<LandingController>();

    private readonly GamesFlow games = new(app);
    private readonly LandingView view = new();

    /// <summary>Whether the user is a guest. This never changes here, because a guest who gets an account leaves the lobby.</summary>
    private readonly bool isGuest = app.Users.UserProfile is { IsGuest: true };

    /// <summary>The place where the user is.</summary>
    private Link.Place here = new Link.Games();

    /// <summary>The open catalogue of games; null while it is closed.</summary>
    private GameCatalogView? catalogue;

    /// <summary>Answers with the game that the user wants to play. Null if the app begins anew, after a sign-out or with a new account.</summary>
    /// <param name="startLink">Leads to a place of the lobby, or to a page on the web. Null for the games.</param>
    /// <param name="ct">Ends the visit.</param>
    public async Task<SelectGameResult?> Execute(Link? startLink, CancellationToken ct)
    {
        await using var landing = await app.Screens.Open(() => view, ct);
        view.BindWallet(app.Coins);
        view.Tabs.Select(new Link.Games());
        view.Expand();
        app.Friends.OnRequestsUpdated += ShowNews;
        app.Invitations.OnInviteInboxUpdated += ShowNews;
        app.Users.OnProfileUpdated += ShowUser;
        try
        {
            ShowNews();
            ShowUser();
            ListOffers(ct).Forget();
            await TellOfLeftGame(ct);
            await AskForReview(ct);
            return await Visit(FindStart(startLink), ct);
        }
        finally
        {
            CloseGamesCatalog();
            app.Friends.OnRequestsUpdated -= ShowNews;
            app.Invitations.OnInviteInboxUpdated -= ShowNews;
            app.Users.OnProfileUpdated -= ShowUser;
        }
    }

    /// <summary>Leads from place to place until the user wants to play. Null if the app begins anew.</summary>
    private async Task<SelectGameResult?> Visit(Link.Place start, CancellationToken ct)
    {
        here = start;
        while (true)
        {
            ShowNews();
            ShowPlace(here);
            // A press on the lit tab closes the settings.
            view.Tabs.CanPickAgain = here is Link.Settings;
            await UpdateFlow.ExecuteUpdateNeeded(app.Updates, ct);
            ct.ThrowIfCancellationRequested();

            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
            var next = await AsyncFlow.Together<LandingSubFlowResult>()
                .Add(SelectSessionEnd, () => new())
                .Add(end => Stay(here, end))
                .Add(SelectPlace)
                .AwaitAny(ct);
            ct.ThrowIfCancellationRequested();
            if (next.Place is not { } place)
                return next.Game;
            here = place;
            // Coins may have been won or spent on another device. The store reads them itself.
            if (here is not Link.Store)
                app.Users.UpdateCoins(ct).Forget();
        }
    }

    /// <summary>Runs the journey of a place.</summary>
    private Task<LandingSubFlowResult> Stay(Link.Place place, CancellationToken ct) => place switch
    {
        Link.SideMenu => BeginWithSideMenu(ct),
        Link.Social or Link.Rankings when app.Host.IsAlone => WithTitle($"view.landing.label.{place.Id}", TellOfServers, ct),
        _ when NeedsAccount(place) => GuestCallToAction(ct),
        Link.Social social => WithTitle("view.friends.title", end => new SocialFlow(app, view).Execute(social, end), ct),
        Link.Rankings => WithTitle("view.rankings.title", end => new RankingsFlow(app, view).Execute(end), ct),
        Link.Store store => WithTitle("view.landing.label.store", end => new StoreFlow(app, view).Execute(store, end), ct),
        Link.Inventory => WithTitle(
            "view.landing.label.inventory", end => new InventoryFlow(app, view).Execute(end), ct, "view.landing.label_subtitle.inventory"),
        Link.Settings settings when IsForUser(settings) => ShowSettings(settings, ct),
        Link.Settings => isGuest ? GuestCallToAction(ct) : GuestOnlyPopup(ct),
        Link.Games => GamesCatalog(ct),
        _ => throw new ArgumentOutOfRangeException(nameof(place), place, "Nothing happens at this place of the lobby."),
    };

    private bool IsForUser(Link.Settings settings) => settings.ForGuests is null || settings.ForGuests == isGuest;

    /// <summary>Whether a guest is asked to create an account instead of seeing this place.</summary>
    private bool NeedsAccount(Link.Place place) => isGuest && !app.Host.IsAlone && place is (Link.Social or Link.Rankings);

    /// <summary>Shows a place in the header. The side menu and the settings change nothing there.</summary>
    private void ShowPlace(Link.Place place)
    {
        if (view.Tabs.Values.FirstOrDefault(tab => tab.Id == place.Id) is not { } tab)
            return;
        view.Tabs.Select(tab);
        view.EnableWalletButton(place is not Link.Store);
        if (place is not Link.Games && !NeedsAccount(place))
            CloseGamesCatalog();
        view.Expand();
    }

    /// <summary>Returns when the backend has ended the session, such as after a change of the password on another device.</summary>
    private async Task SelectSessionEnd(CancellationToken ct)
    {
        var backend = app.Backend.Client;
        while (app.Users.LoggedIn)
            await NextEvent.Raised(handler => backend.OnSessionEnded += handler, handler => backend.OnSessionEnded -= handler, ct);
    }

    /// <summary>
    /// Waits for a press on another tab or on the coins, or for a choice in the side menu. The page stays open beneath that menu, but the settings
    /// close.
    /// </summary>
    private async Task<LandingSubFlowResult> SelectPlace(CancellationToken ct)
    {
        await Clock.FrameDelay(SecondsToArrive, ct);
        while (true)
        {
            var place = await AsyncFlow.Together<Link.Place>()
                .Add(view.SelectSideMenu, () => new Link.SideMenu())
                .Add(view.Tabs.Picked.Select)
                .Add(view.SelectWalletButton, () => new Link.Store(ItemType.HardCoin))
                .AwaitAny(ct);
            if (place is not Link.SideMenu || here is Link.Settings)
                return new(place);
            if (await OpenSideMenu(ct) is { } choice)
                return choice;
            ct.ThrowIfCancellationRequested();
            // A link may have led to a part of a tab, such as an offer of the store. After the menu, the user is among the games then.
            if (!view.Tabs.Values.Contains(here))
                return new(new Link.Games());
        }
    }

    private async Task<LandingSubFlowResult> BeginWithSideMenu(CancellationToken ct)
    {
        await OpenGamesCatalog(ct);
        return await OpenSideMenu(ct) ?? new(new Link.Games());
    }

    /// <summary>Opens the side menu. Null if the user only closes it.</summary>
    private async Task<LandingSubFlowResult?> OpenSideMenu(CancellationToken ct)
    {
        var choice = await new SideBarFlow(app).Execute(ct);
        // A user who doesn't sign out after all finds the menu open again.
        while (choice == SideBarFlow.Result.Logout && !await Logout(ct))
            choice = await new SideBarFlow(app).Execute(ct);
        return choice switch
        {
            SideBarFlow.Result.None => null,
            SideBarFlow.Result.OpenSettings => new(new Link.Settings()),
            _ => new(),
        };
    }

    private async Task<bool> Logout(CancellationToken ct)
    {
        const string Texts = "view.logout.";
        var answer = await Dialog.ShowYesNoMessage(
            $"{Texts}title".Localise(), $"{Texts}{(app.Users.UserProfile!.IsGuest ? "guest" : "body")}".Localise(),
            $"{Texts}yes".Localise(), $"{Texts}no".Localise(), ct);
        if (answer.Yes)
            await app.Users.Logout();
        return answer.Yes;
    }

    private async Task<LandingSubFlowResult> GamesCatalog(CancellationToken ct) =>
        new(Game: await games.ChooseGame(await OpenGamesCatalog(ct), ct));

    private async Task<GameCatalogView> OpenGamesCatalog(CancellationToken ct) => catalogue ??= await games.OpenCatalogue(ct);

    private void CloseGamesCatalog()
    {
        catalogue?.View.Close();
        catalogue = null;
    }

    /// <summary>Runs the journey of a page that has a title in place of the tabs, and perhaps a subtitle that says what to do.</summary>
    private async Task<LandingSubFlowResult> WithTitle(
        string title, Select<LandingSubFlowResult> visit, CancellationToken ct, string? subtitle = null)
    {
        using var stay = CancellationTokenSource.CreateLinkedTokenSource(ct);
        // While a page moves or is at work, the back key does nothing. Otherwise it would ask whether to close the app.
        BackHandler.Answer(() => { }, stay.Token).Forget();
        view.SetNewTitle(title.Localise(), ct).Forget();
        try
        {
            await Task.WhenAll(subtitle is null ? Task.CompletedTask : view.ShowSubtitle(subtitle.Localise(), ct), view.Collapse(ct));
            return await visit(ct);
        }
        finally
        {
            stay.Cancel();
        }
    }

    private async Task<LandingSubFlowResult> TellOfServers(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new NoServerView(), ct, page => page.Address = app.Servers.Former);
        await AsyncFlow.Branch().AddBranch(view.SelectClose).On(page.Connect.Select, Join).Await(ct);
        return new(new Link.Games());

        async Task Join((IReadOnlyList<string> Servers, string? Link) wish, CancellationToken end)
        {
            var outcome = JoinOutcome.Joined;
            await page.Form.DoAndTell(async () => outcome = await app.Servers.Join(wish.Servers, end, wish.Link));
            if (outcome != JoinOutcome.Joined)
                page.Tell(outcome);
        }
    }

    private async Task<LandingSubFlowResult> GuestCallToAction(CancellationToken ct)
    {
        await OpenGamesCatalog(ct);
        var wish = GuestRegisterPopupView.Result.Back;
        Link? friend = null;
        await using (var popup = await app.Screens.Open(() => new GuestRegisterPopupView(), ct))
            await AsyncFlow.Branch()
                .AddBranch(popup.Select, chosen => wish = chosen)
                .AddBranch(popup.FriendLink.Select, link => friend = link)
                .Await(ct);
        if (friend is not null)
        {
            app.FollowNext(friend);
            return new();
        }
        var hasAccount = wish == GuestRegisterPopupView.Result.Register && await new RegisterFlow(app).ConvertGuest(ct);
        return new(hasAccount ? null : new Link.Games());
    }

    private async Task<LandingSubFlowResult> GuestOnlyPopup(CancellationToken ct)
    {
        await OpenGamesCatalog(ct);
        await Dialog.ShowMessage(
            "Guests only",
            "This redirect is only available for guests. As you are a full access user, you already have access to all features within the app.",
            ct);
        return new(new Link.Games());
    }

    private async Task<LandingSubFlowResult> ShowSettings(Link.Settings settings, CancellationToken ct)
    {
        var tutorial = app.Tour;
        // The user is among the games after the settings, so the games are already shown behind them.
        ShowPlace(new Link.Games());
        await OpenGamesCatalog(ct);
        var end = await new SettingsFlow(app, hasTutorial: tutorial is not null) { IsInLobby = true }.Execute(settings.Page, ct);
        if (end == SettingState.TutorialReset)
        {
            tutorial?.Reset();
            ZORAnalytics.TourReset();
        }
        return new(end == SettingState.Closed && app.Users.LoggedIn ? new Link.Games() : null);
    }

    /// <summary>The place that a link leads to. A link to anything else than a place of the lobby leads to the games.</summary>
    private Link.Place FindStart(Link? link)
    {
        switch (link)
        {
            case Link.Settings settings when !IsForUser(settings) && !FeatureFlags.Enabled(FeatureFlagsConstants.HandleWrongAccessType):
                break;
            case Link.Place place:
                return place;
            case Link.WebPage page:
                ZORAnalytics.OpenWelcomeMessageLink(page.Address);
                AppManager.OpenUrl(page.Address);
                break;
            case Link.Referral:
                Report($"invalid app location: {link}");
                break;
            case Link.Unreadable:
                Report($"{link}");
                break;
        }
        return new Link.Games();

        void Report(string what) => AppManager.LogException(new ArgumentException($"Tried to link to {what}. Will link to games catalog instead."));
    }

    /// <summary>Tells a user once that the app has ended in the middle of an online game, and what has become of the rating.</summary>
    private async Task TellOfLeftGame(CancellationToken ct)
    {
        const string Texts = "view.left_game.";
        if (app.Users.UserProfile is not { } user || app.PlayedOnline.Take(user.UserId) is not { } game)
            return;
        var mode = GameModeExtensions.GetGameMode(game.Code);
        // The game server waits a while for a lost player before the game is over.
        var isPending = user.RoomId is not null && game.IsRated;
        int? rating = null;
        var catchingUp = AppManager.Try(async () =>
        {
            await app.Rooms.LeaveRoom();
            await app.Users.UpdateProfile(ct);
            if (isGuest)
                return;
            var ratings = (await app.Rankings.GetUserRating(user.UserId, ct)).Ratings;
            if (ratings.GetValueOrDefault(mode) is { ShowRating: true } shown)
                rating = shown.Rating;
        });
        await Patience.Cover(catchingUp, ct);
        List<string> sentences = [$"{Texts}body".Localise()];
        if (rating is not null)
            sentences.Add($"{Texts}rating".LocaliseAndFormat(rating));
        if (isPending)
            sentences.Add($"{Texts}pending".Localise());
        await Dialog.ShowMessage($"{Texts}title".LocaliseAndFormat($"game.{game.Code}.title".Localise()), string.Join(' ', sentences), ct);
    }

    /// <summary>Asks now and then whether the user likes the app. A failure is only reported.</summary>
    private async Task AskForReview(CancellationToken ct)
    {
        if (!app.Reviews.AppShouldAskForReview)
            return;
        try
        {
            await AppReview(app.Reviews, ct);
        }
        catch (Exception error)
        {
            if (FeatureFlags.Enabled(FeatureFlagsConstants.SuppressAndSendReviewError))
                app.Reports.SendClientException(error);
            else
                Logger.Exception(error);
        }
    }

    private static async Task AppReview(InAppReviewManager reviews, CancellationToken ct)
    {
        var answer = await Dialog.ShowYesNoMessage("Enjoying our app?", "Do you like our app and want to rate us or leave a review?", ct);
        if (!answer.PrimaryYes)
        {
            reviews.ReviewRequestDeclined();
            return;
        }
        var isLast = reviews.LastThresholdReached;
        reviews.ReviewRequestAccepted();
        if (isLast)
            AppManager.OpenStorePage();
        else
            reviews.TriggerReviewRequest();
    }

    /// <summary>
    /// Reads the store's offers, so that its tab can show how many are new. The lobby doesn't wait for them. Offers may begin with each day.
    /// </summary>
    private async Task ListOffers(CancellationToken ct)
    {
        var read = app.Store.Initialize;
        while (true)
        {
            var day = Clock.UtcNow.UtcDateTime.Date;
            // The profile is read anew once a lost connection is back.
            while (await AppManager.Try(() => read(ct)) is not null)
                await NextEvent.Raised(heard => app.Users.OnProfileUpdated += heard, heard => app.Users.OnProfileUpdated -= heard, ct);
            app.SeenOffers.Begin(app.Store.StoreItems.Select(item => item.Id));
            if (ct.IsCancellationRequested || !view.IsAlive)
                return;
            ShowNews();
            await AsyncUtil.WaitUntil(ct, () => Clock.UtcNow.UtcDateTime.Date != day);
            read = app.Store.Refresh;
        }
    }

    private void ShowUser() => view.UpdateProfilePicture(app.Users.UserProfile);

    /// <summary>Shows on the tabs how many friends wait for an answer, and how many offers are new.</summary>
    private void ShowNews()
    {
        var me = app.Users.UserProfile?.UserId;
        view.Tabs.SetBadge(
            new Link.Social(),
            app.Friends.FriendInviteInbox.Count + app.Invitations.RoomInviteInbox.Count(invite => invite.FromUser.UserId != me));
        view.Tabs.SetBadge(
            new Link.Store(),
            StoreViewWrapper.Arrange(app.Checkout.Mark(app.Store.StoreItems))
                .Count(item => !item.Owned && !item.IsExpired && app.SeenOffers.IsNew(item.Id)));
    }
}
