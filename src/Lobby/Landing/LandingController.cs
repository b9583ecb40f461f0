using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.UI.Animation;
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
/// The lobby. Each of its places ends by naming the next one, or when the user picks another one in the header. The side menu and the
/// settings are such places, too, but leave the catalogue of games open beneath them.
/// </summary>
public sealed class LandingController(AppPass app)
{
    /// <summary>So long after a page has come, a press on the header may still be meant for the last one.</summary>
    private const float SecondsToArrive = 0.5f;

    private const float FadeSeconds = 0.15f;

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<LandingController>();

    private readonly GamesFlow games = new(app);
    private readonly LandingView view = new();

    /// <summary>A guest who gets an account begins anew.</summary>
    private readonly bool isGuest = app.Users.UserProfile is { IsGuest: true };

    private LandingContext context = new(new Link.Games(), new Link.Games());

    /// <summary>Null while the games are not in sight.</summary>
    private GameCatalogView? catalogue;

    /// <summary>
    /// Ends when the user wants to play; what, is the result. Null if they have signed out, or have a new account: then everything begins anew.
    /// </summary>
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

    /// <summary>Leads from place to place until the user wants to play. Null if everything begins anew.</summary>
    private async Task<SelectGameResult?> Visit(Link.Place start, CancellationToken ct)
    {
        context = new(start, start);
        while (true)
        {
            ShowNews();
            ShowPlace(context.FlowId);
            await UpdateFlow.ExecuteUpdateNeeded(app.Updates, ct);
            ct.ThrowIfCancellationRequested();

            using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
            var next = await AsyncFlow.Together<LandingSubFlowResult>()
                .Add(SelectSessionEnd, () => new())
                .Add(end => Stay(context.FlowId, end))
                .Add(SelectPlace)
                .AwaitAny(ct);
            ct.ThrowIfCancellationRequested();
            if (next.Place is not { } place)
                return next.Game;
            // The same place again is the same visit again.
            if (place != context.FlowId)
                context = new(place, context.FlowId);
        }
    }

