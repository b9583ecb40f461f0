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

/// <summary>What stands for a game in the catalogue, and in the pictures of it that the backend hands out.</summary>
/// <param name="Top">The colour above.</param>
/// <param name="Bottom">The colour below, into which the first one passes.</param>
/// <param name="Cards">A good hand of seven, such as "AS KS QS TS 7S AH KD". The catalogue shows the first two.</param>
public sealed record GameLook(Color Top, Color Bottom, string Cards)
{
    public IReadOnlyList<CardSuitFaceData> Hand { get; } = [.. Cards.Split(' ').Select(CardSuitFaceData.Read)];
}
