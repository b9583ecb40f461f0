using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

/// <summary>The direction in which the chosen cards go. It changes every round.</summary>
public enum PassCardsDirection
{
    Left,
    Right,
    Across,

    /// <summary>All players keep their cards.</summary>
    None,
}

/// <summary>Before most rounds all players pass three cards, chosen at the same time.</summary>
public static class HeartsPassing
{
    /// <summary>A choice is made when three cards of the own hand are locked in.</summary>
    public static readonly Move<HeartsData, ImmutableArray<int>> Pass = new(
        Read: (answer, player) => answer.HasLockedIn(player) ? answer.ToPassCards[player] : [],
        IsAllowed: (data, player, cardIds) => cardIds.Length == HeartsRules.CardsToPass
            && data.GetPlayerHand(player).Count(card => cardIds.Contains(card.ID)) == HeartsRules.CardsToPass,
        Apply: (data, player, cardIds) => cardIds
            .Aggregate(data, (next, cardId) => next.AddToPassPile(player, next.Cards.GetCard(cardId)))
            .LockIn(player));

    public static PassCardsDirection GetPassCardsDirection(this HeartsData data) => (PassCardsDirection)(data.PlayedRounds % 4);

    public static bool ShouldPassCards(this HeartsData data) => data.GetPassCardsDirection() != PassCardsDirection.None;

    public static uint GetPlayerToPassTo(this HeartsData data, uint player)
    {
        var players = data.PlayerIds.Length;
        var seatsOn = data.GetPassCardsDirection() switch
        {
            PassCardsDirection.Left => 1,
            PassCardsDirection.Right => players - 1,
            PassCardsDirection.Across => players / 2,
            _ => 0,
        };
        return data.PlayerIds[(data.SeatOf(player) + seatsOn) % players];
    }

    /// <summary>How many cards the player still has to choose.</summary>
    public static int CardsToPass(this HeartsData data, uint player) =>
        HeartsRules.CardsToPass - data.ToPassCards.GetValueOrDefault(player, []).Length;

    /// <summary>The cards to choose from; none when the choice is complete.</summary>
    public static List<Card> GetPassableCards(this HeartsData data, uint player) =>
        data.Phase == HeartsPhase.PassCards && data.CardsToPass(player) > 0 ? data.GetPlayerHand(player) : [];

    public static HeartsData AddToPassPile(this HeartsData data, uint player, Card card) => data with
    {
        Cards = data.Cards.Move(card, HeartsData.PassRegion(data.SeatOf(player))),
        ToPassCards = data.ToPassCards.With(player, data.ToPassCards[player].Add(card.ID)),
    };

    /// <summary>Takes a chosen card back; a card that was not chosen stays where it is.</summary>
    public static HeartsData RemoveFromPassPile(this HeartsData data, uint player, Card card) =>
        !data.ToPassCards[player].Contains(card.ID) ? data : data with
        {
            Cards = data.Cards.Move(card, Regions.Hand(data.SeatOf(player))),
            ToPassCards = data.ToPassCards.With(player, data.ToPassCards[player].Remove(card.ID)),
        };

    public static bool CanLockInPassCards(this HeartsData data, uint player) => data.CardsToPass(player) == 0;

    /// <summary>Ends the choice, if it is complete.</summary>
    public static HeartsData LockIn(this HeartsData data, uint player) =>
        data.CanLockInPassCards(player) ? data with { PassCardsLockedIn = data.PassCardsLockedIn.With(player, true) } : data;

    /// <summary>Hands over the cards that all players have chosen.</summary>
    public static HeartsData PassCards(this HeartsData data) => data with
    {
        Phase = HeartsPhase.PassedCards,
        Cards = data.PlayerIds.Aggregate(data.Cards, (deck, player) => deck.Move(
            data.GetPlayerPassCards(player), Regions.Hand(data.SeatOf(data.GetPlayerToPassTo(player))))),
        ToPassCards = new([], []),
        PassCardsLockedIn = new([], false),
    };
}
