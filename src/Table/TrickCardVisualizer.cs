using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The cards of a game of tricks for four: dealt in packets, sorted once they are dealt, and played into the middle.</summary>
public class TrickCardVisualizer<TData> : CardVisualizer<TData>
    where TData : TrickGameData
{
    private readonly IReadOnlyDictionary<uint, CardDeck> decks;
    private readonly Move<TData, int> playCard;

    /// <param name="table">What it is laid for.</param>
    /// <param name="playCard">The move that puts a card into the trick.</param>
    /// <param name="cardsToDeal">How many cards each hand gets.</param>
    /// <param name="packets">The sizes of the packets in which they are dealt, over and over.</param>
    /// <param name="description">The regions, where a game has more than its tricks need.</param>
    /// <param name="moreRegions">The names of these.</param>
    public TrickCardVisualizer(
        TableSetup<TData> table,
        Move<TData, int> playCard,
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
        (LocalPlayer, decks, this.playCard) = (table.Players.Local, table.Decks, playCard);
        DealPattern = new DealPattern(Table, cardsToDeal, packets, GetRegionOfDealer) { OnAnimationBegin = PlayCardSound };
    }

    protected uint LocalPlayer { get; }

    protected DealPattern DealPattern { get; }

    protected sealed override byte Hand => TrickGameData.HandRegion(Data.SeatOf(LocalPlayer));

    /// <summary>What the player in turn does with a card of his hand; nothing where another choice is to be made.</summary>
    protected virtual Move<TData, int>? CardMove => Data.Stage == RoundStage.Play ? playCard : null;

    /// <summary>How a hand is sorted once it is dealt.</summary>
    protected virtual Comparison<Card> HandOrder { get; } = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.SpadesSuitOrder);

    /// <summary>A round is played with the cards of its dealer.</summary>
    public override void PushGame(TData data)
    {
        if (data.Stage == RoundStage.Deal)
        {
            Table.Deck = decks.GetValueOrDefault(data.DealerId, Table.Deck);
            DealPattern.SetDealOrder(data.PlayersFrom(data.GetNextPlayerId(data.DealerId))
                .Select(player => TrickGameData.HandRegion(data.SeatOf(player))));
        }
        base.PushGame(data);
    }

    public override Comparison<Card> GetSort(string sortName) => sortName == "hand" && !IsDealing ? HandOrder : CardSorting.SortRecent;

    /// <summary>Who sits a round out lays the cards down. A card that is turned up lies straight, those of a trick lie apart.</summary>
    public override ICardLayout GetLayout(RegionData region) => LiftArrivals(region.Layout switch
    {
        LinearLayout hand when Data.PlayerIds.Any(player => Data.SitsOut(player) && region.Id == HandOf(player)) =>
            new FoldLayout { Direction = hand.Direction, Scale = hand.Scale },
        PileLayout pile when Data.Stage != RoundStage.Play => new StackLayout { Scale = pile.Scale },
        PileLayout pile => pile with { SideOf = card => TableOfFour.SideOf(SeatThatPlayed(card.Card), Data.SeatOf(LocalPlayer)) },
        var layout => layout,
    });

    public override void AnimateCard(CardTransition transition)
    {
        if (!IsDealing || transition.From != TrickGameData.DrawPile)
            base.AnimateCard(transition);
        else if (transition.To == TrickGameData.PlayPile)
            DealPattern.AnimateCardFromDealer(transition, DealPattern.LastPacketDelay);
        else
            DealPattern.AnimateHandDeal(transition);
    }

    /// <summary>In turn, the cards that can be played invite and the others step back. At all other times a hand can be sorted by hand.</summary>
    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => behaviour switch
    {
        "disable" => new DisabledBehaviour(),
        "ignore" => new IgnoreBehaviour(),
        _ when Data.InTurnId != LocalPlayer || CardMove is null || card.Card.Region != Hand => new BasicCardBehaviour(),
        _ when CardMove.IsAllowed(Data, LocalPlayer, card.Card.ID) => new TapCardBehaviour(TrickGameData.PlayPile),
        _ => Refuse(CardMove.WhyNot(Data, LocalPlayer, card.Card.ID), Data.LedSuit, Data.SuitOf(card.Card)),
    };

    /// <summary>Waits until the player plays a card, or does with it what else the state waits for.</summary>
    public Task<TData> AskCard(CancellationToken ct) => Ask(
        move => Hand == move.RegionFromId && IsOnTable(move.RegionToId) && CardMove?.IsAllowed(Data, LocalPlayer, move.CardId) == true
            ? CardMove.Apply(Data, LocalPlayer, move.CardId)
            : null,
        ct);

    /// <summary>Where a played card may be dropped.</summary>
    protected virtual bool IsOnTable(byte region) => region == TrickGameData.PlayPile;

    /// <summary>Cards come from where their dealer's tricks lie.</summary>
    protected byte GetRegionOfDealer() =>
        Data.SeatOf(Data.DealerId) is >= 0 and var seat ? TrickGameData.TrickRegion(seat) : Card.NoRegion;

    private string HandOf(uint player) => TableOfFour.HandOf(Data.SeatOf(player), Data.SeatOf(LocalPlayer));

    private int SeatThatPlayed(Card card) => Data.PlayedCards.Values.ToList().IndexOf(card.ID);
}
