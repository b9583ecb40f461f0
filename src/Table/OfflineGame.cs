using System.Collections.Immutable;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>A game that runs on this device: a person at the table, and computer players at all other seats.</summary>
internal static class OfflineGame
{
    /// <summary>The first player is the person. All others move by themselves.</summary>
    public static async Task<IGameFlow> Create<TData, TView>(
        GameDefinition<TData> game, GameSetup setup, IReadOnlyList<uint> players, CancellationToken ct)
        where TData : GameData
        where TView : GameView<TData>
    {
        var (network, delay) = (DI.Get<INetworkManager>(), new PausableDelay());
        var start = game.NewGame(players, DefaultAutoPlayConstants.GetAutoMoveTime(setup.IsPrivate, isOffline: true));
        var host = new GameHost { Delay = delay, Random = setup.Random, Disconnects = new LocalDisconnectHandler(network) };
        var rankings = new MockRankingsSender();
        if (game.Mode is GameMode.Hearts or GameMode.Solitaire && FeatureFlags.Enabled(FeatureFlagsConstants.MockRankingsInOffline))
            host = host with { Scores = new MockScoreSender(UserIdsOf(setup), host.Random), Rankings = rankings };
        TView? view = null;
        return await GameAssembly.Assemble(
            players.Select(player => new QorvCommons.Async.Runtime.Flow.Select<Seat<TData>>(cancelled =>
                player == players[0] ? SeatPerson(cancelled) : Task.FromResult(SeatComputer(player)))),
            () => game.CreateFlow(start, setup.Rules, isCapped: false, host with { QuitHandler = new LocalGameQuitter(network, view!, view!.Lifetime) }),
            ct);

        Seat<TData> SeatComputer(uint player)
        {
            var seat = game.CreateComputerSeat(start, player, host, ct);
            return IsOn(game.ShowCardsFlags?.All) && !IsOn(game.ShowCardsFlags?.One) ? new Seat<TData>(seat.Client, []) : seat;
        }

        async Task<Seat<TData>> SeatPerson(CancellationToken cancelled)
        {
            var pictures = new AvatarUIResourceLoader(DI.Get<IAvatarLoader>());
            try
            {
                var table = await Describe(setup, start, players, pictures, cancelled) with { HasWon = data => game.HasWon(data, players[0]) };
                view = ViewController.Instance!.OpenView<TView>();
                view.SetData(table);
                if (!table.Players.IsGuest(players[0]))
                    rankings.OnRankingsReceived += view.UpdateRankings;
                // Who plays alone has all the time in the world.
                if (players.Count > 1 && FeatureFlags.Enabled(FeatureFlagsConstants.PauseInOffline))
                    (view.PauseHandler, view.CanPause) = (new OfflinePauser([view]), true);
                view.OnPauseChanged += delay.OnPaused;
                if (FeatureFlags.Enabled(FeatureFlagsConstants.MockServerStatus))
                    view.Object.Add(new ServerStatusKeys(view.ServerStatusDisplay));

                var analytics = new ClientAnalytics<TData>(game, players[0], CreateAnalytics(setup.GameId));
                analytics.BeginListeningForQuit(view, view.Lifetime);
                return new Seat<TData>(
                    new GameClient<TData>(players[0], game.MustAct, [view, analytics], ct, Release),
                    GetHiddenRegions(game, host.Random));
            }
            catch
            {
                Release();
                throw;
            }

            void Release()
            {
                view?.View.Close();
                pictures.Dispose();
            }
        }
    }

    /// <summary>Loads what the players look like, and their cards.</summary>
    private static async Task<GameTable<TData>> Describe<TData>(
        GameSetup setup, TData start, IReadOnlyList<uint> players, AvatarUIResourceLoader pictures, CancellationToken ct)
        where TData : GameData
    {
        var cards = DI.Get<ICardLoader>();
        var decks = new Dictionary<uint, CardDeck>();
        foreach (var (player, look) in setup.Match.ByPlayer(setup.Cosmetics))
        {
            decks.Add(player, await cards.LoadDeck(
                look.Front?.InventoryItem?.RemoteContentId ?? CardContentConstants.DefaultFrontId,
                look.Back?.InventoryItem?.RemoteContentId ?? CardContentConstants.DefaultBackId,
                ct));
        }
        var avatars = setup.Match.ByPlayer(setup.Avatars);
        var images = await pictures.LoadAvatarOrProfileImages(avatars, tryUseProfileImage: true, ct);
        return new GameTable<TData>(start, new TablePlayers(players[0], avatars, images, UserIdsOf(setup)), decks, setup.Rules)
        {
            Chat = setup.Chat,
            IsBotsGame = players.Count > 1,
        };
    }

    private static Dictionary<uint, string> UserIdsOf(GameSetup setup) =>
        setup.Match.ClientIdAndUserData.ToDictionary(player => player.Key, player => player.Value.UserID);

    private static IGameAnalytics CreateAnalytics(long gameId) => DebugBuild.IsOn
        ? new EditorClientAnalytics(isOffline: true, gameId, DI.Get<IInAppReview>())
        : new ZorClientAnalytics(isOffline: true, gameId, DI.Get<ISoloGameResults>(), DI.Get<IInAppReview>());

    /// <summary>A developer may want to look into the computer players' hands.</summary>
    private static ImmutableArray<byte> GetHiddenRegions<TData>(GameDefinition<TData> game, Random random)
        where TData : GameData
    {
        var hidden = game.GetHiddenRegions(seat: 0);
        return IsOn(game.ShowCardsFlags?.One) ? hidden.RemoveAt(random.Next(hidden.Length))
            : IsOn(game.ShowCardsFlags?.All) ? []
            : hidden;
    }

    private static bool IsOn(string? flag) => flag is not null && FeatureFlags.Enabled(flag);
}
