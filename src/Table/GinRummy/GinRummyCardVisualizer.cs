using System.Numerics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The cards of Gin Rummy. The melds in the player's hand stand apart, and each has a colour.</summary>
public sealed class GinRummyCardVisualizer : RoundCardVisualizer<GinRummyData>
{
    /// <summary>The colours of the bands along the cards of each meld.</summary>
    public static readonly IReadOnlyList<Color> MeldColors = ["#3E8EF7", "#F2A52B", "#2FB373", "#A468EE"];

    /// <summary>The seconds between two cards of the stock when they come to the table.</summary>
    private const double StockStep = 0.01;

    private double stockDelay;

    public GinRummyCardVisualizer(TableSetup<GinRummyData> table)
        : base(
            table,
            TableOfTwo.Description,
            TableOfTwo.Mapper(table.Start.SeatOf(table.Players.Local)),
            GinRummyRules.CardsToDeal,
            packets: [3, 2]) =>
        (DealPattern.RegionDuration, DealPattern.PatternDuration) = (0.3, 0.2);

    /// <summary>The order of cards that belong together: kings first.</summary>
    public static Comparison<Card> BySuitAndFace { get; } =
        CardSorting.BySuitAndFace(CardOrders.KingLowAceHigh, CardOrders.SpadesLowDiamondsHigh);

    /// <summary>Sorts melds before other cards, and keeps each together. The melds are ordered by their last cards.</summary>
    protected override Comparison<Card> HandOrder => (first, second) => (FindMeld(first), FindMeld(second)) switch
    {
        var (one, other) when one == other => BySuitAndFace(first, second),
        (null, _) => 1,
        (_, null) => -1,
        var (one, other) => BySuitAndFace(one.Cards[^1], other.Cards[^1]),
    };

    private bool IsDiscarding => Data.InTurnId == LocalPlayer && Data.Phase is GinRummyPhase.DiscardCard or GinRummyPhase.Knock;

    public override void PushGame(GinRummyData data)
    {
        stockDelay = DealPattern.AfterPatternDelay + 1;
        base.PushGame(data);
    }

    public override ICardLayout GetLayout(RegionData region) =>
        base.GetLayout(region.Sort == "hand" && !IsDealing ? region with { Layout = new MeldedHand(region.Layout, FindMeld) } : region);

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card)
    {
        var isOwn = card.Card.Region == Hand;
        var meld = Data.Melds[LocalPlayer].IndexOf(FindMeld(card.Card)!);
        card.Band = isOwn && !IsDealing && meld >= 0 ? MeldColors[meld % MeldColors.Count] : Color.Clear;
        return behaviour switch
        {
            "draw" when Data.InTurnId == LocalPlayer && Data.Phase == GinRummyPhase.DrawCard && IsOnTop(card.Card) => new TapCardBehaviour(Hand),
            "hand" when isOwn && !IsDiscarding => new BasicCardBehaviour(),
            "hand" when isOwn && Data.GetDiscardableCards(LocalPlayer).Contains(card.Card) => new TapCardBehaviour(GinRummyRegions.PlayPile),
            "hand" when isOwn => Refuse(GinRummyMoves.DiscardCard.WhyNot(Data, LocalPlayer, card.Card.ID)),
            _ => new IgnoreBehaviour(),
        };
    }

    /// <summary>After the hands, the open card follows, and then the stock, card by card.</summary>
    public override void AnimateCard(CardTransition transition)
    {
        if (IsNewDeal && transition.To == GinRummyRegions.PlayPile)
            DealPattern.AnimateCardFromDealer(transition, DealPattern.AfterPatternDelay + 0.5);
        else if (IsNewDeal && transition.To == GinRummyRegions.DrawPile)
            DealPattern.AnimateCardFromDealer(transition, stockDelay += StockStep);
        else
            base.AnimateCard(transition);
    }

    /// <summary>Waits until the player takes the top card of one of the piles.</summary>
    public Task<GinRummyData> AskDraw(CancellationToken ct) => Ask(
        move => move.RegionToId != Hand ? null : move.RegionFromId switch
        {
            GinRummyRegions.PlayPile => Data.DrawFromPlayPile(LocalPlayer),
            GinRummyRegions.DrawPile => Data.DrawFromDrawPile(LocalPlayer),
            _ => null,
        },
        ct);

    /// <summary>Waits until the player discards a card. A player who could knock declines that by discarding.</summary>
    public Task<GinRummyData> AskDiscard(CancellationToken ct) => Ask(
        move => move.RegionFromId != Hand || move.RegionToId != GinRummyRegions.PlayPile
                || !Data.GetDiscardableCards(LocalPlayer).Exists(card => card.ID == move.CardId) ? null
            : Data.Phase == GinRummyPhase.Knock ? Data.DeclineKnock(LocalPlayer, move.CardId)
            : Data.Discard(LocalPlayer, move.CardId),
        ct);

    /// <summary>After a knock this does nothing, since <see cref="GinRummyCardAnimator"/> moves the cards.</summary>
    protected override void ShowAgain()
    {
        if (Data.Phase != GinRummyPhase.EndRound || Data.HasEndedOnTie())
            base.ShowAgain();
    }

    protected override byte[] GetDealOrder(GinRummyData data)
    {
        var hands = base.GetDealOrder(data);
        if (FeatureFlags.Enabled(FeatureFlagsConstants.GinRummyCrazyDeal))
            Random.Shared.Shuffle(hands);
        return hands;
    }

    private bool IsOnTop(Card card) => card == Data.GetTopPlayPileCard() || card == Data.GetTopDrawPileCard();

    private Meld? FindMeld(Card card) => Data.Melds.Values.SelectMany(melds => melds).FirstOrDefault(meld => meld.IsInMeld(card));

    /// <summary>Leaves a gap between two melds, and before the rest.</summary>
    private sealed class MeldedHand(ICardLayout row, Func<Card, Meld?> findMeld) : ICardLayout
    {
        /// <summary>The gap as a part of a card's width, wide enough to see the cloth.</summary>
        private const float Gap = 0.68f;

        public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
        {
            var gaps = new int[cards.Count];
            for (var i = 1; i < cards.Count; i++)
                gaps[i] = gaps[i - 1] + (findMeld(cards[i].Card) == findMeld(cards[i - 1].Card) ? 0 : 1);
            return row.GetLayout(region, cards).Select((place, i) => place with
            {
                Position = place.Position + new Vector2((gaps[i] - (gaps[^1] / 2f)) * Gap * cards[i].Size.X, 0),
            });
        }
    }
}
