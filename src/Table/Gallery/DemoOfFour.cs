/*
 * Deals the deck to four hands and lets cards be played to the middle, with the layouts of a real
 * table of four. Deal gathers the cards in the draw pile before it hands them out, and AnimateCard
 * knows a deal by that starting region. The field isDealing links Deal with GetSort, which leaves
 * the local hand unsorted during the deal.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Gallery;

/// <summary>A table with four hands. The local player can play all cards but clubs.</summary>
internal sealed class DemoOfFour : DemoTable, IVisualBehaviourProvider
{
    private const int Seats = 4;

    private static readonly Comparison<Card> BySuit = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.SpadesSuitOrder);

    private readonly DealPattern dealPattern;
    private bool isDealing;

    public DemoOfFour(SceneObject root)
        : base(root, TableOfFour.Description, TableOfFour.Mapper(localSeat: 0)) =>
        dealPattern = new DealPattern(Table, cardsToDeal: 13, pattern: [5, 4], () => Regions.Tricks(1));

    public void Deal()
    {
        // Stays set through both calls of Show. The hand is sorted by suit when the cards are next
        // shown, for example by PlayFrom.
        isDealing = true;
        dealPattern.Clear();
        Show(Cards.Move(Cards, Regions.DrawPile, faceUp: false));
        var dealt = Cards;
        // Cards go round the table one by one: cards 0, 4 and 8 go to seat 0, the only seat that
        // sees them face up. The moves are collected and shown together.
        foreach (var (card, i) in Cards.Select((card, i) => (card, i)))
            dealt = dealt.Move(card, Regions.Hand(i % Seats), faceUp: i % Seats == 0);
        Show(dealt);
        isDealing = false;
    }

    /// <summary>Sorts the hands, and has some seats play a card.</summary>
    public void PlayFrom(params int[] seats)
    {
        // Takes the last card of the hand, so a seat must still hold one.
        foreach (var seat in seats)
            Show(Cards.Move(Cards.In(Regions.Hand(seat))[^1], Regions.PlayPile, faceUp: true));
    }

    /// <summary>
    /// The class names the interface again, so that calls through it reach the methods declared
    /// here and not only those of the base class.
    /// </summary>
    public Comparison<Card> GetSort(string sortName) => sortName == "hand" && !isDealing ? BySuit : CardSorting.SortRecent;

    /// <summary>
    /// The order in which a card was played tells its seat: order 6 gives seat 2, and the card lies
    /// on that side of the pile.
    /// </summary>
    public ICardLayout GetLayout(RegionData region) => region.Layout is PileLayout pile
        ? pile with { SideOf = card => TableOfFour.SideOf(card.Card.LastPlayedOrder % Seats, 0) }
        : region.Layout;

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => (behaviour, card.Card.Suit) switch
    {
        ("basic", CardSuit.Clubs) => new DisabledBehaviour(),
        ("basic", _) => new TapCardBehaviour(Regions.PlayPile),
        _ => new IgnoreBehaviour(),
    };

    public void AnimateCard(CardTransition transition)
    {
        if (transition.From == Regions.DrawPile)
            dealPattern.AnimateHandDeal(transition);
        else
            transition.Card.AnimateCard(transition.Position);
    }

    protected override void Play(CardTransaction move)
    {
        // A refused card returns to its place when the cards are shown again.
        if (move is { RegionFromId: 2, RegionToId: Regions.PlayPile })
            base.Play(move);
        else
            Show(Cards);
    }
}
