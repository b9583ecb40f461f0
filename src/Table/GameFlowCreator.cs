using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Solitaire;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Table;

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
