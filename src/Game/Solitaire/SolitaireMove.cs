using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

public enum SolitaireMoveType : byte
{
    None,
    FlipTableauCard,
    PlayedToFoundation,
    PlayedTalonToTableau,
    PlayedTableauToTableau,
    FlipStockToTalon,
    ResetStock,
    PlayedFromFoundation,
    Size,
}

/// <summary>A move in the history, with what is needed to undo it.</summary>
public readonly record struct SolitaireMove(SolitaireMoveType MoveType, int CardId, byte FromRegionId, byte ToRegionId)
{
    /// <summary>In a draw or a turn of the stock, the two piles are named the other way round than the cards went.</summary>
    public static readonly SolitaireMove Draw = new(
        SolitaireMoveType.FlipStockToTalon, GameData.Nothing, SolitaireRegions.TalonPile, SolitaireRegions.StockPile);

    public static readonly SolitaireMove ResetStock = new(
        SolitaireMoveType.ResetStock, GameData.Nothing, SolitaireRegions.StockPile, SolitaireRegions.TalonPile);

    public static SolitaireMove Flip(int cardId) => new(SolitaireMoveType.FlipTableauCard, cardId, Card.NoRegion, Card.NoRegion);
}

/// <summary>How often a kind of move was made and not undone, and the points for all of them.</summary>
public readonly record struct SolitaireScoreData(SolitaireMoveType MoveType, int TimesAchieved, int TotalScore);
