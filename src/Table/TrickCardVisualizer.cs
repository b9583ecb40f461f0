using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The cards of a trick game for four. They are dealt in packets, then sorted, and played into the middle.</summary>
public class TrickCardVisualizer<TData> : CardVisualizer<TData>
    where TData : TrickGameData
{
    private readonly IReadOnlyDictionary<uint, CardDeck> decks;
    private readonly Move<TData, int> playCard;
    private readonly Func<TData, TData> awardTrick;
    private CardVisual? winning;

    /// <param name="table">The data of the table.</param>
    /// <param name="playCard">The move that puts a card into the trick.</param>
    /// <param name="awardTrick">Gives the trick to its winner.</param>
    /// <param name="cardsToDeal">How many cards each hand gets.</param>
    /// <param name="packets">The sizes of the packets in which they are dealt, over and over.</param>
    /// <param name="description">The table's regions; null for a game that needs only the usual ones.</param>
    /// <param name="moreRegions">The names of the additional regions.</param>
    public TrickCardVisualizer(
        TableSetup<TData> table,
        Move<TData, int> playCard,
        Func<TData, TData> awardTrick,
        int cardsToDeal,
        IReadOnlyList<int> packets,
        GameVisualData? description = null,
        params IEnumerable<(byte Region, string Name)> moreRegions)
        : base(
            table.Start,
            description ?? TableOfFour.Description,
            TableOfFour.Mapper(table.Start.SeatOf(table.Players.Local), moreRegions),
            table.Decks[table.Players.Local])
    {
        (LocalPlayer, decks, this.playCard, this.awardTrick) = (table.Players.Local, table.Decks, playCard, awardTrick);
        DealPattern = new DealPattern(Table, cardsToDeal, packets, GetRegionOfDealer) { OnAnimationBegin = PlayCardSound };
    }

    protected uint LocalPlayer { get; }

    protected DealPattern DealPattern { get; }

    protected sealed override byte Hand => TrickGameData.HandRegion(Data.SeatOf(LocalPlayer));

    /// <summary>The move that the player in turn makes with a card from the hand; null if another choice has to be made first.</summary>
    protected virtual Move<TData, int>? CardMove => Data.Stage == RoundStage.Play ? playCard : null;

    /// <summary>The order of a hand after the deal.</summary>
    protected virtual Comparison<Card> HandOrder { get; } = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.SpadesSuitOrder);

    /// <summary>Each round is played with the deck of its dealer.</summary>
    public override void PushGame(TData data)
    {
        if (data.Stage == RoundStage.Deal)
        {
            Table.Deck = decks.GetValueOrDefault(data.DealerId, Table.Deck);
            DealPattern.SetDealOrder(data.PlayersFrom(data.GetNextPlayerId(data.DealerId))
                .Select(player => TrickGameData.HandRegion(data.SeatOf(player))));
        }
        base.PushGame(data);
        MarkWinningCard();
    }

    public override Comparison<Card> GetSort(string sortName) => sortName == "hand" && !IsDealing ? HandOrder : CardSorting.SortRecent;

    /// <summary>The hand of a player who sits out is laid down. A single open card lies straight, and the cards of a trick lie apart.</summary>
    public override ICardLayout GetLayout(RegionData region) => region.Layout switch
    {
        LinearLayout hand when Data.PlayerIds.Any(player => Data.SitsOut(player) && region.Id == HandOf(player)) =>
            new FoldLayout { Direction = hand.Direction, Scale = hand.Scale },
        PileLayout pile when Data.Stage != RoundStage.Play => new StackLayout { Scale = pile.Scale },
        PileLayout pile => pile with { SideOf = card => TableOfFour.SideOf(SeatThatPlayed(card.Card), Data.SeatOf(LocalPlayer)) },
        var layout => LiftArrivals(layout),
    };

    public override void AnimateCard(CardTransition transition)
    {
        if (!IsDealing || transition.From != TrickGameData.DrawPile)
            base.AnimateCard(transition);
        else if (transition.To == TrickGameData.PlayPile)
            DealPattern.AnimateCardFromDealer(transition, DealPattern.LastPacketDelay);
        else
            DealPattern.AnimateHandDeal(transition);
    }

    /// <summary>
    /// On the player's turn, only the playable cards can be tapped, and the others are dimmed. At all other times the
    /// player can pick up any card, but it goes back.
    /// </summary>
    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => behaviour switch
    {
        "disable" => new DisabledBehaviour(),
        "ignore" => new IgnoreBehaviour(),
        _ when Data.InTurnId != LocalPlayer || CardMove is null || card.Card.Region != Hand => new BasicCardBehaviour(),
        _ when CardMove.IsAllowed(Data, LocalPlayer, card.Card.ID) => new TapCardBehaviour(TrickGameData.PlayPile),
        _ => Refuse(CardMove.WhyNot(Data, LocalPlayer, card.Card.ID), Data.LedSuit, Data.SuitOf(card.Card)),
    };

    /// <summary>Waits until the player plays a card, or makes the other move that the state needs.</summary>
    public Task<TData> AskCard(CancellationToken ct) => Ask(
        move => Hand == move.RegionFromId && IsOnTable(move.RegionToId) && CardMove?.IsAllowed(Data, LocalPlayer, move.CardId) == true
            ? CardMove.Apply(Data, LocalPlayer, move.CardId)
            : null,
        ct);

    /// <summary>Whether a played card may be dropped on this region.</summary>
    protected virtual bool IsOnTable(byte region) => region == TrickGameData.PlayPile;

    /// <summary>The region from which cards are dealt: that of the dealer's tricks.</summary>
    protected byte GetRegionOfDealer() =>
        Data.SeatOf(Data.DealerId) is >= 0 and var seat ? TrickGameData.TrickRegion(seat) : Card.NoRegion;

    /// <summary>Highlights the best card of the trick, for as long as it lies there.</summary>
    private void MarkWinningCard()
    {
        var best = Data.PlayerIds.Count(Data.HasPlayedCard) > 1 ? Table.GetCardByID(Data.PlayedCards[awardTrick(Data).TrickWinner]) : null;
        if (best == winning)
            return;
        winning?.Highlighted = false;
        winning = best;
        winning?.Highlighted = true;
    }

    private string HandOf(uint player) => TableOfFour.HandOf(Data.SeatOf(player), Data.SeatOf(LocalPlayer));

    private int SeatThatPlayed(Card card) => Data.PlayedCards.Values.ToList().IndexOf(card.ID);
}
