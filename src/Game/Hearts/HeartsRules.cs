using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

/// <summary>
/// Four players, each alone; there is no trump. Hearts and the queen of spades cost points, but a player who gets them all
/// gives the points to the others.
/// </summary>
public static class HeartsRules
{
    public const int CardsToDeal = 13;
    public const int CardsToPass = 3;

    public static readonly GameLength NormalLength = new(MaxRounds: 4, MaxScore: 100);
    public static readonly GameLength QuickLength = new(MaxRounds: 2, MaxScore: 27);

    public static readonly Move<HeartsData, int> PlayCard = TrickGame.PlayCard<HeartsData>(
        GetCardChoice, (data, card) => data with { IsHeartsBroken = data.IsHeartsBroken || CostsPoints(card) });

    public static bool IsTwoOfClubs(Card card) => card is { Face: CardFace.Two, Suit: CardSuit.Clubs };

    public static bool IsQueenOfSpades(Card card) => card is { Face: CardFace.Queen, Suit: CardSuit.Spades };

    public static bool CostsPoints(Card card) => card.Suit == CardSuit.Hearts || IsQueenOfSpades(card);

    /// <summary>
    /// The two of clubs opens the round. Follow suit if you can, otherwise play anything, but no points in the first trick.
    /// Lead anything but hearts, until they are broken. A player who holds no other card may play it all the same.
    /// </summary>
    public static CardChoice GetCardChoice(this HeartsData data, uint player)
    {
        var hand = data.GetPlayerHand(player);
        var (trick, ledSuit) = (data.Trick, data.LedSuit);
        if (hand.Exists(IsTwoOfClubs))
            return CardChoice.Only(hand, CardRule.TwoOfClubsFirst, IsTwoOfClubs);
        if (trick.Count == 0)
            return data.IsHeartsBroken ? new(hand) : CardChoice.Only(hand, CardRule.HeartsNotBroken, card => card.Suit != CardSuit.Hearts);
        if (hand.Exists(card => card.Suit == ledSuit))
            return CardChoice.Only(hand, CardRule.FollowSuit, card => card.Suit == ledSuit);
        return trick.Exists(IsTwoOfClubs) ? CardChoice.Only(hand, CardRule.NoPointsInFirstTrick, card => !CostsPoints(card)) : new(hand);
    }

    public static List<Card> GetPlayableCards(this HeartsData data, uint player) => data.GetCardChoice(player).Cards;

    /// <summary>From 0 for a two to 12 for an ace.</summary>
    public static int GetRankingOfCard(Card card) => CardOrders.AceHigh.Rank(card.Face);

    public static HeartsData StartRound(this HeartsData data) => data.CollectCards() with
    {
        Phase = HeartsPhase.StartingRound,
        IsHeartsBroken = false,
        PlayerThatShotMoon = GameData.NoPlayer,
        ToPassCards = new(data.PlayerIds, []),
        PassCardsLockedIn = new(data.PlayerIds, false),
    };

    /// <summary>The highest card of the suit that was led takes the trick.</summary>
    public static HeartsData AwardTrick(this HeartsData data)
    {
        var ledSuit = data.LedSuit;
        var winner = data.StrongestPlayer(card => card.Suit == ledSuit ? GetRankingOfCard(card) : -1);
        return data.CollectTrick(winner, worth: data.Trick.Sum(HeartsScoring.GetScoreOfCard)) with { Phase = HeartsPhase.AwardTrick };
    }
}
