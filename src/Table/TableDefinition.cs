using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table;

/// <summary>A game as people see it: where it is chosen, and at its table.</summary>
/// <param name="game">The game.</param>
/// <param name="look">What it is chosen by.</param>
public abstract class TableDefinition(GameDefinition game, GameLook look)
{
    public GameDefinition Game => game;

    public GameLook Look => look;

    /// <summary>The texts that only this game needs.</summary>
    public string Texts => $"texts/{game.Code.ToLowerInvariant()}/en_US.json";

    /// <summary>Puts a game together, with its table. The flow plays it.</summary>
    public abstract Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct);
}

/// <param name="game">The game.</param>
/// <param name="lay">Makes its table.</param>
/// <param name="look">What it is chosen by.</param>
public sealed class TableDefinition<TData>(GameDefinition<TData> game, Func<TableSetup<TData>, GameView<TData>> lay, GameLook look)
    : TableDefinition(game, look)
    where TData : GameData
{
    public override Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct) => setup.IsOffline
        ? new OfflineGame<TData>(game, setup, services).Create(lay, ct)
        : new OnlineGame<TData>(game, setup, services).Create(lay, ct);
}

/// <summary>Two colours, from above to below, and two cards, the one behind first.</summary>
public sealed record GameLook(Color Top, Color Bottom, (CardSuit Suit, CardFace Face) Left, (CardSuit Suit, CardFace Face) Right);
