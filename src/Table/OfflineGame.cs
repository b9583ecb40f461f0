using System.Collections.Immutable;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>A game that runs on this device, with the user and computer players.</summary>
internal sealed class OfflineGame<TData>(GameDefinition<TData> game, GameSetup setup, TableServices services)
    where TData : GameData
{
    private readonly ImmutableArray<uint> players = [.. setup.Match.ClientIdAndUserData.Keys.Order()];
    private readonly PausableDelay delay = new();
    private readonly MockRankingsSender rankings = new();

    private static bool IsOn(string? flag) => flag is not null && FeatureFlags.Enabled(flag);

    private bool ShowsOneHand => IsOn(game.ShowCardsFlags?.One);

    private bool ShowsAllHands => !ShowsOneHand && IsOn(game.ShowCardsFlags?.All);

    /// <summary>Makes the game. The first player is the user, all others are computer players.</summary>
    public async Task<IGameFlow> Create(Func<TableSetup<TData>, GameView<TData>> lay, CancellationToken ct)
    {
        var start = game.NewGame(players, DefaultAutoPlayConstants.GetAutoMoveTime(setup.IsPrivate, isOffline: true));
        var host = new GameHost { Delay = delay, Random = setup.Random };
        if (FeatureFlags.Enabled(FeatureFlagsConstants.MockRankingsInOffline))
            host = host with { Scores = new MockScoreSender(setup.Match.UserIds, host.Random), Rankings = rankings };
        return await GameAssembly.Assemble(
            players.Select(player => new Select<Seat<TData>>(cancelled => player == players[0]
                ? new PersonSeat<TData>(game, setup, services, player).Take(lay, start, GetHiddenRegions(), Prepare, cancelled)
                : Task.FromResult(SeatComputer(player)))),
            () => game.CreateFlow(start, setup.Rules, isCapped: false, host),
            ct);

        void Prepare(GameView<TData> view)
        {
            host = host with
            {
                QuitHandler = new LocalGameQuitter(services.Network, view, view.Lifetime),
                Disconnects = new LocalDisconnectHandler(services.Network),
            };
            if (!setup.Match.ByPlayer(setup.Avatars)[players[0]].IsGuest)
                rankings.OnRankingsReceived += view.UpdateRankings;
            // A game for one has no time limit, so it needs no pause.
            if (players.Length > 1 && FeatureFlags.Enabled(FeatureFlagsConstants.PauseInOffline))
                (view.PauseHandler, view.CanPause) = (new OfflinePauser([view]), true);
            view.OnPauseChanged += delay.OnPaused;
            if (FeatureFlags.Enabled(FeatureFlagsConstants.MockServerStatus))
                view.Object.Add(new ServerStatusKeys(
                    view.ServerStatusDisplay, view.Object.FindAll<PlayerUI>().FirstOrDefault(seat => seat.PlayerID == players[0])));
        }

        Seat<TData> SeatComputer(uint player)
        {
            var seat = game.CreateComputerSeat(start, player, host, ct);
            return ShowsAllHands ? new Seat<TData>(seat.Client, []) : seat;
        }
    }

    /// <summary>The hidden regions. For developers, feature flags can show the hands of computer players.</summary>
    private ImmutableArray<byte> GetHiddenRegions()
    {
        var hidden = game.GetHiddenRegions(seat: 0);
        // The first hidden regions are the hands of the other players.
        return ShowsOneHand ? hidden.RemoveAt(setup.Random.Next(players.Length - 1)) : ShowsAllHands ? [] : hidden;
    }
}
