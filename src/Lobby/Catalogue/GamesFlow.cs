using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>
/// Lets the user choose a game, and plays it. Without a backend, the user has the games that come with the app, against computer players.
/// </summary>
public sealed class GamesFlow(AppPass app)
{
    private const long NoUser = -1;

    /// <summary>Finds a notice for the catalogue, such as that there is no connection.</summary>
    public Func<string?> Notice { private get; init; } = () => null;

    /// <summary>Whether the user has chosen a game, and is at its house rules or beyond.</summary>
    public bool IsAboutToPlay { get; private set; }

    /// <summary>What the catalogue shows now.</summary>
    public GameCatalogView.Data Games
    {
        get
        {
            // Favourites are stored under the backend's ids, which the packaged games don't have.
            var (userId, games) = app.Games.GameList is { Count: > 0 } known
                ? (app.Users.UserProfile?.UserId ?? NoUser, known)
                : (NoUser, GamesDataExtensions.Packaged);
            return new(userId, games, Notice(), HasChosenServer: app.Servers.Chosen is not null);
        }
    }

    /// <summary>Waits until the user wants to play.</summary>
    public async Task<SelectGameResult> ChooseGame(CancellationToken ct)
    {
        await using var page = await OpenCatalogue(ct);
        return await ChooseGame(page, ct);
    }

    /// <summary>Opens the catalogue without waiting for a choice, so that it can stay open below other screens.</summary>
    public async Task<GameCatalogView> OpenCatalogue(CancellationToken ct)
    {
        var page = await app.Screens.Open(() => new GameCatalogView(), ct, page => page.SetData(Games));
        page.LeaveServer.Clicked += app.Servers.Leave;
        Refresh(page).Forget();
        return page;
    }

    /// <inheritdoc cref="ChooseGame(CancellationToken)"/>
    public async Task<SelectGameResult> ChooseGame(GameCatalogView page, CancellationToken ct)
    {
        // A developer can close any page, which ends the choice.
        using var open = CancellationTokenSource.CreateLinkedTokenSource(ct, page.Lifetime);
        SelectGameResult? chosen = null;
        await AsyncFlow.Branch()
            .AddBranch(async end =>
            {
                while (chosen is null)
                {
                    var game = await page.PlayGame.Select(end);
                    await UpdateFlow.WarnOfPlannedUpdate(app.Updates, end);
                    if (await SelectGame(game, end) is { } choice)
                        chosen = await SelectRules(choice, end);
                }
            })
            .On(page.ShowGameInfo.Select, async (game, end) =>
            {
                await ShowGameInfoView(game, end);
                // The user may have marked the game as a favourite there.
                page.SetData(Games);
            })
            .Await(open.Token);
        return chosen!;
    }

    /// <summary>Asks with whom the game is played, if there is a choice. Null if the user has closed the window.</summary>
    public async Task<SelectGameResult?> SelectGame(GamesData data, CancellationToken ct)
    {
        if (app.Users.UserProfile is not { } user || data.GameId == 0 || IsGameOfflineOnly(GameModeExtensions.GetGameMode(data.GameCode)))
            return new SelectGameResult(data, GameRoomType.Bots);
        var isAlone = data.PlayersMax == 1;
        if (isAlone && FeatureFlags.Enabled(FeatureFlagsConstants.SolitaireRankedOnly))
            return new SelectGameResult(data, GameRoomType.PrivateHost);
        var modes = isAlone ? ModeContentData.CreateForSoloGame() : ModeContentData.CreateForMultiplayerGame(user.IsGuest);
        var page = await app.Screens.Open(() => new PlayGameView(), ct, page => page.SetData(new(user, data, modes)));
        SelectGameResult? chosen = null;
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(page.Mode.Select, mode => chosen = new SelectGameResult(data, mode))
                .AddBranch(page.SelectGone)
                .On(page.UserIdVisual.Select, end => UserIdVisualViewHelper.ShareSocial(app.Users, page.UserIdVisual, end))
                .Await(ct);
        }
        finally
        {
            // The window with the rules comes in while this one goes, so that the lobby behind them doesn't light up between the two.
            page.View.Close();
        }
        if (chosen is not null)
            ZORAnalytics.PlayGame(data.GameCode, NameOf(chosen.GameRoomType));
        return chosen;
    }

    /// <summary>Asks for the house rules, if the user may choose them. Null if the user has closed the window.</summary>
    private async Task<SelectGameResult?> SelectRules(SelectGameResult choice, CancellationToken ct)
    {
        var rules = Game.Games.RuleSettings;
        var game = choice.GameDto!;
        if (choice.GameRoomType is not (GameRoomType.PrivateHost or GameRoomType.Bots) || !rules.HasSettings(game.GameCode))
            return choice;
        IsAboutToPlay = true;
        var page = await app.Screens.Open(
            () => new GameSettingsView(), ct, page => page.SetData(new(game, rules[game.GameCode], choice.GameRoomType)));
        SelectGameResult? chosen = null;
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(page.PlayGame.Select, values => chosen = choice with { Rules = values })
                .AddBranch(page.SelectGone)
                .Await(ct);
        }
        finally
        {
            // The lobby goes together with this window. After it, the lobby would light up once more.
            page.View.Close();
        }
        IsAboutToPlay = chosen is not null;
        return chosen;
    }

    /// <summary>Plays the chosen game. A failure is shown in a dialog.</summary>
    public async Task GameFlow(SelectGameResult result, CancellationToken ct)
    {
        app.InvitationNotices.HasChosenGame = true;
        try
        {
            await new GameRoomLoadingController(app, result).Execute(ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>Whether a game can't be played online.</summary>
    public static bool IsGameOfflineOnly(GameMode gameMode) => FeatureFlags.Enabled(Game.Games.Of(gameMode).OfflineFlag);

    private static string NameOf(GameRoomType type) => type switch
    {
        GameRoomType.Public => "public",
        GameRoomType.Bots => "bot",
        _ => "private",
    };

    /// <summary>Updates the catalogue when the list of games, the user or the notice has changed.</summary>
    private async Task Refresh(GameCatalogView page)
    {
        while (true)
        {
            await NextEvent.Raised(Subscribe, Unsubscribe, page.Lifetime);
            page.SetData(Games);
        }

        void Subscribe(Action heard)
        {
            app.Games.OnUpdated += heard;
            app.Users.OnUserChanged += heard;
            app.Gatekeeper.OnAnswered += heard;
        }

        void Unsubscribe(Action heard)
        {
            app.Games.OnUpdated -= heard;
            app.Users.OnUserChanged -= heard;
            app.Gatekeeper.OnAnswered -= heard;
        }
    }

    private async Task ShowGameInfoView(GamesData game, CancellationToken ct)
    {
        ZORAnalytics.GameInfo(game.GameCode);
        await using var page = await app.Screens.Open(() => new GameInfoView(), ct, page => page.SetData(new(Games.UserId, game)));
        await page.SelectGone(ct);
    }
}
