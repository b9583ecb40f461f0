using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Services.Linking;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Lobby.Rankings;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Zorvik.App.Services.Linking.LinkingConstants.App.Boarding;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>
/// The lobby. Each of its places ends by naming the next one, or when the user picks another one in the header. The side menu lies above
/// them, and whoever closes it goes on where they were.
/// </summary>
public sealed class LandingController
{
    /// <summary>So long after a page has come, a press on the header may still be meant for the last one.</summary>
    private const float Patience = 0.5f;

    private const float FadeSeconds = 0.15f;

    /// <summary>From left to right.</summary>
    private static readonly string[] Tabs = [GamesId, SocialId, RankingsId, StoreId, InventoryId];

    private readonly ViewController screens = DI.Get<ViewController>();
    private readonly UserManager users = DI.Get<UserManager>();
    private readonly FriendManager friends = DI.Get<FriendManager>();
    private readonly RoomInviteManager invitations = DI.Get<RoomInviteManager>();
    private readonly LandingView view = new();

    /// <summary>What happens at each place, given the whole link that leads there.</summary>
    private readonly Dictionary<string, Func<string, CancellationToken, Task<LandingSubFlowResult>>> places;

    /// <summary>Where the side menu leads.</summary>
    private readonly Choice<string> away = new();
    private SelectGameResult? selectedGame;

    public LandingController()
    {
        var isGuest = users.UserProfile is { IsGuest: true };
        var (own, foreign) = isGuest ? (GuestSettingsId, FullAccessSettingsId) : (FullAccessSettingsId, GuestSettingsId);
        places = new()
        {
            [GamesId] = GamesCatalog,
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
    }

    /// <summary>
    /// Ends when the user wants to play; what, is the result. Null if they have signed out, or have a new account: then everything begins anew.
    /// </summary>
    /// <param name="startLink">Leads to a place of the lobby, or to a page on the web.</param>
    /// <param name="ct">Ends the visit.</param>
    public async Task<SelectGameResult?> Execute(string? startLink, CancellationToken ct)
    {
        await using var landing = await screens.Open(() => view, ct);
        view.BindWallet(DI.Get<Wallet>());
        foreach (var tab in Tabs)
            view.Tabs.Add(tab, $"view.landing.label.{tab}");
        view.Expand();
        friends.OnRequestsUpdated += ShowNews;
        invitations.OnInviteInboxUpdated += ShowNews;
        users.OnProfileUpdated += ShowUser;
        try
        {
            ShowNews();
            ShowUser();
            await AskForReview(ct);
            await Visit(FindPlace(startLink), ct);
            return selectedGame;
        }
        finally
        {
            friends.OnRequestsUpdated -= ShowNews;
            invitations.OnInviteInboxUpdated -= ShowNews;
            users.OnProfileUpdated -= ShowUser;
        }
    }

    private async Task Visit(string link, CancellationToken ct)
    {
        while (!ct.IsCancellationRequested)
        {
            var place = places.ContainsKey(LinkingHelper.GetFlowId(link)) ? LinkingHelper.GetFlowId(link) : GamesId;
            view.Tabs.Select(place);
            view.EnableWalletButton(place != StoreId);
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
            await AsyncFlow.Branch()
                .AddBranch(end => places[place](link, end), result => link = result.FlowDestinationLink)
                .AddBranch(SelectPlace, other => link = other)
                .AddBranch(away.Select, other => link = other)
                .AddBranch(CheckVersion)
                .AddBranch(SelectSessionEnd, () => link = CloseId)
                .On(view.SelectSideMenu, OpenSideMenu)
                .Await(ct);
            if (link is PlayId or CloseId)
                return;
        }
    }

    /// <summary>Never ends by itself, but nothing goes on if this version of the app can't be used any more.</summary>
    private static async Task CheckVersion(CancellationToken ct)
    {
        await UpdateFlow.ExecuteUpdateNeeded(ct);
        await AsyncUtil.Infinite(ct);
    }

    /// <summary>Somebody has signed the user out elsewhere, or has changed the password there.</summary>
    private async Task SelectSessionEnd(CancellationToken ct)
    {
        var backend = DI.Get<ApiClient>();
        do
            await NextEvent.Raised(handler => backend.OnSessionEnded += handler, handler => backend.OnSessionEnded -= handler, ct);
        while (users.LoggedIn);
    }

    /// <summary>Another tab, or the place where coins are to be had.</summary>
    private async Task<string> SelectPlace(CancellationToken ct)
    {
        await Clock.FrameDelay(Patience, ct);
        return await AsyncFlow.Together<string>()
            .Add(view.Tabs.Picked.Select)
            .Add(view.SelectWalletButton, () => $"{new StoreStartData(ItemType.HardCoin)}")
            .AwaitAny(ct);
    }

    private async Task OpenSideMenu(CancellationToken ct)
    {
        switch (await new SideBarFlow().Execute(ct))
        {
            case SideBarFlow.Result.OpenSettings:
                away.Choose(SettingsId);
                break;
            case SideBarFlow.Result.CloseLanding:
                away.Choose(CloseId);
                break;
            case SideBarFlow.Result.Logout when await Logout(ct):
                away.Choose(CloseId);
                break;
        }
    }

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
        selectedGame = await new GamesFlow().ChooseGame(ct);
        return LandingSubFlowResult.Create(PlayId);
    }

