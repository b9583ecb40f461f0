using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table;

/// <summary>The cards of a game of tricks for four: dealt in packets, sorted once they are dealt, and played into the middle.</summary>
public abstract class TrickCardVisualizer<TData> : CardVisualizer<TData>
    where TData : TrickGameData
{
    private readonly uint localPlayer;
    private readonly IReadOnlyDictionary<uint, CardDeck> decks;
    private readonly DealPattern dealPattern;
    private readonly Comparison<Card> sortHand;

    protected TrickCardVisualizer(
        SceneObject place,
        TData start,
        uint localPlayer,
        IReadOnlyDictionary<uint, CardDeck> decks,
        ImmutableArray<CardSuit> suits,
        GameVisualData description,
        params IEnumerable<(byte Region, string Name)> moreRegions)
        : base(place, start, description, TableOfFour.Mapper(start.SeatOf(localPlayer), moreRegions), decks[localPlayer])
    {
        (this.localPlayer, this.decks) = (localPlayer, decks);
        sortHand = CardSorting.BySuitAndFace(CardOrders.AceHigh, suits);
        dealPattern = new DealPattern(Table, cardsToDeal: 13, pattern: [5, 4], GetRegionOfDealer) { OnAnimationBegin = PlayCardSound };
    }

    protected uint LocalPlayer => localPlayer;

    protected byte Hand => TrickGameData.HandRegion(Data.SeatOf(localPlayer));

    /// <summary>A round is played with the cards of its dealer.</summary>
    public override void PushGame(TData data)
    {
        if (decks.TryGetValue(data.DealerId, out var deck))
            Table.Deck = deck;
        if (IsDeal(data))
            dealPattern.SetDealOrder(data.PlayersFrom(data.GetNextPlayerId(data.DealerId)).Select(player => TrickGameData.HandRegion(data.SeatOf(player))));
        base.PushGame(data);
    }

    public override Comparison<Card> GetSort(string sortName) => sortName == "hand" && !IsDealing ? sortHand : CardSorting.SortRecent;

    public override ILayout GetLayout(RegionData region) => region.Layout == "pile"
        ? new PileLayout(region.Properties, card => TableOfFour.SideOf(SeatThatPlayed(card.Card), Data.SeatOf(localPlayer)))
        : CardLayout.Of(region);

    public override void AnimateCard(CardTransition transition)
    {
        if (transition.From == TrickGameData.DrawPile && IsDealing)
            dealPattern.AnimateHandDeal(transition);
        else
            base.AnimateCard(transition);
    }

    /// <summary>In turn, the cards that can be played invite and the others step back. At all other times a hand can be sorted by hand.</summary>
    public override ICardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => behaviour switch
    {
        "disable" => new DisabledBehaviour(),
        "ignore" => new IgnoreBehaviour(),
        _ when Data.InTurnId != localPlayer || !MayPlay || card.Card.Region != Hand => new BasicCardBehaviour(card),
        _ when GetPlayableCards(Data).Contains(card.Card) => new TapCardBehaviour(card, TrickGameData.PlayPile),
        _ => new DisabledBehaviour(),
    };

    /// <summary>Waits until the player plays a card.</summary>
    public Task<TData> AskCard(Move<TData, int> play, CancellationToken ct) => Ask(
        move => Hand == move.RegionFromId && IsOnTable(move.RegionToId) && play.IsAllowed(Data, localPlayer, move.CardId)
            ? play.Apply(Data, localPlayer, move.CardId)
            : null,
        ct);

    /// <summary>Whether cards are played now, rather than bid on.</summary>
    protected abstract bool MayPlay { get; }

    protected abstract bool IsDeal(TData data);

    protected abstract List<Card> GetPlayableCards(TData data);

    protected override bool IsDealing => IsDeal(Data);

    /// <summary>Where a played card may be dropped.</summary>
    protected virtual bool IsOnTable(byte region) => region == TrickGameData.PlayPile;

    /// <summary>Cards come from where their dealer's tricks lie.</summary>
    private byte GetRegionOfDealer() =>
        Data.SeatOf(Data.DealerId) is >= 0 and var seat ? TrickGameData.TrickRegion(seat) : Card.NoRegion;

    private int SeatThatPlayed(Card card) => Data.PlayedCards.Values.ToList().IndexOf(card.ID);
}
