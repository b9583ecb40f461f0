/*
 * Lists gallery pages that show game tables without a server: running games, a passing, a pause
 * and several endings. Each page goes through Start, which has Furnish register content and
 * services and then creates an offline game for made-up players. Pages with a running game let it
 * execute in the background. ShowEnd and ShowSpades leave it unstarted and push their own data
 * into the view, followed by an action that ends the round or the game.
 */
using System.Numerics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Hearts.Table;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Game.Spades.Table;
using Tavorin.Zorvik.Game.Table.Chat;
using Tavorin.Zorvik.Game.Table.Seats;

namespace Tavorin.Zorvik.Game.Table.Gallery;

internal sealed class GamePages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("game/hearts", async _ => await Start(GameMode.Hearts)) { Seconds = 8 },
        new("game/hearts-passing", async _ =>
        {
            await Start(GameMode.Hearts);
            // Start does not wait for the running game, so a few frames pass before the taps to
            // let the table come up.
            await Clock.FrameDelay(4);
            // Three taps along one row, since three cards are passed in Hearts.
            foreach (var place in new[] { 300, 600, 900 })
            {
                // Keeps the taps in separate frames.
                await Clock.FrameDelay(1);
                GameLoop.Current.Pointer.Tap(new Vector2(place, 60));
            }
        }) { Seconds = 8 },
        new("game/hearts-moon", _ => ShowEnd(GameActions.EndRound, (12, 3), (0, 26))) { Seconds = 2 },
        new("game/hearts-end", _ => ShowEnd(GameActions.EndGame, (12, 0), (7, 3), (0, 26), (20, 1))) { Seconds = 3 },
        new("game/spades", async _ => await Start(GameMode.Spades)) { Seconds = 8 },
        new("game/spades-paused", async _ =>
        {
            await Start(GameMode.Spades);
            await Clock.FrameDelay(5);
            // Calls the view directly, because the network service registered in Furnish ignores
            // PauseGame and never calls a pause listener.
            GameLoop.Current.Scene.Root.Find<SpadesView>()!.OnPaused(true);
        }) { Seconds = 6 },
        new("game/spades-round", _ => ShowSpades(GameActions.EndRound, rounds: 6)) { Seconds = 4 },
        new("game/spades-end", _ => ShowSpades(GameActions.EndGame, rounds: 1)) { Seconds = 4 },
        new("game/solitaire", async _ => await Start(GameMode.Solitaire)) { Seconds = 8 },
    ];

    /// <summary>Shows some rounds, each told by the points of the local player and of all others.</summary>
    private static async Task ShowEnd(string action, params (int Own, int Others)[] rounds)
    {
        // The game is created but not executed, so its flow doesn't compete with the data pushed
        // below. Start has to be finished before the view can be found.
        await Start(GameMode.Hearts, play: false);
        var view = GameLoop.Current.Scene.Root.Find<HeartsView>()!;
        var data = new HeartsData([1, 2, 3, 4], CardUtils.GenerateDeck()) { Phase = HeartsPhase.EndRound };
        // Adds up the rounds: (12, 3) and then (0, 26) give player 1 a total of 12 and the others
        // 29 each, on top of the starting score.
        foreach (var (own, others) in rounds)
        {
            // The right side still reads the former data, which is how PlayedRounds and RoundScore
            // grow from round to round. 26 points for the others mean that player 1 shot the moon;
            // any other value means that nobody did.
            data = data with
            {
                PlayedRounds = data.PlayedRounds + 1,
                PlayerThatShotMoon = others == 26 ? 1 : GameData.NoPlayer,
                TrickScore = new([new(1, own), new(2, others), new(3, others), new(4, others)]),
                RoundScore = new(data.RoundScore.Select(total => KeyValuePair.Create(total.Key, total.Value + (total.Key == 1 ? own : others)))),
            };
            // Pushed once per round, so that the view gets every state in turn and not just the
            // final totals.
            view.PushGame(data);
        }
        // Handed over before the action, so the rankings are in place when the view reacts to the
        // end.
        view.UpdateRankings([new("You", 1, -12, 7, true), new("Odette", 1, 8, 3, true), new("Marlowe", 1, 8, 4, true), new("Ingrid", 1, 8, 5, true)]);
        view.PushAction(action);
    }

    /// <summary>Shows what every kind of result looks like: a nil that failed, bags and their price, and a bid that was made.</summary>
    private static async Task ShowSpades(string action, int rounds)
    {
        await Start(GameMode.Spades, play: false);
        var view = GameLoop.Current.Scene.Root.Find<SpadesView>()!;
        // Player 1 bid nil and took a trick, player 3 took 6 on a bid of 3, and players 2 and 4
        // made their bids exactly. The tricks add up to the 13 of a full deal: 1 + 5 + 6 + 1.
        var data = new SpadesData([1, 2, 3, 4], CardUtils.GenerateDeck())
        {
            Phase = SpadesPhase.EndRound,
            Bids = new([new(1, 0), new(2, 5), new(3, 3), new(4, 1)]),
            TrickScore = new([new(1, 1), new(2, 5), new(3, 6), new(4, 1)]),
        };
        // Awards the same tricks again each time. After 6 rounds player 3 has taken 18 tricks over
        // the bid, past the ten at which common Spades rules charge for bags; after 1 round it is
        // 3.
        for (var round = 0; round < rounds; round++)
            data = data.AwardRound() with { PlayedRounds = round + 1 };
        view.PushGame(data);
        view.UpdateRankings([new("You", 1, -12, 7, true)]);
        view.PushAction(action);
    }

    /// <summary>All that a table needs, and the background behind it.</summary>
    public static void Furnish()
    {
        // Runs again for every page, since Start calls it, so anything added here must bear
        // repeated calls.
        GameContent.Register();
        FeatureFlags.SetEnabledFlags([.. FeatureFlagsConstants.DefaultFeatureFlags, FeatureFlagsConstants.SolitaireHints]);
        // Has to come before Instance is used below. The default sprite is also set before the
        // background opens, so that it opens with that picture.
        ViewController.Create();
        BackgroundView.DefaultSprite = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        ViewController.Instance!.OpenBackground();
        DI.Register<INetworkManager>(new Quiet());
        DI.Register<IEmoteLoader>(new PackagedChatContent());
        DI.Register<IPhraseLoader>(new PackagedChatContent());
        DI.Register<ICardLoader>(new ContentLoader());
        DI.Register<IAvatarLoader>(new ContentLoader());
        DI.Register<ISoloGameResults>(new Quiet());
        DI.Register<IInAppReview>(new Quiet());
    }

    /// <summary>
    /// Returns once the game is created. With play the game then runs on unawaited, which lets a
    /// page tap or pause while it goes on.
    /// </summary>
    private static async Task Start(GameMode mode, bool play = true)
    {
        Furnish();
        // The order sets the ids: "You" gets 1, the others 2 to 4. ShowEnd and ShowSpades rely on
        // this when they give points to player 1.
        string[] names = mode == GameMode.Solitaire ? ["You"] : ["You", "Odette", "Marlowe", "Ingrid"];
        // The name also serves as the user id, and the dictionaries below are keyed by it, so two
        // players with the same name would make ToDictionary throw.
        var users = names.Select((name, i) => (Id: (uint)i + 1, Name: name)).ToDictionary(user => user.Id, user => new UserData(user.Name, user.Name));
        // Player 1 gets the first packaged avatar, player 2 the second and so on. With fewer
        // avatars than players ElementAt throws.
        var avatars = users.ToDictionary(user => user.Value.UserID, user => new AvatarData(user.Value.UserName, user.Value.UserID, false, user.Key,
            new UserInventoryItemData(new InventoryItemData(0, "", "", PackagedContent.Avatars.Keys.ElementAt((int)user.Key - 1), InventoryItemType.Avatar), true, 1, false)));
        var match = new ClientsConnectedData(Guid.NewGuid(), null, users, new Dictionary<string, IReadOnlyList<uint>>(), mode, [], mode.GetGameCode());
        var game = await GameFlowCreator.Create(
            new GameSetup(match, [], avatars, users.ToDictionary(user => user.Value.UserID, _ => new GameCosmeticData(null, null, null)), ChatData.Default)
            { IsOffline = true }, default);
        if (play)
            game.Execute(default).Forget();
    }

    /// <summary>
    /// Answers every call at once, without a backend. Tasks are already completed, and pausing and
    /// its listeners do nothing. DisconnectClient is the exception: it raises OnDisconnected for
    /// the subscribers of the same instance.
    /// </summary>
    private sealed class Quiet : INetworkManager, ISoloGameResults, IInAppReview
    {
        public event Action? OnDisconnected;
        public void DisconnectClient(byte[]? info = null) => OnDisconnected?.Invoke();
        public void AddGamePausedListener(Guid matchId, Action<string, bool> listener) { }
        public void RemoveGamePausedListener(Guid matchId) { }
        public void PauseGame(bool pause) { }
        public Task BeginGameScore(Guid matchId, CancellationToken ct) => Task.CompletedTask;
        public Task RestartGameScore(Guid matchId, CancellationToken ct) => Task.CompletedTask;
        /// <summary>
        /// Gives an empty list rather than null, so callers can go through the rankings as usual.
        /// </summary>
        public Task<IReadOnlyList<RankingData>> EndGameScore(Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct) => Task.FromResult<IReadOnlyList<RankingData>>([]);
        public Task CreateOfflineGameResult(long gameId, CancellationToken ct) => Task.CompletedTask;
        public Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct) => Task.CompletedTask;
        public void IncreaseGamesPlayedCount(bool isWin) { }
    }
}
