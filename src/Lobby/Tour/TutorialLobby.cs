/*
 * Plays the chapters of the tour on a landing page, a games page and a guide above them, all
 * created for this tour. Open must come first; then Execute runs one chapter method at a time, and
 * disposal closes the three screens. A chapter hands its steps to Show or Point, which put the
 * bubble at an element and wait for the user. The pages don't react to presses themselves, so the
 * chapters open pages and switch tabs in code.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>
/// A copy of the lobby for the guided tour. The user can press only what the tour explains, and that leads to the next step.
/// </summary>
/// <param name="user">The user who sees the tour.</param>
internal sealed class TutorialLobby(AppPass app, UserProfileData user) : IAsyncDisposable
{
    private const float FadeSeconds = 0.15f;

    private readonly TutorialView guide = new();
    private readonly LandingView header = new();
    private readonly GameCatalogView games = new();
    private readonly GameCatalogView.Data catalogue = new GamesFlow(app).Games;
    private ChapterData chapter = new(0, 0);

    /// <summary>
    /// The guide bypasses the generic Open below, which would turn off input on its content: the
    /// bubble's buttons must stay pressable.
    /// </summary>
    public Task Open(CancellationToken ct) => Task.WhenAll(
        app.Screens.Open(() => guide, ct), Open(header, Fill, ct), Open(games, page => page.SetData(catalogue), ct));

    public async ValueTask DisposeAsync() =>
        await Task.WhenAll(new Screen[] { guide, header, games }.Select(screen => screen.DisposeAsync().AsTask()));

    /// <summary>Shows a chapter. Answers false if the user has left the tour before its end.</summary>
    public async Task<bool> Execute(Select steps, ChapterData number, CancellationToken ct)
    {
        // Point passes this to the bubble, so it must be set before the steps start.
        chapter = number;
        var isComplete = false;
        // The branch that ends first decides. The back key clicks the skip button too, so it also
        // ends the chapter here and isComplete stays false.
        await AsyncFlow.Branch().AddBranch(steps, () => isComplete = true).AddBranch(guide.SelectSkip).Await(ct);
        // Without this, a cancelled chapter could return false like a skip, and the caller would
        // take it as the user's choice to leave the tour.
        ct.ThrowIfCancellationRequested();
        return isComplete;
    }

    public async Task SayGoodbye(CancellationToken ct)
    {
        // The chapter about settings leaves its bubble open. If the later chapters were already
        // completed, nothing else has closed it by now.
        await guide.HideDialog(ct);
        await Dialog.ShowMessage("view.tutorial.end_dialog.title".Localise(), "view.tutorial.end_dialog.body".Localise(), ct);
    }

    public async Task Settings(CancellationToken ct)
    {
        await Show(ct, new Step("tutorial.settings.open_side", header.SideMenuLocation));
        await using (var menu = await Open(new SideMenuView(), menu => menu.SetData(new(user, app.Host)), ct))
        {
            if (user.IsGuest)
                await Show(ct, new Step("tutorial.settings.guest_convert", menu.Register));
            else if (!app.Host.IsAlone)
                await Show(ct, new Step("tutorial.settings.user_id", menu.UserId));
            await Show(ct, new Step("tutorial.settings.open_settings", menu.Settings));
        }
        await BrowseSettings(ct);
    }

    public async Task Friends(CancellationToken ct)
    {
        await Show(ct, new Step("tutorial.social.open_social", header.Tabs[new Link.Social()]));
        header.Tabs.Select(new Link.Social());
        // The games page is only faded, not closed, since the chapter about games points at one of
        // its cards later.
        await InPlaceOf([games], BrowseFriends, ct);
        header.Tabs.Select(new Link.Games());
    }

    public Task Leaderboards(CancellationToken ct) => Show(ct, new Step("tutorial.rankings.open", header.Tabs[new Link.Rankings()]));

    public async Task Games(CancellationToken ct)
    {
        var card = games.Cards[0];
        await Show(ct, new("tutorial.games.instructions", card.InfoButton), new("tutorial.games.favorite", card.FavoriteButton));
        // Without Hearts in the catalogue, the chapter ends after two steps. It returns normally,
        // so it still counts as complete.
        if (catalogue.Games.FirstOrDefault(game => game.GameCode == GameMode.Hearts.GetGameCode()) is not { } hearts)
            return;
        if (GamesFlow.IsGameOfflineOnly(GameMode.Hearts))
        {
            await Show(ct, new Step("tutorial.games.start_game_bots", card.PlayButton));
            return;
        }
        await using var play = await Open(
            new PlayGameView(), page => page.SetData(new(user, hearts, ModeContentData.CreateForMultiplayerGame(user.IsGuest))), ct);
        // The types must be unique, or ToDictionary throws. A missing type throws at the lookups
        // below; for guests, PrivateHost isn't looked up.
        var modes = play.Modes.ToDictionary(mode => mode.Type, mode => mode.Button);
        if (!user.IsGuest)
            await Show(ct, new Step("tutorial.games.start_game_private", modes[GameRoomType.PrivateHost]));
        await Show(
            ct,
            new("tutorial.games.start_game_public", modes[GameRoomType.Public]),
            new("tutorial.games.start_game_bots", modes[GameRoomType.Bots]));
    }

    public Task Inventory(CancellationToken ct) => Show(ct, new Step("tutorial.inventory.open", header.Tabs[new Link.Inventory()]));

    public Task Store(CancellationToken ct) => Show(ct, new Step("tutorial.store.open", header.Tabs[new Link.Store()]));

    private async Task BrowseSettings(CancellationToken ct)
    {
        await using var settings = await Open(new MenuView(), menu =>
        {
            menu.SetData(Link.Settings.Pages);
            menu.SelectItem(SettingState.Account, instantly: true);
        }, ct);
        // The bubble stays open until the lobby is back.
        if (user.IsGuest)
        {
            await using var account = await Open(new SettingsGuestAccountView(), page => page.SetData(true), ct);
            await Point(new("tutorial.settings.browse_settings", account.ResetTour), ct);
        }
        else
        {
            var data = new SettingsAccountView.Data(user, app.Users.UserPreferences, HasTour: true, app.Host);
            await using var account = await Open(new SettingsAccountView(), page => page.SetData(data), ct);
            await Point(new("tutorial.settings.browse_settings", account.ResetTutorial), ct);
        }
    }

    private async Task BrowseFriends(CancellationToken ct)
    {
        var noFriends = new FriendsViewData(user, [], [], [], 0, 0);
        await using var friends = await Open(new FriendsView(), page => page.SetData(noFriends), ct);
        // Not awaited, so the steps don't wait for the avatar. The lists stay empty, as the copy
        // replaces only the avatar.
        SocialFlow.AddAvatar(app, friends, avatar => noFriends with { Avatar = avatar }).Forget();
        await Show(
            ct,
            new("tutorial.social.send_invite", friends.SendFriendRequestLocation),
            new("tutorial.social.share", friends.ShareLocation),
            new("tutorial.social.requests", friends.FriendRequestsLocation),
            new("tutorial.social.invites", friends.RoomInvitesLocation));
    }

    /// <summary>Fades these screens out, shows something else, and fades them in again.</summary>
    private static async Task InPlaceOf(Screen[] screens, Select browse, CancellationToken ct)
    {
        Fade(0);
        // Fade only starts the tweens, so this waits as long as they last. Otherwise the other
        // page would open while these screens are still visible.
        await Clock.FrameDelay(FadeSeconds, ct);
        await browse(ct);
        Fade(1);

        void Fade(float opacity) => Array.ForEach(screens, screen => screen.FadeTo(opacity, FadeSeconds));
    }

    private void Fill(LandingView view)
    {
        view.Tabs.Select(new Link.Games());
        view.UpdateProfilePicture(user);
        view.Expand();
    }

    private Task<T> Open<T>(T screen, Action<T> fill, CancellationToken ct)
        where T : Screen => app.Screens.Open(() => screen, ct, shown =>
    {
        fill(shown);
        // With this off, a press on the lit element counts only as "next" in the guide, and the
        // page's own action doesn't run.
        shown.Object.Children[0].Interactive = false;
    });

    /// <summary>Shows one step after the other, and then closes the bubble.</summary>
    private async Task Show(CancellationToken ct, params Step[] steps)
    {
        foreach (var step in steps)
            await Point(step, ct);
        // Needed only after the last step: between steps, ShowDialog hides the bubble itself while
        // the light moves straight to the next element.
        await guide.HideDialog(ct);
    }

    private async Task Point(Step step, CancellationToken ct)
    {
        // "tutorial.settings.open_side" is cut at its last dot and gives
        // "tutorial.settings.title", so steps whose keys begin alike share a title. A key without
        // a dot would throw, as LastIndexOf returns -1.
        var title = $"{step.Text[..step.Text.LastIndexOf('.')]}.title";
        await guide.ShowDialog(step.Target, new(title.Localise(), step.Text.Localise(), chapter), ct);
        await guide.SelectNext(ct);
        // If the wait ends quietly on cancellation, this keeps the chapter from going on to its
        // next step or counting as complete.
        ct.ThrowIfCancellationRequested();
    }

    /// <param name="Text">The key of the bubble's text. The key of its title begins with the same words.</param>
    /// <param name="Target">The element that the bubble explains.</param>
    private sealed record Step(string Text, IScenePart Target);
}
