using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>
/// Plays from its own hand and from the cards that were played in this round; it never looks into another hand.
/// </summary>
public sealed class EuchreComputerPlayer(IDelay delay, Random random) : TrickComputerPlayer<EuchreData>(delay)
{
    // The least worth of a hand to make a suit trump, to order up a card that it doesn't get itself, and to play alone.
    private const int EnoughForTrump = 12;
    private const int EnoughWithoutUpCard = 11;
    private const int EnoughToPlayAlone = 14;

    /// <summary>With fewer trumps, a hand is worth nothing.</summary>
    private const int FewestTrumps = 3;

    private static readonly (double Least, double Most) Long = (0.75, 1.25);
    private static readonly (double Least, double Most) Middling = (0.5, 0.75);
    private static readonly (double Least, double Most) Short = (0.25, 0.5);

    private static readonly Deck AllCards = CardUtils.GenerateDeck(EuchreRules.Faces);

    protected override CardSuit GetTrump(EuchreData data) => data.Trump.Suit;

    protected override (EuchreData Next, double Seconds) Choose(EuchreData data, uint player)
    {
        var hand = data.GetPlayerHand(player);
        return data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => (MakeTrump(OrderUp(data, player, hand)), Think(Middling)),
            EuchrePhase.PickAnyTrump => (MakeTrump(Name(BestSuit(data, hand), hand, EnoughForTrump)), Think(Middling)),
            EuchrePhase.StickTheDealer => (MakeTrump(BestSuit(data, hand)), Think(Long)),
            EuchrePhase.AskPlayAlone => (PlayAlone(GetWorth(hand, data.Trump.Suit) >= EnoughToPlayAlone), Think(Middling)),
            EuchrePhase.AskPartnerPlayAlone => (PlayAlone(true), 0),
            EuchrePhase.DiscardCard => (EuchreRules.DiscardCard.Apply(data, player, Lowest(data, hand).ID), Think(Long)),
            EuchrePhase.PlayCard => (
                EuchreRules.PlayCard.Apply(data, player, ChooseCard(data, player, hand).ID),
                Think(hand.Count >= EuchreRules.CardsToDeal ? Long : hand.Count > 1 ? Middling : Short)),
            _ => (data, 0),
        };

        EuchreData MakeTrump(CardSuit suit) => EuchreRules.MakeTrump.Apply(data, player, suit);

