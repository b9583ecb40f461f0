using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

public enum SolitaireAction
{
    None,
    PlayCard,
    Flip,
    DrawCards,
    ResetStock,
    UndoMove,
    AutoComplete,
    RequestRestart,
}

/// <summary>
/// One decision of the player. A seat answers with the state after the decision. The flow reads the decision out of that
/// answer, and applies it to its own state.
/// </summary>
public readonly record struct SolitaireTurn(SolitaireAction Action, int CardId = GameData.Nothing, byte ToRegion = Card.NoRegion)
{
    /// <summary>Finds the decision by comparing the history of the answer with the one before.</summary>
    public static SolitaireTurn Read(SolitaireData before, SolitaireData answer) => answer.HasRequestedPlayerReset
        ? new SolitaireTurn(SolitaireAction.RequestRestart)
        : (answer.MoveHistory.Length - before.MoveHistory.Length) switch
        {
            1 => Read(answer.MoveHistory[^1]),
            0 when answer.HasWon() => new SolitaireTurn(SolitaireAction.AutoComplete),
            -1 => new SolitaireTurn(SolitaireAction.UndoMove),
            _ => default,
        };

    public bool IsAllowed(SolitaireData data) => Action switch
    {
        SolitaireAction.PlayCard => data.CanPlayCard(CardId, ToRegion),
        SolitaireAction.Flip => data.CanFlipCard(CardId),
        SolitaireAction.DrawCards => data.Cards.AnyIn(SolitaireRegions.StockPile),
        SolitaireAction.ResetStock => !data.Cards.AnyIn(SolitaireRegions.StockPile) && data.Cards.AnyIn(SolitaireRegions.TalonPile),
        SolitaireAction.UndoMove => data.Config.EnableTools && !data.MoveHistory.IsEmpty,
        SolitaireAction.AutoComplete => data.CanAutoComplete,
        SolitaireAction.RequestRestart => true,
        _ => false,
    };

    /// <summary>The state after the decision, which is also the answer to the flow.</summary>
    public SolitaireData Apply(SolitaireData data) => Change(data) with { HasPlayed = true };

    private static SolitaireTurn Read(SolitaireMove move) => move.MoveType switch
    {
        SolitaireMoveType.FlipTableauCard => new SolitaireTurn(SolitaireAction.Flip, move.CardId),
        SolitaireMoveType.FlipStockToTalon => new SolitaireTurn(SolitaireAction.DrawCards),
        SolitaireMoveType.ResetStock => new SolitaireTurn(SolitaireAction.ResetStock),
        _ => new SolitaireTurn(SolitaireAction.PlayCard, move.CardId, move.ToRegionId),
    };

    private SolitaireData Change(SolitaireData data) => Action switch
    {
        SolitaireAction.PlayCard => data.PlayCard(CardId, ToRegion),
        SolitaireAction.Flip => data.Flip(CardId),
        SolitaireAction.DrawCards => data.DrawCards(),
        SolitaireAction.ResetStock => data.ResetStock(),
        SolitaireAction.UndoMove => data.UndoMove(),
        SolitaireAction.AutoComplete => data.AutoComplete(),
        SolitaireAction.RequestRestart => data with { HasRequestedPlayerReset = true },
        _ => data,
    };
}
