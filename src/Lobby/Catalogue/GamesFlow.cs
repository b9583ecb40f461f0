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
/// The choice of a game, and that game to its end. Whoever has no backend chooses among the games that the app brings along, and plays them
/// against computer players.
/// </summary>
public sealed class GamesFlow(AppPass app)
{
    private const long Nobody = -1;

    /// <summary>Tells what people should know while they choose, such as that there is no connection.</summary>
    public Func<string?> Notice { private get; init; } = () => null;

    /// <summary>What the catalogue shows now.</summary>
    public GameCatalogView.Data Games => new(
        app.Users.UserProfile?.UserId ?? Nobody, app.Games.GameList.Count > 0 ? app.Games.GameList : GamesDataExtensions.Packaged, Notice());

    /// <summary>Waits until the user wants to play.</summary>
    public async Task<SelectGameResult> ChooseGame(CancellationToken ct)
    {
        await using var page = await OpenCatalogue(ct);
        return await ChooseGame(page, ct);
    }

    /// <summary>For whoever keeps the catalogue open while the user is busy elsewhere.</summary>
    public async Task<GameCatalogView> OpenCatalogue(CancellationToken ct)
    {
        var page = await app.Screens.Open(() => new GameCatalogView(), ct, page => page.SetData(Games));
        Refresh(page).Forget();
        return page;
    }

    /// <inheritdoc cref="ChooseGame(CancellationToken)"/>
    public async Task<SelectGameResult> ChooseGame(GameCatalogView page, CancellationToken ct)
    {
        // A developer can close any page, and then the choice is over.
        using var open = CancellationTokenSource.CreateLinkedTokenSource(ct, page.Lifetime);
        SelectGameResult? chosen = null;
        await AsyncFlow.Branch()
            .AddBranch(async end =>
            {
                while (chosen is null)
                {
                    var game = await page.PlayGame.Select(end);
                    await UpdateFlow.WarnOfPlannedUpdate(app.Updates, end);
                    chosen = await SelectGame(game, end);
                }
            })
            .On(page.ShowGameInfo.Select, async (game, end) =>
            {
                await ShowGameInfoView(game, end);
                // It may have become a favourite there.
                page.SetData(Games);
            })
            .Await(open.Token);
        return chosen!;
    }

    /// <summary>Asks with whom a game is played, if there is a choice. Null if the user has thought better of it.</summary>
    public async Task<SelectGameResult?> SelectGame(GamesData data, CancellationToken ct)
    {
        if (app.Users.UserProfile is not { } user || data.GameId == 0 || IsGameOfflineOnly(GameModeExtensions.GetGameMode(data.GameCode)))
            return new SelectGameResult(data, GameRoomType.Bots);
        var isAlone = data.PlayersMax == 1;
        if (isAlone && FeatureFlags.Enabled(FeatureFlagsConstants.SolitaireRankedOnly))
            return new SelectGameResult(data, GameRoomType.PrivateHost);
        var modes = isAlone ? ModeContentData.CreateForSoloGame() : ModeContentData.CreateForMultiplayerGame(user.IsGuest);
        await using var page = await app.Screens.Open(() => new PlayGameView(), ct, page => page.SetData(new(user, data, modes)));
        SelectGameResult? chosen = null;
        await AsyncFlow.Branch()
            .AddBranch(page.Mode.Select, mode => chosen = new SelectGameResult(data, mode))
            .AddBranch(page.SelectGone)
            .On(page.UserIdVisual.Select, end => UserIdVisualViewHelper.ShareSocial(app.Users, page.UserIdVisual, end))
            .Await(ct);
        if (chosen is not null)
            ZORAnalytics.PlayGame(data.GameCode, NameOf(chosen.GameRoomType));
        return chosen;
    }

    /// <summary>Plays what was chosen. What goes wrong is told here.</summary>
    public async Task GameFlow(SelectGameResult result, CancellationToken ct)
    {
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

    /// <summary>Whether a game has no tables online.</summary>
    public static bool IsGameOfflineOnly(GameMode gameMode) => FeatureFlags.Enabled(Game.Games.Of(gameMode).OfflineFlag);

    private static string NameOf(GameRoomType type) => type switch
    {
        GameRoomType.Public => "public",
        GameRoomType.Bots => "bot",
        _ => "private",
    };

    /// <summary>The backend's list may come after the page, and so may the user and the reason why there is no connection.</summary>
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
