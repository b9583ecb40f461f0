using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>
/// Four players, two against two, with the 24 highest cards. A player makes a suit trump, and has to win three of the
/// five tricks for it. The jack of trump, the right bower, beats all cards; the other jack of its colour, the left
/// bower, beats all others.
/// </summary>
public static class EuchreRules
{
    public const int CardsToDeal = 5;

    private static readonly ImmutableArray<CardFace> FaceOrder =
        [CardFace.Nine, CardFace.Ten, CardFace.Jack, CardFace.Queen, CardFace.King, CardFace.Ace];

    private static readonly ImmutableArray<CardFace> TrumpFaceOrder =
        [CardFace.Nine, CardFace.Ten, CardFace.Queen, CardFace.King, CardFace.Ace, CardFace.Jack];

    /// <summary>The faces of the 24 cards.</summary>
    public static ImmutableArray<CardSuitFaceData> Faces { get; } = [.. CardUtils.GetDecks(1).Where(card => FaceOrder.Contains(card.Face))];

    /// <summary>A suit for trump, or <see cref="CardSuit.DEFAULT"/> to pass. A dealer who must name a suit may not pass.</summary>
    public static Move<EuchreData, CardSuit> MakeTrump { get; } = new(
        Read: (answer, _) => answer.Trump.Suit,
        IsAllowed: (data, _, suit) => suit == CardSuit.DEFAULT
            ? data.Phase != EuchrePhase.StickTheDealer
            : data.GetValidTrumpSuits().Contains(suit),
        Apply: (data, player, suit) => data with { Trump = suit == CardSuit.DEFAULT ? TrumpData.Passed : new(suit, player) });

    /// <summary>Yes or no to playing alone, from the maker of trump and then from the partner. <see cref="AnswerAlone"/> makes the answer.</summary>
    public static Move<EuchreData, AloneData> PlayAlone { get; } = new(
        Read: (answer, _) => answer.Alone,
        IsAllowed: (data, player, alone) =>
            alone == data.AnswerAlone(player, isYes: true) || alone == data.AnswerAlone(player, isYes: false),
        Apply: (data, _, alone) => data with { Alone = alone });

    /// <summary>
    /// The card that is put away comes last to the draw pile. The up card, which came last into the hand, takes its place there, so that
    /// the order of the hidden hand doesn't tell whether the up card was kept.
    /// </summary>
    public static Move<EuchreData, int> DiscardCard { get; } = new(
        Read: (answer, _) => answer.Cards.In(Regions.DrawPile) is [.., var last] ? last.ID : GameData.Nothing,
        IsAllowed: (data, player, cardId) => data.GetPlayerHand(player).Exists(card => card.ID == cardId),
        Apply: (data, player, cardId) =>
        {
            var (upCard, putAway) = (data.GetPlayerHand(player)[^1], data.Cards.GetCard(cardId));
            return data with
            {
                Cards = data.Cards.ExchangePlaces(upCard, putAway).Move(putAway, Regions.DrawPile, faceUp: false),
                UpCard = new(player, upCard.ID, cardId),
            };
        });

    public static Move<EuchreData, int> PlayCard { get; } = TrickGame.PlayCard<EuchreData>(GetCardChoice, (data, _) => data) with
    {
        WhyNot = (data, _, cardId) => data.Cards.GetCard(cardId).Suit == data.LedSuit ? CardRule.CountsAsOther : CardRule.FollowSuit,
    };

    /// <summary>The suit that a card belongs to with this trump.</summary>
    public static CardSuit GetSuit(Card card, CardSuit trump) =>
        card.Face == CardFace.Jack && card.Suit == GetOtherSuitOfColour(trump) ? trump : card.Suit;

