using System.Numerics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The cards of Gin Rummy. The melds in the player's hand stand apart, and each has a colour.</summary>
public sealed class GinRummyCardVisualizer : CardVisualizer<GinRummyData>
{
    /// <summary>The colours of the bands along the cards of each meld.</summary>
    public static readonly IReadOnlyList<Color> MeldColors = ["#3E8EF7", "#F2A52B", "#2FB373", "#A468EE"];

    /// <summary>The seconds between two cards of the stock when they come to the table.</summary>
    private const double StockStep = 0.01;

    private readonly uint localPlayer;
    private readonly IReadOnlyDictionary<uint, CardDeck> decks;
    private readonly DealPattern dealPattern;
    private double stockDelay;

    /// <summary>
    /// Set only while a new round's cards are sent to their places. Otherwise a card that the player picks up would deal the others again.
    /// </summary>
    private bool isNewDeal;

    public GinRummyCardVisualizer(TableSetup<GinRummyData> table)
        : base(
            table.Start,
            TableOfTwo.Description,
            TableOfTwo.Mapper(table.Start.SeatOf(table.Players.Local)),
            table.Decks[table.Players.Local])
    {
        (localPlayer, decks) = (table.Players.Local, table.Decks);
        dealPattern = new DealPattern(Table, GinRummyRules.CardsToDeal, [3, 2], GetRegionOfDealer)
        {
            RegionDuration = 0.3,
            PatternDuration = 0.2,
            RegionDealCount = 2,
            OnAnimationBegin = PlayCardSound,
        };
    }

    /// <summary>The order of cards that belong together: kings first.</summary>
    public static Comparison<Card> BySuitAndFace { get; } =
        CardSorting.BySuitAndFace(CardOrders.KingLowAceHigh, CardOrders.SpadesLowDiamondsHigh);

    protected override byte Hand => GinRummyRegions.Hand(Data.SeatOf(localPlayer));

    private bool IsDiscarding => Data.InTurnId == localPlayer && Data.Phase is GinRummyPhase.DiscardCard or GinRummyPhase.Knock;

    /// <summary>Each round is played with the deck of its dealer.</summary>
    public override void PushGame(GinRummyData data)
    {
        isNewDeal = data.Phase == GinRummyPhase.Deal;
        if (isNewDeal)
        {
            Table.Deck = decks.GetValueOrDefault(data.DealerId, Table.Deck);
            var hands = data.PlayersFrom(data.GetNextPlayerId(data.DealerId)).Select(player => GinRummyRegions.Hand(data.SeatOf(player))).ToArray();
            if (FeatureFlags.Enabled(FeatureFlagsConstants.GinRummyCrazyDeal))
                Random.Shared.Shuffle(hands);
            dealPattern.SetDealOrder(hands);
            stockDelay = dealPattern.AfterPatternDelay + 1;
        }
        base.PushGame(data);
        isNewDeal = false;
    }

    public override Comparison<Card> GetSort(string sortName) => sortName == "hand" && !IsDealing ? MeldsFirst : CardSorting.SortRecent;

    public override ICardLayout GetLayout(RegionData region) =>
        region.Sort == "hand" && !IsDealing ? LiftArrivals(new MeldedHand(region.Layout, FindMeld)) : region.Layout;

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card)
    {
        var isOwn = card.Card.Region == Hand;
        var meld = Data.Melds[localPlayer].IndexOf(FindMeld(card.Card)!);
        card.Band = isOwn && !IsDealing && meld >= 0 ? MeldColors[meld % MeldColors.Count] : Color.Clear;
        return behaviour switch
        {
            "draw" when Data.InTurnId == localPlayer && Data.Phase == GinRummyPhase.DrawCard && IsOnTop(card.Card) => new TapCardBehaviour(Hand),
            "hand" when isOwn && !IsDiscarding => new BasicCardBehaviour(),
            "hand" when isOwn && Data.GetDiscardableCards(localPlayer).Contains(card.Card) => new TapCardBehaviour(GinRummyRegions.PlayPile),
            "hand" when isOwn => Refuse(GinRummyMoves.DiscardCard.WhyNot(Data, localPlayer, card.Card.ID)),
            _ => new IgnoreBehaviour(),
        };
    }

    /// <summary>Deals the hands in packets. Then the open card follows, and then the stock, card by card.</summary>
    public override void AnimateCard(CardTransition transition)
    {
        if (!isNewDeal)
            base.AnimateCard(transition);
        else if (transition.To == GinRummyRegions.PlayPile)
            dealPattern.AnimateCardFromDealer(transition, dealPattern.AfterPatternDelay + 0.5);
        else if (transition.To == GinRummyRegions.DrawPile)
            dealPattern.AnimateCardFromDealer(transition, stockDelay += StockStep);
        else
            dealPattern.AnimateHandDeal(transition);
    }

    /// <summary>Waits until the player takes the top card of one of the piles.</summary>
    public Task<GinRummyData> AskDraw(CancellationToken ct) => Ask(
        move => move.RegionToId != Hand ? null : move.RegionFromId switch
        {
            GinRummyRegions.PlayPile => Data.DrawFromPlayPile(localPlayer),
            GinRummyRegions.DrawPile => Data.DrawFromDrawPile(localPlayer),
            _ => null,
        },
        ct);

    /// <summary>Waits until the player discards a card. A player who could knock declines that by discarding.</summary>
    public Task<GinRummyData> AskDiscard(CancellationToken ct) => Ask(
        move => move.RegionFromId != Hand || move.RegionToId != GinRummyRegions.PlayPile
                || !Data.GetDiscardableCards(localPlayer).Exists(card => card.ID == move.CardId) ? null
            : Data.Phase == GinRummyPhase.Knock ? Data.DeclineKnock(localPlayer, move.CardId)
            : Data.Discard(localPlayer, move.CardId),
        ct);

    /// <summary>After a knock this does nothing, since <see cref="GinRummyCardAnimator"/> moves the cards.</summary>
    protected override void ShowAgain()
    {
        if (Data.Phase != GinRummyPhase.EndRound || Data.HasEndedOnTie())
            base.ShowAgain();
    }

    private byte GetRegionOfDealer() =>
        Data.SeatOf(Data.DealerId) is >= 0 and var seat ? TrickGameData.TrickRegion(seat) : Card.NoRegion;

    private bool IsOnTop(Card card) => card == Data.GetTopPlayPileCard() || card == Data.GetTopDrawPileCard();

    private Meld? FindMeld(Card card) => Data.Melds.Values.SelectMany(melds => melds).FirstOrDefault(meld => meld.IsInMeld(card));

    /// <summary>Sorts melds before other cards, and keeps each together. The melds are ordered by their last cards.</summary>
    private int MeldsFirst(Card first, Card second) => (FindMeld(first), FindMeld(second)) switch
    {
        var (one, other) when one == other => BySuitAndFace(first, second),
        (null, _) => 1,
        (_, null) => -1,
        var (one, other) => BySuitAndFace(one.Cards[^1], other.Cards[^1]),
    };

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
