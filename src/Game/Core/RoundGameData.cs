using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The state of a game in rounds. In each of them, cards are dealt to the players' hands.</summary>
public abstract record RoundGameData : GameData
{
    protected RoundGameData(IEnumerable<uint> players, Deck deck, float timeLimit)
        : base(players, deck, timeLimit)
    {
    }

    /// <summary>A player's hand in the order in which the cards came.</summary>
    public List<Card> GetPlayerHand(uint player) => [.. Cards.In(Regions.Hand(SeatOf(player)))];

    /// <summary>For the log: the hand of the player in turn, or else all hands.</summary>
    protected string DescribeHands() => string.Join(" | ", (PlayerIds.Contains(InTurnId) ? [InTurnId] : PlayerIds).Select(player =>
    {
        var hand = GetPlayerHand(player);
        return $"{(player == InTurnId ? "InTurn " : "")}PlayerId {player} hand ({hand.Count}): {string.Join(", ", hand)}";
    }));
}

/// <summary>How a round begins and ends.</summary>
public static class RoundGame
{
    /// <summary>
    /// Shuffles, and gives every player the same number of cards, one at a time around the table. All others lie in the draw pile, wherever
    /// they were in the last round.
    /// </summary>
    public static TData Deal<TData>(this TData data, int cardsEach, uint first, Random random)
        where TData : RoundGameData
    {
        var deck = data.Cards.Shuffle(random);
        var players = data.PlayersFrom(first).ToList();
        var dealt = deck.Take(cardsEach * players.Count).ToList();
        if (dealt.Count < cardsEach * players.Count)
            throw new InvalidOperationException("You can't deal more cards than there are in a deck!");
        for (var i = 0; i < dealt.Count; i++)
            deck = deck.Move(dealt[i], Regions.Hand(data.SeatOf(players[i % players.Count])), faceUp: true);
        return data with { Cards = deck.Move(deck.Skip(dealt.Count), Regions.DrawPile, faceUp: false) };
    }

    /// <summary>The round counts as played, and the next player deals.</summary>
    public static TData EndRound<TData>(this TData data)
        where TData : RoundGameData => data with
        {
            DealerId = data.GetNextPlayerId(data.DealerId),
            PlayedRounds = data.PlayedRounds + 1,
        };
}