        EuchreData PlayAlone(bool isYes) => EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, isYes));
    }

    /// <summary>Passes if it may, and never plays alone.</summary>
    protected override EuchreData MakeSimplestMove(EuchreData data, uint player) => data.Phase switch
    {
        EuchrePhase.StickTheDealer => EuchreRules.MakeTrump.Apply(data, player, data.GetValidTrumpSuits()[0]),
        EuchrePhase.PickUpCardTrump or EuchrePhase.PickAnyTrump => EuchreRules.MakeTrump.Apply(data, player, CardSuit.DEFAULT),
        EuchrePhase.AskPlayAlone or EuchrePhase.AskPartnerPlayAlone =>
            EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, isYes: false)),
        EuchrePhase.DiscardCard => EuchreRules.DiscardCard.Apply(data, player, Lowest(data, data.GetPlayerHand(player)).ID),
        _ => EuchreRules.PlayCard.Apply(data, player, Lowest(data, data.GetPlayableCards(player)).ID),
    };

    /// <summary>How much cards are worth if a suit is trump.</summary>
    private static int GetWorth(List<Card> cards, CardSuit trump)
    {
        var trumps = cards.FindAll(card => EuchreRules.GetSuit(card, trump) == trump);
        return trumps.Count < FewestTrumps ? 0 : trumps.Sum(card => EuchreRules.GetAbsoluteFaceScore(card.Face));
    }

    private static CardSuit BestSuit(EuchreData data, List<Card> hand) => data.GetValidTrumpSuits().MaxBy(suit => GetWorth(hand, suit));

    /// <summary>The suit, if the cards are worth enough in it; otherwise a pass.</summary>
    private static CardSuit Name(CardSuit suit, List<Card> cards, int enough) => GetWorth(cards, suit) >= enough ? suit : CardSuit.DEFAULT;

    private static CardSuit OrderUp(EuchreData data, uint player, List<Card> hand)
    {
        var upCard = data.TopPlayPileCard;
        var joinsHand = !data.Config.EraseUpCard && (data.Config.PickerDrawsUpCard || player == data.DealerId);
        return joinsHand ? Name(upCard.Suit, [.. hand, upCard], EnoughForTrump) : Name(upCard.Suit, hand, EnoughWithoutUpCard);
    }

    /// <summary>The weakest card. Any trump is stronger than all other cards.</summary>
    private static Card Lowest(EuchreData data, List<Card> cards) => cards.LastMinBy(card => data.GetStrength(card, ledSuit: card.Suit));

    private double Think((double Least, double Most) seconds) => seconds.Least + (random.NextDouble() * (seconds.Most - seconds.Least));

    private Card ChooseCard(EuchreData data, uint player, List<Card> hand)
    {
        var seen = hand.Concat(data.Trick)
            .Select(card => new CardSuitFaceData(card.Face, card.Suit))
            .Concat(Memory.Values.SelectMany(moves => moves.PlayedCardsInOrder))
            .ToHashSet();
        var unseen = AllCards.Where(card => !seen.Contains(new CardSuitFaceData(card.Face, card.Suit))).ToList();
        return data.Trick.Count == 0 ? Lead(data, player, hand, unseen) : Follow(data, player, data.GetPlayableCards(player), unseen);
    }

    /// <summary>Leads a card that no other can beat: first the highest trump, then another suit. Otherwise it leads low.</summary>
    private Card Lead(EuchreData data, uint player, List<Card> hand, List<Card> unseen)
    {
        var trumps = hand.FindAll(data.IsTrump);
        if (trumps.Count > 0)
        {
            var highest = trumps.LastMaxBy(data.GetFaceScore);
            var canOpponentsTrump = data.GetOpponentPlayerIds(player).Any(other => !data.SitsOut(other) && MovesOf(other).HasTrump);
            // It ignores the left bower, which another player may hold.
            var canBeBeaten = canOpponentsTrump && unseen.Exists(card => card.Suit == data.Trump.Suit && Beats(card, highest));
            if (trumps.Count == hand.Count || !canBeBeaten)
                return highest;
        }
        var winners = hand.FindAll(card =>
            !data.IsTrump(card) && !unseen.Exists(other => data.SuitOf(other) == card.Suit && Beats(other, card)));
        return Lowest(data, winners.Count > 0 ? winners : hand);

        bool Beats(Card card, Card other) => data.GetFaceScore(card) > data.GetFaceScore(other);
    }

    /// <summary>Wins with the lowest card that will do. It plays low if none does, or if the partner is winning.</summary>
    private Card Follow(EuchreData data, uint player, List<Card> playable, List<Card> unseen)
    {
        var ledSuit = data.LedSuit;
        var highest = data.Trick.Max(Strength);
        var partner = data.GetPartnerPlayerId(player);
        if (data.HasPlayedCard(partner) && Strength(data.Cards.GetCard(data.PlayedCards[partner])) == highest)
            return Lowest(data, playable);

        // The players after it are expected to play the best unseen card, in the suit or else in trump.
        var (following, trumps) = (unseen.FindAll(card => data.SuitOf(card) == ledSuit), unseen.FindAll(data.IsTrump));
        foreach (var other in data.PlayerIds.Where(other => other != player && !data.HasPlayedCard(other) && !data.SitsOut(other)))
        {
            var expected = MovesOf(other).HasSuitInHand(ledSuit) && following.Count > 0 ? following : MovesOf(other).HasTrump ? trumps : [];
            var best = expected.LastMaxBy(Strength);
            expected.Remove(best);
            highest = Math.Max(highest, Strength(best));
        }
        var winner = playable.Where(card => Strength(card) > highest).LastMinBy(Strength);
        return winner != Card.None ? winner : Lowest(data, playable);

        int Strength(Card card) => data.GetStrength(card, ledSuit);
    }
}
