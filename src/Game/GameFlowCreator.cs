using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Hearts.Table;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Solitaire.Table;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Game.Spades.Table;
using Tavorin.Zorvik.Game.Table;

namespace Tavorin.Zorvik.Game;

/// <summary>The one way into every game.</summary>
public static class GameFlowCreator
{
    /// <summary>Puts a game together, with its table if this device has one. The flow plays it.</summary>
    public static Task<IGameFlow> Create(GameSetup setup, CancellationToken ct) => setup.Match.GameMode switch
    {
        GameMode.Spades => Create<SpadesData, SpadesView>(new SpadesDefinition(), setup, ct),
        GameMode.Hearts => Create<HeartsData, HeartsView>(new HeartsDefinition(), setup, ct),
        GameMode.Solitaire or GameMode.DEFAULT => Create<SolitaireData, SolitaireView>(new SolitaireDefinition(), setup, ct),
        var mode => throw new ArgumentOutOfRangeException(nameof(GameMode), mode, "No such game is played."),
    };

    /// <summary>
    /// Seats partners opposite each other: the first players of both teams, then the second ones. Players whose teams
    /// are not two pairs keep their order.
    /// </summary>
    public static IReadOnlyList<uint> SortPlayersByTeam(IReadOnlyDictionary<string, IReadOnlyList<uint>> teams, IReadOnlyList<uint> fallback)
    {
        if (teams.Count == 2 && teams.Values.All(team => team.Count == 2) && fallback.All(player => teams.Values.Any(team => team.Contains(player))))
        {
            var pairs = teams.Values.Select(team => team.Order().ToArray()).ToArray();
            return [pairs[0][0], pairs[1][0], pairs[0][1], pairs[1][1]];
        }
        Log.Warning("Invalid team data, game may not be played with correct team mates!");
        return fallback;
    }

    private static Task<IGameFlow> Create<TData, TView>(GameDefinition<TData> game, GameSetup setup, CancellationToken ct)
        where TData : GameData
        where TView : GameView<TData>
    {
        IReadOnlyList<uint> players = [.. setup.Match.ClientIdAndUserData.Keys.Order()];
        if (!setup.IsOffline)
            throw new NotSupportedException("This device can only play games of its own so far.");
        return OfflineGame.Create<TData, TView>(game, setup, players, ct);
    }
}