    /// <summary>The suits that can be named now, in the order in which they are offered.</summary>
    public static ImmutableArray<CardSuit> GetValidTrumpSuits(this EuchreData data)
    {
        var turnedUp = data.TopPlayPileCard.Suit;
        return data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => [turnedUp],
            EuchrePhase.StickTheDealer when data.Config.StickDealerOneRound => CardOrders.HeartsSuitOrder,
            _ => CardOrders.HeartsSuitOrder.Remove(turnedUp),
        };
    }

    /// <summary>The state of the decision to play alone, after a player's yes or no.</summary>
    public static AloneData AnswerAlone(this EuchreData data, uint player, bool isYes) => data.Phase == EuchrePhase.AskPartnerPlayAlone
        ? data.Alone with { PartnerConfirmed = isYes }
        : new(AloneConsidered: true, PartnerConfirmed: false, isYes ? player : GameData.NoPlayer);

    /// <summary>Whether a player has passed, and no player has made trump since. A player who is asked again has not passed.</summary>
    public static bool HasPassed(this EuchreData data, uint player) => !data.HasPickedTrump && player != data.InTurnId && data.Phase switch
    {
        EuchrePhase.PickUpCardTrump => data.PlayersFrom(data.GetNextPlayerId(data.DealerId))
            .TakeWhile(asked => asked != data.InTurnId).Contains(player),
        EuchrePhase.PickAnyTrump or EuchrePhase.StickTheDealer => true,
        _ => false,
    };

    /// <summary>The player who takes the up card, if any. This is valid only in the phase in which trump is made.</summary>
    public static uint GetUpCardTaker(this EuchreData data)
    {
        var isOrderedUp = data.Phase == EuchrePhase.PickUpCardTrump
            || (data.Phase == EuchrePhase.StickTheDealer && data.Config.StickDealerOneRound);
        return !isOrderedUp || data.Config.EraseUpCard ? GameData.NoPlayer
            : data.Config.PickerDrawsUpCard ? data.Trump.PlayerId
            : data.DealerId;
    }

    /// <summary>Follow suit if you can, otherwise play anything.</summary>
    public static CardChoice GetCardChoice(this EuchreData data, uint player)
    {
        var ledSuit = data.LedSuit;
        return CardChoice.Only(data.GetPlayerHand(player), CardRule.FollowSuit, card => data.SuitOf(card) == ledSuit);
    }

    public static List<Card> GetPlayableCards(this EuchreData data, uint player) => data.GetCardChoice(player).Cards;

    /// <summary>From 1 for a nine to 6 for an ace, as if the card were no trump.</summary>
    public static int GetAbsoluteFaceScore(CardFace face) => 1 + FaceOrder.IndexOf(face);

    /// <summary>The rank of a card in its suit, from 1 for a nine to 6 for an ace, or to 7 for the right bower.</summary>
    public static int GetFaceScore(this EuchreData data, Card card) =>
        !data.IsTrump(card) ? GetAbsoluteFaceScore(card.Face)
        : 1 + TrumpFaceOrder.IndexOf(card.Face) + (card.Face == CardFace.Jack && card.Suit == data.Trump.Suit ? 1 : 0);

    /// <summary>What a card is worth in a trick: any trump beats the suit that was led, and nothing else can win.</summary>
    public static int GetStrength(this EuchreData data, Card card, CardSuit ledSuit) =>
        data.IsTrump(card) ? 10 + data.GetFaceScore(card) : card.Suit == ledSuit ? data.GetFaceScore(card) : 0;

    public static EuchreData StartRound(this EuchreData data) => data.CollectCards() with
    {
        Phase = EuchrePhase.StartingRound,
        Trump = TrumpData.Empty,
        Alone = AloneData.Empty,
    };

    /// <summary>The dealer's partner gets the first card. Three cards stay face down, and the last one is turned up.</summary>
    public static EuchreData Deal(this EuchreData data, Random random)
    {
        var dealt = data.Deal(CardsToDeal, first: data.GetPartnerPlayerId(data.DealerId), random);
        return dealt with
        {
            Phase = EuchrePhase.Deal,
            UpCard = UpCardData.Empty,
            Cards = dealt.Cards.Move(dealt.Cards.In(Regions.DrawPile)[^1], Regions.PlayPile, faceUp: true),
        };
    }

    public static EuchreData AwardTrick(this EuchreData data)
    {
        var ledSuit = data.LedSuit;
        var winner = data.StrongestPlayer(card => data.GetStrength(card, ledSuit));
        return data.CollectTrick(winner, worth: 1) with { Phase = EuchrePhase.AwardTrick };
    }

    private static CardSuit GetOtherSuitOfColour(CardSuit suit) => suit switch
    {
        CardSuit.Clubs => CardSuit.Spades,
        CardSuit.Spades => CardSuit.Clubs,
        CardSuit.Diamonds => CardSuit.Hearts,
        CardSuit.Hearts => CardSuit.Diamonds,
        _ => CardSuit.DEFAULT,
    };
}
