using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

/// <summary>Chooses a computer player's card for the current trick. The same situation always gives the same card.</summary>
internal sealed class SpadesCardChoice
{
    private readonly SpadesData data;
    private readonly uint player;
    private readonly uint partner;
    private readonly IReadOnlyDictionary<uint, PlayerMoves> memory;
    private readonly CardSuit ledSuit;
    private readonly List<Card> playable;
    private readonly List<Card> following;
    private readonly List<Card> spades;
    private readonly Card highestOnPile;

    public SpadesCardChoice(SpadesData data, uint player, IReadOnlyDictionary<uint, PlayerMoves> memory)
    {
        (this.data, this.player, this.memory) = (data, player, memory);
        partner = data.GetPartnerPlayerId(player);
        ledSuit = data.LedSuit;
        playable = data.GetPlayableCards(player);
        following = playable.FindAll(card => card.Suit == ledSuit);
        spades = playable.FindAll(card => card.Suit == CardSuit.Spades);
        highestOnPile = Highest(data.PlayerIds.Where(data.HasPlayedCard).Select(id => data.Cards.GetCard(data.PlayedCards[id])));
    }

    private bool Leads => ledSuit == CardSuit.DEFAULT;

    private bool CanFollow => following.Count > 0;

    private bool WantsTricks => data.Bids[player] > data.TrickScore[player];

    private bool IsPartnerHighest => data.PlayedCards[partner] == highestOnPile.ID;

    /// <summary>Whether the strongest playable card beats the pile.</summary>
    private bool CanBeatPile
    {
        get
        {
            var best = Highest(playable);
            return (best.Suit == highestOnPile.Suit || (!CanFollow && best.Suit == CardSuit.Spades)) && Weight(best) > Weight(highestOnPile);
        }
    }

    public Card Choose() =>
        data.HasSuccessfulNilBid(player) ? KeepOwnNil()
        : data.HasSuccessfulNilBid(partner) ? CoverPartnersNil()
        : TakeTricks();

    /// <summary>Any spade above the two outweighs the other suits.</summary>
    private static int Weight(Card card) => SpadesRules.GetRankingOfCard(card) * (card.Suit == CardSuit.Spades ? 100 : 1);

    private static Card Highest(IEnumerable<Card> cards) => cards.LastMaxBy(Weight);

    private static Card Lowest(IEnumerable<Card> cards) => cards.LastMinBy(Weight);

    /// <summary>Gets rid of the highest card that takes no trick.</summary>
    private Card KeepOwnNil()
    {
        if (Leads)
            return Lowest(playable);
        if (CanFollow)
        {
            var losing = AiHelpers.HighestLosingCard(following, Weight(highestOnPile), Weight);
            return losing != Card.None ? losing : Lowest(following);
        }
        return spades.Count == playable.Count ? Lowest(playable) : Highest(playable.Except(spades));
    }

    /// <summary>Takes the tricks that the partner would have to take.</summary>
    private Card CoverPartnersNil()
    {
        if (Leads)
            return !WantsTricks && CanPartnerDiscard() ? Lowest(playable) : Highest(playable);

        var isPartnerInDanger = !data.HasPlayedCard(partner) || IsPartnerHighest;
        if (isPartnerInDanger || (WantsTricks && CanBeatPile))
            return CanFollow ? Highest(following) : spades.Count > 0 ? Highest(spades) : Lowest(playable);
        if (CanFollow)
            return Lowest(following);
        return spades.Count == playable.Count ? Lowest(playable) : Lowest(playable.Except(spades));
    }

    /// <summary>Whether it can lead a suit that the partner has none of: then the partner throws another card and takes no trick.</summary>
    private bool CanPartnerDiscard()
    {
        var missing = memory.TryGetValue(partner, out var moves) ? moves.MissingSuitsInHand : [];
        var holdsOnlySpades = missing.Count == 3 && !missing.Contains(CardSuit.Spades);
        return !holdsOnlySpades && playable.Exists(card => missing.Contains(card.Suit));
    }

    /// <summary>Takes as many tricks as it has bid, and no more.</summary>
    private Card TakeTricks()
    {
        var needsTricks = WantsTricks
            && data.Bids[player] + data.Bids[partner] > data.TrickScore[player] + data.TrickScore[partner]
            && !data.GetOpponentPlayerIds(player).Any(data.HasSuccessfulNilBid);

        if (Leads)
        {
            var winner = playable.FirstOrDefault(card => IsHighestLeft(card) && !CanBeTrumped(card.Suit), Card.None);
            return needsTricks && winner != Card.None ? winner : Lowest(playable);
        }

        var isLast = data.PlayerIds.All(id => id == player || data.HasPlayedCard(id));
        var isLeftToPartner = isLast && IsPartnerHighest && data.Bids[partner] > data.TrickScore[partner];
        var winners = CanFollow ? following : spades;
        if (!needsTricks || isLeftToPartner || !CanBeatPile || winners.Count == 0)
            return Lowest(CanFollow ? following : playable);
        if (isLast)
            return Highest(winners);
        return !CanBeTrumped(ledSuit) && HighestSeen(winners[0].Suit) != CardFace.DEFAULT
            ? winners.FirstOrDefault(IsHighestLeft, Lowest(winners))
            : Lowest(winners);
    }

    /// <summary>Whether another player is known to lack a suit, and may still hold spades.</summary>
    private bool CanBeTrumped(CardSuit suit) => memory.Any(other =>
        other.Key != player && !other.Value.HasSuitInHand(suit) && other.Value.HasSuitInHand(CardSuit.Spades));

    /// <summary>An ace, or the card just below the highest one that was played.</summary>
    private bool IsHighestLeft(Card card) => card.Face == CardFace.Ace
        || CardOrders.AceHigh.IndexOf(card.Face) + 1 == CardOrders.AceHigh.IndexOf(HighestSeen(card.Suit));

    /// <summary>The ace of a suit if it was played in this round, else the king if that was.</summary>
    private CardFace HighestSeen(CardSuit suit)
    {
        return WasPlayed(CardFace.Ace) ? CardFace.Ace : WasPlayed(CardFace.King) ? CardFace.King : CardFace.DEFAULT;

        bool WasPlayed(CardFace face) => memory.Values.Any(moves => moves.ContainsCard(new CardSuitFaceData(face, suit)));
    }
}
