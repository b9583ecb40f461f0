using Tavorin.Zorvik.Game.Core;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>
/// Piles are 1 for the stock, whose first card is drawn first, 2 for the talon, 3 to 6 for the foundations and 7 to 13 for
/// the tableaus. A card takes along the cards that lie on it. A hidden card that is freed is turned up without a line of its own.
/// </summary>
public sealed class SolitaireRecord(TextWriter output) : GameRecord<SolitaireData>(output)
{
    public override IEnumerable<string> End(SolitaireData data, SeatTable<int> positions) =>
        [$"score {data.CalculateTotalScore()}", data.HasWon() ? "end won" : "end stuck"];

    protected override IEnumerable<string> Facts(SolitaireData before, SolitaireData now)
    {
        if (now.Phase == SolitairePhase.Deal)
            return TableauPiles.Append(StockPile).Select(pile => $"deal {pile} {Names(now.Cards.In(pile))}");

        var moved = now.Cards.Where(card => card.Region != before.Cards.GetCard(card.ID).Region).OrderBy(card => card.LastPlayedOrder);
        if (now.MoveHistory.Length == before.MoveHistory.Length)
            return moved.Select(card => Move(card.ID, before.Cards.GetCard(card.ID).Region, card.Region));

        var last = now.MoveHistory[^1];
        return last.MoveType switch
        {
            SolitaireMoveType.FlipTableauCard => [],
            SolitaireMoveType.FlipStockToTalon => [$"draw {Names(moved)}"],
            SolitaireMoveType.ResetStock => ["reset"],
            _ => [Move(last.CardId, last.FromRegionId, last.ToRegionId)],
        };

        string Move(int cardId, byte from, byte to) => $"move {Name(now.Cards.GetCard(cardId))} {from} {to}";
    }
}
