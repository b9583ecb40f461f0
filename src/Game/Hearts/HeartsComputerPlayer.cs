using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

/// <summary>
/// Avoids points. But if one player seems to be taking them all, it takes some itself.
/// The same situation always gives the same card.
/// </summary>
public sealed class HeartsComputerPlayer(IDelay delay) : ComputerPlayer<HeartsData>(delay)
{
    /// <summary>How long it thinks about a card.</summary>
    private const double AIDelay = 0.75;

    /// <summary>A player with so many points may be shooting the moon, if the others have none.</summary>
    private const int WantsToWinOtherPlayerTrickScore = 6;

    private static readonly int JackRank = CardOrders.AceHigh.Rank(CardFace.Jack);

    /// <summary>The highest rank of each suit that was played in this round.</summary>
    private readonly Dictionary<CardSuit, int> highestPlayedCard = [];

    public override void PushGame(HeartsData data)
    {
        base.PushGame(data);
        if (data.Phase == HeartsPhase.Deal)
            highestPlayedCard.Clear();
        if (data.Phase != HeartsPhase.Play)
            return;
        foreach (var card in data.Trick)
            highestPlayedCard[card.Suit] = Math.Max(Rank(card), highestPlayedCard.GetValueOrDefault(card.Suit));
    }

    protected override (HeartsData Next, double Seconds) Choose(HeartsData data, uint player) => data.Phase == HeartsPhase.PassCards
        ? (PassCards(data, player), AIDelay * data.CardsToPass(player))
        : (HeartsRules.PlayCard.Apply(data, player, ChooseCard(data, player).ID), AIDelay);

    protected override HeartsData MakeSimplestMove(HeartsData data, uint player) => data.Phase == HeartsPhase.PassCards
        ? HeartsPassing.Pass.Apply(data, player, [.. data.GetPlayerHand(player).OrderBy(Rank).Take(HeartsRules.CardsToPass).Select(card => card.ID)])
        : HeartsRules.PlayCard.Apply(data, player, Lowest(data.GetPlayableCards(player)).ID);

    private static int Rank(Card card) => HeartsRules.GetRankingOfCard(card);

    private static Card Highest(IEnumerable<Card> cards) => cards.LastMaxBy(Rank);

    private static Card Lowest(IEnumerable<Card> cards) => cards.LastMinBy(Rank);

    private static HeartsData PassCards(HeartsData data, uint player)
    {
        while (data.GetPassableCards(player) is { Count: > 0 } cards)
            data = data.AddToPassPile(player, ChooseCardToPass(cards));
        return data.LockIn(player);
    }

    /// <summary>The queen of spades goes first, then hearts, then high spades, then other high cards.</summary>
    private static Card ChooseCardToPass(List<Card> cards) => FirstOf(
        cards.FindAll(HeartsRules.IsQueenOfSpades),
        cards.FindAll(card => card.Suit == CardSuit.Hearts),
        cards.FindAll(card => card.Suit == CardSuit.Spades && Rank(card) >= JackRank),
        cards);

    private static Card FirstOf(params IEnumerable<List<Card>> groups) => Highest(groups.First(group => group.Count > 0));

    /// <summary>The shooter may be the computer player itself: then it goes on taking hearts.</summary>
    private static bool IsOnePlayerShootingTheMoon(HeartsData data) =>
        data.TrickScore.Values.Count(points => points > 0) == 1
        && data.TrickScore.Values.Max() >= WantsToWinOtherPlayerTrickScore;

    private static Card AvoidPoints(List<Card> playable, List<Card> trick, bool isLast)
    {
        if (trick.Count == 0)
            return Lowest(KeepQueen(playable));
        if (playable[0].Suit != trick[0].Suit)
            return FirstOf(playable.FindAll(HeartsRules.IsQueenOfSpades), playable.FindAll(card => card.Suit == CardSuit.Hearts), playable);

        var highest = HighestRankOfLedSuit(trick);
        // The queen of spades loses to a higher spade in this trick.
        if (playable.FindAll(card => HeartsRules.IsQueenOfSpades(card) && Rank(card) < highest) is [var queen])
            return queen;

        playable = KeepQueen(playable);
        var losing = AiHelpers.HighestLosingCard(playable, highest, Rank);
        if (isLast && (losing == Card.None || !trick.Exists(HeartsRules.CostsPoints)))
            return Highest(playable);
        return losing != Card.None ? losing : Lowest(playable);
    }

    /// <summary>Keeps the queen of spades back if there is another card: her player may have to take her.</summary>
    private static List<Card> KeepQueen(List<Card> playable) =>
        playable.FindAll(card => !HeartsRules.IsQueenOfSpades(card)) is { Count: > 0 } others ? others : playable;

    private static int HighestRankOfLedSuit(List<Card> trick) => trick.FindAll(card => card.Suit == trick[0].Suit).Max(Rank);

    private Card ChooseCard(HeartsData data, uint player)
    {
        var (playable, trick) = (data.GetPlayableCards(player), data.Trick);
        var isLast = trick.Count == data.PlayerIds.Length - 1;
        return IsOnePlayerShootingTheMoon(data) ? TakeHearts(playable, trick, isLast) : AvoidPoints(playable, trick, isLast);
    }

    /// <summary>Takes a trick only with a card that can't be beaten any more, and otherwise keeps the high cards for later.</summary>
    private Card TakeHearts(List<Card> playable, List<Card> trick, bool isLast)
    {
        if (trick.Count == 0)
        {
            var heart = Highest(playable.FindAll(card => card.Suit == CardSuit.Hearts));
            var isAceToCome = heart.Face == CardFace.Ace && !highestPlayedCard.ContainsKey(CardSuit.Hearts);
            return isAceToCome || IsJustBelowHighestPlayed(heart) ? heart : Lowest(playable);
        }

        var best = Highest(playable);
        var wins = isLast ? Rank(best) > HighestRankOfLedSuit(trick) : IsJustBelowHighestPlayed(best);
        return best.Suit == trick[0].Suit && wins ? best : Lowest(playable);
    }

    private bool IsJustBelowHighestPlayed(Card card) =>
        highestPlayedCard.TryGetValue(card.Suit, out var highest) && highest == Rank(card) + 1;
}
