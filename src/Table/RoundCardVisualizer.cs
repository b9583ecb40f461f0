using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The cards of a game in rounds. Each is played with the deck of its dealer: it is dealt in packets, and the hands are sorted.</summary>
public abstract class RoundCardVisualizer<TData> : CardVisualizer<TData>
    where TData : RoundGameData
{
    private readonly IReadOnlyDictionary<uint, CardDeck> decks;

    /// <summary>The cards that came to the player's hand after the deal. They are marked until the player's next card leaves the hand.</summary>
    private List<int> arrived = [];

    /// <param name="table">The data of the table.</param>
    /// <param name="description">The regions.</param>
    /// <param name="mapper">The regions' names, as seen from the local player's seat.</param>
    /// <param name="cardsToDeal">How many cards each hand gets.</param>
    /// <param name="packets">The sizes of the packets in which they are dealt, over and over.</param>
    protected RoundCardVisualizer(
        TableSetup<TData> table, GameVisualData description, RegionMapper mapper, int cardsToDeal, IReadOnlyList<int> packets)
        : base(table.Start, description, mapper, table.Decks[table.Players.Local])
    {
        (LocalPlayer, decks) = (table.Players.Local, table.Decks);
        DealPattern = new DealPattern(Table, cardsToDeal, packets, GetRegionOfDealer)
        {
            RegionDealCount = table.Start.PlayerIds.Length,
            OnAnimationBegin = PlayCardSound,
        };
    }

    protected uint LocalPlayer { get; }

    protected DealPattern DealPattern { get; }

    /// <summary>The region of the local player's hand.</summary>
    protected byte Hand => Regions.Hand(Data.SeatOf(LocalPlayer));

    /// <summary>The order of a hand after the deal.</summary>
    protected virtual Comparison<Card> HandOrder { get; } = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.SpadesSuitOrder);

    /// <summary>
    /// Set only while a new round's cards are sent to their places. Otherwise a card that the player picks up would deal the others again.
    /// </summary>
    protected bool IsNewDeal { get; private set; }

    public override void PushGame(TData data)
    {
        IsNewDeal = data.Stage == RoundStage.Deal;
        if (IsNewDeal)
        {
            Table.Deck = decks.GetValueOrDefault(data.DealerId, Table.Deck);
            DealPattern.SetDealOrder(GetDealOrder(data));
        }
        NoteArrivals(data);
        base.PushGame(data);
        IsNewDeal = false;
    }

    public override Comparison<Card> GetSort(string sortName) => sortName == "hand" && !IsDealing ? HandOrder : CardSorting.SortRecent;

    /// <summary>Raises the new cards a little out of the hand.</summary>
    public override ICardLayout GetLayout(RegionData region) => arrived.Count == 0 ? region.Layout : new LiftedLayout(region.Layout, arrived);

    public override void AnimateCard(CardTransition transition)
    {
        if (!IsNewDeal)
            base.AnimateCard(transition);
        else if (transition.To == Regions.PlayPile)
            DealPattern.AnimateCardFromDealer(transition, DealPattern.LastPacketDelay);
        else
            DealPattern.AnimateHandDeal(transition);
    }

    /// <summary>The hands in the order in which they get their cards.</summary>
    protected virtual byte[] GetDealOrder(TData data) =>
        [.. data.PlayersFrom(data.GetNextPlayerId(data.DealerId)).Select(player => Regions.Hand(data.SeatOf(player)))];

    /// <summary>The region from which cards are dealt: that of the dealer's tricks.</summary>
    protected byte GetRegionOfDealer() => Data.SeatOf(Data.DealerId) is >= 0 and var seat ? Regions.Tricks(seat) : Card.NoRegion;

    /// <summary>Whether the card belongs to the player's hand.</summary>
    protected virtual bool IsOwn(Card card) => card.Region == Hand;

    /// <summary>Makes a card unplayable, and gives the rule as the reason.</summary>
    /// <param name="rule">The rule that forbids the card.</param>
    /// <param name="suits">The suits that its text names.</param>
    protected static DisabledBehaviour Refuse(CardRule rule, params IEnumerable<CardSuit> suits) => new(
        $"view.maingame.why_not.{rule}".LocaliseAndFormat([.. suits.Select(suit => $"view.maingame.suit.{suit}".Localise())]));

    private void NoteArrivals(TData next)
    {
        var (before, hand) = (Data.Cards.In(Hand), next.Cards.In(Hand));
        var came = before.Length > 0 && next.Stage is RoundStage.Preparation or RoundStage.Play
            ? hand.Where(card => !IsOwn(Data.Cards.GetCard(card.ID))).Select(card => card.ID).ToList()
            : [];
        if (came.Count > 0 || hand.Length < before.Length || IsNewDeal)
            arrived = came;
    }
}