    /// <summary>What happens at a place.</summary>
    private Task<LandingSubFlowResult> Stay(Link.Place place, CancellationToken ct) => place switch
    {
        Link.SideMenu => OpenSideMenu(ct),
        Link.Social or Link.Rankings when app.Host.IsAlone => WithTitle($"view.landing.label.{place.Id}", TellOfServers, ct),
        Link.Social or Link.Rankings when isGuest => GuestCallToAction(ct),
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

    /// <summary>The side menu and the settings leave everything as it is.</summary>
    private void ShowPlace(Link.Place place)
    {
        if (view.Tabs.Values.FirstOrDefault(tab => tab.Id == place.Id) is not { } tab)
            return;
        view.Tabs.Select(tab);
        view.EnableWalletButton(place is not Link.Store);
        if (place is not Link.Games)
            CloseGamesCatalog();
        // Whoever comes back to a page from the side menu finds its title still there.
        if (place is Link.Games || context.PreviousFlowId is not Link.SideMenu)
            view.Expand();
    }

    /// <summary>Somebody has signed the user out elsewhere, or has changed the password there.</summary>
    private async Task SelectSessionEnd(CancellationToken ct)
    {
        var backend = app.Backend.Client;
        while (app.Users.LoggedIn)
            await NextEvent.Raised(handler => backend.OnSessionEnded += handler, handler => backend.OnSessionEnded -= handler, ct);
    }

    /// <summary>Another tab, the side menu, or the place where coins are to be had.</summary>
    private async Task<LandingSubFlowResult> SelectPlace(CancellationToken ct)
    {
        await Clock.FrameDelay(SecondsToArrive, ct);
        return new(await AsyncFlow.Together<Link.Place>()
            .Add(view.SelectSideMenu, () => new Link.SideMenu())
            .Add(view.Tabs.Picked.Select)
            .Add(view.SelectWalletButton, () => new Link.Store(ItemType.HardCoin))
            .AwaitAny(ct));
    }

    private async Task<LandingSubFlowResult> OpenSideMenu(CancellationToken ct) => await new SideBarFlow(app).Execute(ct) switch
    {
        SideBarFlow.Result.OpenSettings => new(new Link.Settings()),
        SideBarFlow.Result.CloseLanding => new(),
        // Whoever would rather stay finds the menu open again.
        SideBarFlow.Result.Logout => new(await Logout(ct) ? null : new Link.SideMenu()),
        _ => new(view.Tabs.Values.Contains(context.PreviousFlowId) ? context.PreviousFlowId : new Link.Games()),
    };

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

    private async Task<LandingSubFlowResult> GamesCatalog(CancellationToken ct)
    {
        catalogue ??= await games.OpenCatalogue(ct);
        return new(Game: await games.ChooseGame(catalogue, ct));
    }

    private void CloseGamesCatalog()
    {
        catalogue?.View.Close();
        catalogue = null;
    }

    /// <summary>A page with a title in place of the tabs, and perhaps a word on what to do.</summary>
    private async Task<LandingSubFlowResult> WithTitle(
        string title, Select<LandingSubFlowResult> visit, CancellationToken ct, string? subtitle = null)
    {
        using var stay = CancellationTokenSource.CreateLinkedTokenSource(ct);
        // While a page moves or is at work, the back key leads nowhere. Else it would ask whether to close the app.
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
        await using var page = await app.Screens.Open(() => new NoServerView(), ct);
        await view.SelectClose(ct);
        return new(new Link.Games());
    }

    private async Task<LandingSubFlowResult> GuestCallToAction(CancellationToken ct)
    {
        GuestRegisterPopupView.Result wish;
        await using (var popup = await app.Screens.Open(() => new GuestRegisterPopupView(), ct))
            wish = await popup.Select(ct);
        var hasAccount = wish == GuestRegisterPopupView.Result.Register && await new RegisterFlow(app).ConvertGuest(ct);
        return new(hasAccount ? null : new Link.Games());
    }

    private static async Task<LandingSubFlowResult> GuestOnlyPopup(CancellationToken ct)
    {
        await Dialog.ShowMessage(
            "Guests only",
            "This redirect is only available for guests. As you are a full access user, you already have access to all features within the app.",
            ct);
        return new(new Link.Games());
    }

    private async Task<LandingSubFlowResult> ShowSettings(Link.Settings settings, CancellationToken ct)
    {
        var tutorial = app.Tour;
        // The settings stand where the header and the games were.
        catalogue?.FadeTo(0, FadeSeconds);
        await view.FadeTo(0, FadeSeconds).AwaitCompletion(ct);
        // They lead to the games.
        view.Expand();
        var end = await new SettingsFlow(app, hasTutorial: tutorial is not null).Execute(settings.Page, ct);
        var staysHere = end == SettingState.Closed && app.Users.LoggedIn;
        if (staysHere)
        {
            view.FadeTo(1, FadeSeconds);
            catalogue?.FadeTo(1, FadeSeconds);
        }
        if (end == SettingState.TutorialReset)
        {
            tutorial?.Reset();
            ZORAnalytics.TourReset();
        }
        return new(staysHere ? new Link.Games() : null);
    }

    /// <summary>The place that a link leads to. What leads nowhere in the lobby leads to the games.</summary>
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
        // The game server waits for a lost connection before the game is over.
        var isPending = user.RoomId is not null;
        int? rating = null;
        var catchingUp = AppManager.Try(async () =>
        {
            await app.Rooms.LeaveRoom();
            await app.Users.UpdateProfile(ct);
            if (!isGuest)
                rating = (await app.Rankings.GetUserRating(user.UserId, ct)).Ratings.GetValueOrDefault(GameModeExtensions.GetGameMode(game))?.Rating;
        });
        await Patience.Cover(catchingUp, ct);
        List<string> sentences = [$"{Texts}body".Localise()];
        if (rating is not null)
            sentences.Add($"{Texts}rating".LocaliseAndFormat(rating));
        if (isPending && !isGuest)
            sentences.Add($"{Texts}pending".Localise());
        await Dialog.ShowMessage($"{Texts}title".LocaliseAndFormat($"game.{game}.title".Localise()), string.Join(' ', sentences), ct);
    }

    /// <summary>Asks now and then whether the user likes the app. If that fails, it is no reason to leave them alone.</summary>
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

    /// <summary>The store's tab tells how much there is to look at. Nobody waits for that.</summary>
    private async Task ListOffers(CancellationToken ct)
    {
        // The profile is read anew once a lost connection is back.
        while (await AppManager.Try(() => app.Store.Initialize(ct)) is not null)
            await NextEvent.Raised(heard => app.Users.OnProfileUpdated += heard, heard => app.Users.OnProfileUpdated -= heard, ct);
        app.SeenOffers.Begin(app.Store.StoreItems.Select(item => item.Id));
        if (!ct.IsCancellationRequested && view.IsAlive)
            ShowNews();
    }

    private void ShowUser() => view.UpdateProfilePicture(app.Users.UserProfile);

    /// <summary>Who waits for an answer of the user, and what there is to be had that they haven't seen.</summary>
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
