using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The cards of Euchre. The cards that aren't dealt lie beside the open card, together with the one that is put away.</summary>
public sealed class EuchreCardVisualizer : TrickCardVisualizer<EuchreData>
{
    private const double SecondsToSeeDiscard = 0.5;

    private static readonly GameVisualData Description = TableOfFour.Description with
    {
        Regions =
        [
            .. TableOfFour.Description.Regions.Select(region => region.Id switch
            {
                "draw_pile" => region with { Rect = RegionData.Between(0.26f, 0.51f, 0.32f, 0.68f) },
                // A hand of five has room for larger cards than a hand of thirteen.
                "hand_self" => region with { Layout = new LinearLayout { Scale = 1.1f, Spacing = 0.66f, FanRadius = 13 } },
                _ => region,
            }),
        ],
    };

    public EuchreCardVisualizer(TableSetup<EuchreData> table)
        : base(table, EuchreRules.PlayCard, EuchreRules.AwardTrick, EuchreRules.CardsToDeal, packets: [3, 2], Description) =>
        (DealPattern.PatternDuration, DealPattern.Hesitation) = (0.4625, 0.05);

    protected override Move<EuchreData, int>? CardMove => Data.Phase == EuchrePhase.DiscardCard ? EuchreRules.DiscardCard : base.CardMove;

    /// <summary>Sorts the hand: trumps first, with both bowers at the front, and in each suit the highest card first.</summary>
    protected override Comparison<Card> HandOrder => (first, second) =>
        (PlaceOfSuit(first), -Data.GetFaceScore(first)).CompareTo((PlaceOfSuit(second), -Data.GetFaceScore(second)));

    /// <summary>Moves the cards that aren't dealt from their dealer to the draw pile.</summary>
    public override void BringCard(CardTransition transition)
    {
        base.BringCard(transition);
        if (transition.To != Regions.DrawPile)
            return;
        transition.Card.Object.Position = Table.GetPosOfRegion(GetRegionOfDealer());
        AnimateCard(transition);
    }

    /// <summary>A card that returns to the draw pile first moves to the middle, so that all players see it.</summary>
    public override void AnimateCard(CardTransition transition)
    {
        if (transition.To == Regions.DrawPile && transition.From is not (Regions.DrawPile or Regions.PlayPile))
        {
            transition.Card.AnimateCardVia(
                Table.GetPosOfRegion(Regions.PlayPile), transition.Position, SecondsToSeeDiscard, PlayCardSound);
        }
        else
        {
            base.AnimateCard(transition);
        }
    }

    private int PlaceOfSuit(Card card) => Data.IsTrump(card) ? -1 : CardOrders.HeartsSuitOrder.IndexOf(card.Suit);
}
