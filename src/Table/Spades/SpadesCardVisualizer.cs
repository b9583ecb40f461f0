/*
 * Adapts the shared trick-card display to Spades: the phase in the state tells when cards may be
 * played or are being dealt, and the state itself lists the playable cards.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Table.Spades;

public sealed class SpadesCardVisualizer(SceneObject place, GameTable<SpadesData> table)
    : TrickCardVisualizer<SpadesData>(
        place, table.Start, table.Players.Local, table.Decks, CardOrders.SpadesSuitOrder, TableOfFour.Description)
{
    protected override bool MayPlay => Data.Phase == SpadesPhase.Play;

    protected override bool IsDeal(SpadesData data) => data.Phase == SpadesPhase.Deal;

    protected override List<Card> GetPlayableCards(SpadesData data) => data.GetPlayableCards(LocalPlayer);
}
