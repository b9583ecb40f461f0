using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table;

/// <summary>A game with its table, and with its look in the catalogue.</summary>
/// <param name="game">The game.</param>
/// <param name="look">The game's look in the catalogue.</param>
public abstract class TableDefinition(GameDefinition game, GameLook look)
{
    public GameDefinition Game => game;

    public GameLook Look => look;

    /// <summary>The path of the file with the game's own texts.</summary>
    public string Texts => $"texts/{game.Code.ToLowerInvariant()}/en_US.json";

    /// <summary>Makes a game and its table. The flow plays the game.</summary>
    public abstract Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct);
}

/// <param name="game">The game.</param>
/// <param name="lay">Makes the game's table.</param>
/// <param name="look">The game's look in the catalogue.</param>
public sealed class TableDefinition<TData>(GameDefinition<TData> game, Func<TableSetup<TData>, GameView<TData>> lay, GameLook look)
    : TableDefinition(game, look)
    where TData : GameData
{
    public override Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct) => setup.IsOffline
        ? new OfflineGame<TData>(game, setup, services).Create(lay, ct)
        : new OnlineGame<TData>(game, setup, services).Create(lay, ct);
}

/// <summary>The look of a game in the catalogue, and in the pictures that the backend has of it.</summary>
/// <param name="Top">The colour at the top.</param>
/// <param name="Bottom">The colour at the bottom.</param>
/// <param name="Cards">Seven cards, such as "AS KS QS TS 7S AH KD". The catalogue shows the first two.</param>
public sealed record GameLook(Color Top, Color Bottom, string Cards)
{
    public IReadOnlyList<CardSuitFaceData> Hand { get; } = [.. Cards.Split(' ').Select(CardSuitFaceData.Read)];

    public CardSuitFaceData Left => Hand[0];

    public CardSuitFaceData Right => Hand[1];
}
