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
using static Tavorin.Zorvik.App.Linking.LinkingConstants.App.Boarding;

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

    private readonly Dictionary<string, Place> places;

    private LandingContext context = new(GamesId, GamesId);

    /// <summary>Null while the games are not in sight.</summary>
    private GameCatalogView? catalogue;

    /// <summary>Only for the way to the table.</summary>
    private SelectGameResult? selectedGame;

    public LandingController()
    {
        // Whoever gets an account meanwhile begins anew.
        var isGuest = users.UserProfile is { IsGuest: true };
        var (own, foreign) = isGuest ? (GuestSettingsId, FullAccessSettingsId) : (FullAccessSettingsId, GuestSettingsId);
        places = new()
        {
            [GamesId] = GamesCatalog,
            [SidebarId] = OpenSideMenu,
            [SocialId] = ForMembers("view.friends.title", (link, ct) => new SocialFlow(view, AcceptRoomInvite).Execute(link, ct)),
            [RankingsId] = ForMembers("view.rankings.title", (_, ct) => new RankingsFlow(view).Execute(ct)),
            [StoreId] = WithTitle("view.landing.label.store", (link, ct) => new StoreFlow(view).Execute(link, ct)),
            [InventoryId] = WithTitle(
                "view.landing.label.inventory", (_, ct) => new InventoryFlow(view).Execute(ct), "view.landing.label_subtitle.inventory"),
            [SettingsId] = ShowSettings,
            [own] = ShowSettings,
        };
        if (FeatureFlags.Enabled(FeatureFlagsConstants.HandleWrongAccessType))
            places[foreign] = (_, ct) => isGuest ? GuestCallToAction(ct) : GuestOnlyPopup(ct);

        // A page for which a guest needs an account, and is invited to get one.
        Place ForMembers(string title, Place visit) => isGuest ? (_, ct) => GuestCallToAction(ct) : WithTitle(title, visit);
    }

    /// <summary>What happens at a place, given the whole link that leads there.</summary>
    private delegate Task<LandingSubFlowResult> Place(string link, CancellationToken ct);

    /// <summary>
    /// Ends when the user wants to play; what, is the result. Null if they have signed out, or have a new account: then everything begins anew.
    /// </summary>
    /// <param name="startLink">Leads to a place of the lobby, or to a page on the web.</param>
    /// <param name="ct">Ends the visit.</param>
    public async Task<SelectGameResult?> Execute(string? startLink, CancellationToken ct)
    {
        await using var landing = await screens.Open(() => view, ct);
        view.BindWallet(DI.Get<Wallet>());
        view.Tabs.Select(GamesId);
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
    private async Task<SelectGameResult?> Visit(string start, CancellationToken ct)
    {
        context = new(start, start);
        while (true)
        {
            var place = PlaceOf(context.FlowId);
            ShowNews();
            ShowPlace(place);
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
            await UpdateFlow.ExecuteUpdateNeeded(ct);
            ct.ThrowIfCancellationRequested();
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;

            selectedGame = null;
            var next = await AsyncFlow.Together<string>()
                .Add(SelectSessionEnd, () => CloseId)
                .Add(async end => (await places[place](context.FlowId, end)).FlowDestinationLink)
                .Add(SelectPlace)
                .AwaitAny(ct);
            ct.ThrowIfCancellationRequested();
            if (next == CloseId)
                return null;
            if (next == PlayId)
            {
                DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
                return selectedGame;
            }
            // The same link again is the same visit again.
            if (next != context.FlowId)
                context = new(next, context.FlowId);
        }
    }

    /// <summary>The place that a link leads to. What leads nowhere in the lobby leads to the games.</summary>
    private string PlaceOf(string link) => LinkingHelper.GetFlowId(link) is var place && places.ContainsKey(place) ? place : GamesId;

    /// <summary>The side menu and the settings leave everything as it is.</summary>
    private void ShowPlace(string place)
    {
        if (!view.Tabs.Values.Contains(place))
            return;
        view.Tabs.Select(place);
        view.EnableWalletButton(place != StoreId);
        if (place != GamesId)
            CloseGamesCatalog();
        // Whoever comes back to a page from the side menu finds its title still there.
        if (place == GamesId || context.PreviousFlowId != SidebarId)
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
    private async Task<string> SelectPlace(CancellationToken ct)
    {
        await Clock.FrameDelay(Patience, ct);
        return await AsyncFlow.Together<string>()
            .Add(view.SelectSideMenu, () => SidebarId)
            .Add(view.Tabs.Picked.Select)
            .Add(view.SelectWalletButton, () => $"{new StoreStartData(ItemType.HardCoin)}")
            .AwaitAny(ct);
    }

    private async Task<LandingSubFlowResult> OpenSideMenu(string link, CancellationToken ct) => LandingSubFlowResult.Create(
        await new SideBarFlow().Execute(ct) switch
        {
            SideBarFlow.Result.OpenSettings => SettingsId,
            SideBarFlow.Result.CloseLanding => CloseId,
            // Whoever would rather stay finds the menu open again.
            SideBarFlow.Result.Logout => await Logout(ct) ? CloseId : link,
            _ => view.Tabs.Values.Contains(context.PreviousFlowId) ? context.PreviousFlowId : GamesId,
        });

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

    private async Task<LandingSubFlowResult> GamesCatalog(string link, CancellationToken ct)
    {
        catalogue ??= await games.OpenCatalogue(ct);
        selectedGame = await games.ChooseGame(catalogue, ct);
        return LandingSubFlowResult.Create(PlayId);
    }

    private void CloseGamesCatalog()
    {
        catalogue?.View.Close();
        catalogue = null;
    }

    private void AcceptRoomInvite(Backend.RoomInviteData invite) =>
        selectedGame = new SelectGameResult(null, GameRoomType.PrivateClient, invite);

    /// <summary>A page with a title in place of the tabs, and perhaps a word on what to do.</summary>
    private Place WithTitle(string title, Place visit, string? subtitle = null) => async (link, ct) =>
    {
        using var stay = CancellationTokenSource.CreateLinkedTokenSource(ct);
        // While a page moves or is at work, the back key leads nowhere. Else it would ask whether to close the app.
        BackHandler.Answer(() => { }, stay.Token).Forget();
        view.SetNewTitle(title.Localise(), ct).Forget();
        try
        {
            await Task.WhenAll(subtitle is null ? Task.CompletedTask : view.ShowSubtitle(subtitle.Localise(), ct), view.Collapse(ct));
            return await visit(link, ct);
        }
        finally
        {
            stay.Cancel();
        }
    };

    private async Task<LandingSubFlowResult> GuestCallToAction(CancellationToken ct)
    {
        GuestRegisterPopupView.Result wish;
        await using (var popup = await screens.Open(() => new GuestRegisterPopupView(), ct))
            wish = await popup.Select(ct);
        var hasAccount = wish == GuestRegisterPopupView.Result.Register && await new RegisterFlow(screens, users).ConvertGuest(ct);
        return LandingSubFlowResult.Create(hasAccount ? CloseId : GamesId);
    }

    private static async Task<LandingSubFlowResult> GuestOnlyPopup(CancellationToken ct)
    {
        await Dialog.ShowMessage(
            "Guests only",
            "This redirect is only available for guests. As you are a full access user, you already have access to all features within the app.",
            ct);
        return LandingSubFlowResult.Create(GamesId);
    }

    private async Task<LandingSubFlowResult> ShowSettings(string link, CancellationToken ct)
    {
        var tutorial = DI.Get<Func<AppPass>>()().Tour;
        // The settings stand where the header and the games were.
        catalogue?.FadeTo(0, FadeSeconds);
        await view.FadeTo(0, FadeSeconds).AwaitCompletion(ct);
        // They lead to the games.
        view.Expand();
        var end = await new SettingsFlow(hasTutorial: tutorial is not null).Execute(link, ct);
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
        return LandingSubFlowResult.Create(staysHere ? GamesId : CloseId);
    }

    /// <summary>Where a link leads, without its tag. What leads nowhere is reported.</summary>
    private string FindStart(string? startLink)
    {
        var rest = LinkingHelper.RemoveTag(startLink);
        switch (LinkingHelper.GetType(startLink))
        {
            case LinkType.App when LinkingHelper.IsValidAppRedirectLink(rest!):
                // Whoever is sent here to leave or to play has only just come.
                return PlaceOf(rest!) == GamesId ? GamesId : rest!;
            case LinkType.Web when LinkingHelper.IsValidWebLink(rest!):
                ZORAnalytics.OpenWelcomeMessageLink(rest!);
                AppManager.OpenUrl(rest!);
                break;
            case LinkType.App:
                Report("invalid app location");
                break;
            case LinkType.Web:
                Report("invalid web address");
                break;
            case LinkType.Invalid:
                Report("invalid formatted link");
                break;
        }
        return GamesId;

        void Report(string what) =>
            AppManager.LogException(new ArgumentException($"Tried to link to {what}: {rest}. Will link to games catalog instead."));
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
            SocialId,
            friends.FriendInviteInbox.Count + invitations.RoomInviteInbox.Count(invite => invite.FromUser.UserId != users.UserProfile?.UserId));
        var seen = DI.Get<SeenItemsPersistence<string>>();
        view.Tabs.SetBadge(
            StoreId,
            StoreViewWrapper.Arrange(DI.Get<Checkout>().Mark(store.StoreItems)).Count(item => !item.Owned && !item.IsExpired && seen.IsNew(item.Id)));
    }
}
