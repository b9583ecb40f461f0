using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The cards of a trick game for four. They are played into the middle.</summary>
public class TrickCardVisualizer<TData> : RoundCardVisualizer<TData>
    where TData : TrickGameData
{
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
            table,
            description ?? TableOfFour.Description,
            TableOfFour.Mapper(table.Start.SeatOf(table.Players.Local), moreRegions),
            cardsToDeal,
            packets) =>
        (this.playCard, this.awardTrick) = (playCard, awardTrick);

    /// <summary>The move that the player in turn makes with a card from the hand; null if another choice has to be made first.</summary>
    protected virtual Move<TData, int>? CardMove => Data.Stage == RoundStage.Play ? playCard : null;

    public override void PushGame(TData data)
    {
        base.PushGame(data);
        MarkWinningCard();
    }

    /// <summary>The hand of a player who sits out is laid down. A single open card lies straight, and the cards of a trick lie apart.</summary>
    public override ICardLayout GetLayout(RegionData region) => region.Layout switch
    {
        LinearLayout hand when Data.PlayerIds.Any(player => Data.SitsOut(player) && region.Id == HandOf(player)) =>
            new FoldLayout { Direction = hand.Direction, Scale = hand.Scale },
        PileLayout pile when Data.Stage != RoundStage.Play => new StackLayout { Scale = pile.Scale },
        PileLayout pile => pile with { SideOf = card => TableOfFour.SideOf(SeatThatPlayed(card.Card), Data.SeatOf(LocalPlayer)) },
        _ => base.GetLayout(region),
    };

    /// <summary>
    /// On the player's turn, only the playable cards can be tapped, and the others are dimmed. At all other times the
    /// player can pick up any card, but it goes back.
    /// </summary>
    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => behaviour switch
    {
        "disable" => new DisabledBehaviour(),
        "ignore" => new IgnoreBehaviour(),
        _ when Data.InTurnId != LocalPlayer || CardMove is null || card.Card.Region != Hand => new BasicCardBehaviour(),
        _ when CardMove.IsAllowed(Data, LocalPlayer, card.Card.ID) => new TapCardBehaviour(Regions.PlayPile),
        _ => Refuse(CardMove.WhyNot(Data, LocalPlayer, card.Card.ID), Data.LedSuit, Data.SuitOf(card.Card)),
    };

    /// <summary>Waits until the player plays a card, or makes the other move that the state needs.</summary>
    public Task<TData> AskCard(CancellationToken ct) => Ask(
        move => Hand == move.RegionFromId && IsOnTable(move.RegionToId) && CardMove?.IsAllowed(Data, LocalPlayer, move.CardId) == true
            ? CardMove.Apply(Data, LocalPlayer, move.CardId)
            : null,
        ct);

    /// <summary>Whether a played card may be dropped on this region.</summary>
    protected virtual bool IsOnTable(byte region) => region == Regions.PlayPile;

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
