using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Games;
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
public sealed class LandingController
{
    /// <summary>So long after a page has come, a press on the header may still be meant for the last one.</summary>
    private const float Patience = 0.5f;

    private const float FadeSeconds = 0.15f;

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<LandingController>();

    private readonly ViewController screens = DI.Get<ViewController>();
    private readonly UserManager users = DI.Get<UserManager>();
    private readonly FriendManager friends = DI.Get<FriendManager>();
    private readonly RoomInviteManager invitations = DI.Get<RoomInviteManager>();
    private readonly StoreManager store = DI.Get<StoreManager>();
    private readonly GamesFlow games = new();
    private readonly LandingView view = new();

    /// <summary>A guest who gets an account begins anew.</summary>
    private readonly bool isGuest;

    private LandingContext context = new(new Link.Games(), new Link.Games());

    /// <summary>Null while the games are not in sight.</summary>
    private GameCatalogView? catalogue;

    public LandingController() => isGuest = users.UserProfile is { IsGuest: true };

    /// <summary>
    /// Ends when the user wants to play; what, is the result. Null if they have signed out, or have a new account: then everything begins anew.
    /// </summary>
    /// <param name="startLink">Leads to a place of the lobby, or to a page on the web. Null for the games.</param>
    /// <param name="ct">Ends the visit.</param>
    public async Task<SelectGameResult?> Execute(Link? startLink, CancellationToken ct)
    {
        await using var landing = await screens.Open(() => view, ct);
        view.BindWallet(DI.Get<Wallet>());
        view.Tabs.Select(new Link.Games());
        view.Expand();
        friends.OnRequestsUpdated += ShowNews;
        invitations.OnInviteInboxUpdated += ShowNews;
        users.OnProfileUpdated += ShowUser;
        try
        {
            ShowNews();
            ShowUser();
            ListOffers(ct).Forget();
            await AskForReview(ct);
            return await Visit(FindStart(startLink), ct);
        }
        finally
        {
            CloseGamesCatalog();
            friends.OnRequestsUpdated -= ShowNews;
            invitations.OnInviteInboxUpdated -= ShowNews;
            users.OnProfileUpdated -= ShowUser;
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
            await UpdateFlow.ExecuteUpdateNeeded(ct);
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
        Link.Social or Link.Rankings when isGuest => GuestCallToAction(ct),
        Link.Social social => WithTitle("view.friends.title", end => new SocialFlow(view).Execute(social, end), ct),
        Link.Rankings => WithTitle("view.rankings.title", end => new RankingsFlow(view).Execute(end), ct),
        Link.Store store => WithTitle("view.landing.label.store", end => new StoreFlow(view).Execute(store, end), ct),
        Link.Inventory => WithTitle(
            "view.landing.label.inventory", end => new InventoryFlow(view).Execute(end), ct, "view.landing.label_subtitle.inventory"),
        Link.Settings settings when IsForUser(settings) => ShowSettings(settings, ct),
        Link.Settings => isGuest ? GuestCallToAction(ct) : GuestOnlyPopup(ct),
        _ => GamesCatalog(ct),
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
        var backend = DI.Get<ApiClient>();
        while (users.LoggedIn)
            await NextEvent.Raised(handler => backend.OnSessionEnded += handler, handler => backend.OnSessionEnded -= handler, ct);
    }

    /// <summary>Another tab, the side menu, or the place where coins are to be had.</summary>
    private async Task<LandingSubFlowResult> SelectPlace(CancellationToken ct)
    {
        await Clock.FrameDelay(Patience, ct);
        return new(await AsyncFlow.Together<Link.Place>()
            .Add(view.SelectSideMenu, () => new Link.SideMenu())
            .Add(view.Tabs.Picked.Select)
            .Add(view.SelectWalletButton, () => new Link.Store(ItemType.HardCoin))
            .AwaitAny(ct));
    }

    private async Task<LandingSubFlowResult> OpenSideMenu(CancellationToken ct) => await new SideBarFlow().Execute(ct) switch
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
            $"{Texts}title".Localise(), $"{Texts}{(users.UserProfile!.IsGuest ? "guest" : "body")}".Localise(),
            $"{Texts}yes".Localise(), $"{Texts}no".Localise(), ct);
        if (answer.Yes)
            await users.Logout();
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

    private async Task<LandingSubFlowResult> GuestCallToAction(CancellationToken ct)
    {
        GuestRegisterPopupView.Result wish;
        await using (var popup = await screens.Open(() => new GuestRegisterPopupView(), ct))
            wish = await popup.Select(ct);
        var hasAccount = wish == GuestRegisterPopupView.Result.Register && await new RegisterFlow(screens, users).ConvertGuest(ct);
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
        var tutorial = DI.Find<ITutorialProgression>();
        // The settings stand where the header and the games were.
        catalogue?.FadeTo(0, FadeSeconds);
        await view.FadeTo(0, FadeSeconds).AwaitCompletion(ct);
        // They lead to the games.
        view.Expand();
        var end = await new SettingsFlow(hasTutorial: tutorial is not null).Execute(settings.Page, ct);
        var staysHere = end == SettingState.Closed && users.LoggedIn;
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
            case Link.Unreadable or Link.Referral:
                AppManager.LogException(new ArgumentException($"Tried to link to {link}. Will link to games catalog instead."));
                break;
        }
        return new Link.Games();
    }

    /// <summary>Asks now and then whether the user likes the app. If that fails, it is no reason to leave them alone.</summary>
    private static async Task AskForReview(CancellationToken ct)
    {
        var reviews = DI.Get<InAppReviewManager>();
        if (!reviews.AppShouldAskForReview)
            return;
        try
        {
            await AppReview(reviews, ct);
        }
        catch (Exception error)
        {
            if (FeatureFlags.Enabled(FeatureFlagsConstants.SuppressAndSendReviewError))
                DI.Get<AppServices>().SendClientException(error);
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
        await AppManager.Try(() => store.Initialize(ct));
        if (!ct.IsCancellationRequested && view.IsAlive)
            ShowNews();
    }

    private void ShowUser() => view.UpdateProfilePicture(users.UserProfile);

    /// <summary>Who waits for an answer of the user, and what there is to be had that they haven't seen.</summary>
    private void ShowNews()
    {
        view.Tabs.SetBadge(
            new Link.Social(),
            friends.FriendInviteInbox.Count + invitations.RoomInviteInbox.Count(invite => invite.FromUser.UserId != users.UserProfile?.UserId));
        var seen = DI.Get<SeenItemsPersistence<string>>();
        view.Tabs.SetBadge(
            new Link.Store(),
            StoreViewWrapper.Arrange(DI.Get<Checkout>().Mark(store.StoreItems)).Count(item => !item.Owned && !item.IsExpired && seen.IsNew(item.Id)));
    }
}
