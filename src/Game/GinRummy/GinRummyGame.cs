using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>
/// What players do with the cards, and what the state allows. A player's melds are found anew with every card that comes or goes.
/// </summary>
public static class GinRummyGame
{
    /// <summary>Shuffles and deals, the first card to the dealer. The next card lies open beside the stock.</summary>
    public static GinRummyData Deal(this GinRummyData data, Random random)
    {
        var deck = data.Deal(GinRummyRules.CardsToDeal, first: data.DealerId, random).Cards;
        return data.StartRound(deck, upCard: deck.In(GinRummyRegions.DrawPile)[0]);
    }

    /// <summary>
    /// Deals to try out melds: the first player holds cards of two suits that nearly form runs, and the second one the eight that would
    /// lengthen them. Cards that would, too, are the last of the stock.
    /// </summary>
    public static GinRummyData MockDeal(this GinRummyData data, Random random)
    {
        CardFace[] held = [CardFace.Ace, CardFace.Three, CardFace.Five, CardFace.Six, CardFace.Seven];
        var first = data.Cards.Where(card => card.Suit is CardSuit.Spades or CardSuit.Hearts && held.Contains(card.Face)).ToList();
        var isKept = data.Cards.Except(first).ToLookup(card => card.Suit == CardSuit.Spades || card.Face == CardFace.Eight);
        var eight = isKept[true].Single(card => card is { Suit: CardSuit.Spades, Face: CardFace.Eight });
        var others = isKept[false].ToArray();
        random.Shuffle(others);
        return data.StartRound(
            data.Cards
                .Move(first, GinRummyRegions.Hand(0), faceUp: true)
                .Move([.. others[..9], eight], GinRummyRegions.Hand(1), faceUp: true)
                .Move([.. isKept[true].Where(card => card != eight), .. others[10..]], GinRummyRegions.DrawPile, faceUp: false),
            upCard: others[9]);
    }

    private static GinRummyData StartRound(this GinRummyData data, Deck dealt, Card upCard)
    {
        var next = data with
        {
            Cards = dealt.Move(upCard, GinRummyRegions.PlayPile, faceUp: true),
            Phase = GinRummyPhase.Deal,
            UpCardDecision = UpCardDecisionData.Empty,
            LastPlayed = GameData.NoPlayer,
            LastDrawnCardId = GameData.Nothing,
            LastDiscardedCard = upCard.ID,
            KnockingDecision = KnockingDecisionData.Empty,
            ScoreData = GinRummyScoreData.Empty,
        };
        return next.PlayerIds.Aggregate(next, FormMelds);
    }

    /// <summary>The top of the discard pile; none when it is empty.</summary>
    public static Card GetTopPlayPileCard(this GinRummyData data) => data.PlayPile is [.., var top] ? top : Card.None;

    /// <summary>The next card of the stock, which is never empty during a round.</summary>
    public static Card GetTopDrawPileCard(this GinRummyData data) => data.DrawPile[^1];

    public static GinRummyData TakeUpCard(this GinRummyData data, uint player) => data.DrawFromPlayPile(player) with
    {
        UpCardDecision = UpCardDecisionData.Accept(data.GetTopPlayPileCard().ID, player),
    };

    public static GinRummyData DeclineUpCard(this GinRummyData data, uint player) =>
        data with { UpCardDecision = UpCardDecisionData.Decline(player) };

    public static GinRummyData DrawFromPlayPile(this GinRummyData data, uint player)
    {
        var card = data.GetTopPlayPileCard();
        return data.Draw(player, card) with { LastDrawnCardId = card.ID, LastDiscardedCard = GameData.Nothing };
    }

    /// <summary>The player's device doesn't know the card yet. It holds the card face down until the flow has shown it.</summary>
    public static GinRummyData DrawFromDrawPile(this GinRummyData data, uint player) =>
        data.Draw(player, data.GetTopDrawPileCard()) with { LastDrawnCardId = GameData.Nothing };

    public static GinRummyData Discard(this GinRummyData data, uint player, int cardId) => data.Throw(cardId).FormMelds(player);

    /// <summary>Ends the round. The most expensive deadwood card goes to the discard pile by itself.</summary>
    public static GinRummyData AcceptKnock(this GinRummyData data, uint player)
    {
        var thrown = data.GetHighestDeadwoodCard(player);
        return (thrown == Card.None ? data : data.Throw(thrown.ID)) with { KnockingDecision = KnockingDecisionData.Accept(player) };
    }

    public static GinRummyData DeclineKnock(this GinRummyData data, uint player, int cardId) =>
        data.Discard(player, cardId) with { KnockingDecision = KnockingDecisionData.Decline(player) };

    /// <summary>All cards but the one that was just taken from the discard pile.</summary>
    public static List<Card> GetDiscardableCards(this GinRummyData data, uint player) =>
        data.GetPlayerHand(player).FindAll(card => card.ID != data.LastDrawnCardId);

    public static List<Card> GetDeadwoodCards(this GinRummyData data, uint player) =>
        data.GetPlayerHand(player).FindAll(card => !data.Melds[player].IsInMeld(card));

    public static int GetDeadwoodScore(this GinRummyData data, uint player) => data.GetDeadwoodCards(player).GetDeadwoodScoreOfCards();

    /// <summary>No card if all cards are melded.</summary>
    public static Card GetHighestDeadwoodCard(this GinRummyData data, uint player) =>
        data.GetDeadwoodCards(player).GetHighestScoreCard();

    /// <summary>The deadwood that a player would have after knocking now.</summary>
    public static int GetDeadwoodScoreAfterDump(this GinRummyData data, uint player) =>
        data.GetDeadwoodScore(player) - GinRummyRules.GetDeadwoodScoreOfCard(data.GetHighestDeadwoodCard(player).Face);

    public static bool CanKnock(this GinRummyData data, uint player) =>
        data.GetDeadwoodScoreAfterDump(player) <= GinRummyRules.KnockScoreThreshold;

    /// <summary>Whether so few cards are left that the round ends without a winner.</summary>
    public static bool IsDrawPileEmpty(this GinRummyData data) => data.DrawPile.Count <= GinRummyRules.MinDrawPileCards;

    public static bool IsEndRound(this GinRummyData data) => data.IsDrawPileEmpty() || data.KnockingDecision.HasAccepted;

    private static GinRummyData Draw(this GinRummyData data, uint player, Card card) => (data with
    {
        Cards = data.Cards.Move(card, GinRummyRegions.Hand(data.SeatOf(player)), faceUp: card.Face != CardFace.DEFAULT),
    }).FormMelds(player);

    private static GinRummyData Throw(this GinRummyData data, int cardId) => data with
    {
        Cards = data.Cards.Move(data.Cards.GetCard(cardId), GinRummyRegions.PlayPile, faceUp: true),
        LastDiscardedCard = cardId,
    };

    private static GinRummyData FormMelds(this GinRummyData data, uint player) => data with
    {
        Melds = data.Melds.With(player, GinRummyRules.GetBestMelds(data.GetPlayerHand(player))),
    };
}