    private void AcceptRoomInvite(Backend.RoomInviteData invite) =>
        selectedGame = new SelectGameResult(null, GameRoomType.PrivateClient, invite);

    /// <summary>A page for which a guest needs an account, and is invited to get one.</summary>
    private Func<string, CancellationToken, Task<LandingSubFlowResult>> ForMembers(
        string title, Func<string, CancellationToken, Task<LandingSubFlowResult>> visit) => (link, ct) =>
        users.UserProfile!.IsGuest ? GuestCallToAction(ct) : WithTitle(title, visit)(link, ct);

    /// <summary>A page with a title in place of the tabs, and perhaps a word on what to do.</summary>
    private Func<string, CancellationToken, Task<LandingSubFlowResult>> WithTitle(
        string title, Func<string, CancellationToken, Task<LandingSubFlowResult>> visit, string? subtitle = null) => async (link, ct) =>
    {
        using var stay = CancellationTokenSource.CreateLinkedTokenSource(ct);
        HoldBackKey(stay.Token).Forget();
        view.SetNewTitle(title.Localise(), ct).Forget();
        try
        {
            await Task.WhenAll(subtitle is null ? Task.CompletedTask : view.ShowSubtitle(subtitle.Localise(), ct), view.Collapse(ct));
            return await visit(link, ct);
        }
        finally
        {
            stay.Cancel();
            view.Expand();
        }
    };

    /// <summary>While a page moves or is at work, the back key leads nowhere. Else it would ask whether to close the app.</summary>
    private static async Task HoldBackKey(CancellationToken ct)
    {
        while (true)
            await BackHandler.SelectBack(ct);
    }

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
        var tutorial = DI.Find<ITutorialProgression>();
        // The menu of the settings stands where the header was.
        await view.FadeTo(0, FadeSeconds).AwaitCompletion(ct);
        var end = await new SettingsFlow(hasTutorial: tutorial is not null).Execute(link, ct);
        var staysHere = end == SettingState.Closed && users.LoggedIn;
        if (staysHere)
            view.FadeTo(1, FadeSeconds);
        if (end == SettingState.TutorialReset)
        {
            tutorial?.Reset();
            ZORAnalytics.TourReset();
        }
        return LandingSubFlowResult.Create(staysHere ? GamesId : CloseId);
    }

    /// <summary>Where a link leads, without its tag. What leads nowhere is reported.</summary>
    private static string FindPlace(string? startLink)
    {
        var rest = LinkingHelper.RemoveTag(startLink);
        switch (LinkingHelper.GetType(startLink))
        {
            case LinkType.App when LinkingHelper.IsValidAppRedirectLink(rest!):
                // Whoever is sent here to leave or to play has only just come.
                return rest is LogoutId or PlayId or CloseId ? GamesId : rest!;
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

    /// <summary>Asks now and then whether the user likes the app. That it fails is nobody's business.</summary>
    private static async Task AskForReview(CancellationToken ct)
    {
        var reviews = DI.Get<InAppReviewManager>();
        if (!reviews.AppShouldAskForReview)
            return;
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

    private void ShowUser() => view.UpdateProfilePicture(users.UserProfile);

    /// <summary>Who waits for an answer of the user.</summary>
    private void ShowNews() => view.Tabs.SetBadge(
        SocialId, friends.FriendInviteInbox.Count + invitations.RoomInviteInbox.Count(invite => invite.FromUser.UserId != users.UserProfile?.UserId));
}
