using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>
/// What cards are worth and which of them belong together. Runs go from the ace up to the king, sets are cards of one
/// face, and no card counts twice. Players don't arrange their melds: the game finds the best ones.
/// </summary>
public static class GinRummyRules
{
    public const int CardsToDeal = 10;

    /// <summary>With so many cards left in the stock the round is over.</summary>
    public const int MinDrawPileCards = 2;

    public const int MeldMinSize = 3;

    /// <summary>The most deadwood that a player may knock with.</summary>
    public const int KnockScoreThreshold = 10;

    public const int CardsForBigGin = 11;

    public static readonly GameLength NormalLength = new(MaxRounds: 4, MaxScore: 100);
    public static readonly GameLength QuickLength = new(MaxRounds: 2, MaxScore: 50);

    private static bool HasRuns => !IsOn(FeatureFlagsConstants.GinRummyDontMeldFollowCards);

    private static bool HasSets => !IsOn(FeatureFlagsConstants.GinRummyDontMeldSameFaceCards);

    /// <summary>An ace is 1, a picture 10, and a hidden card 0.</summary>
    public static int GetDeadwoodScoreOfCard(CardFace face) => Math.Min((int)face, 10);

    public static int GetDeadwoodScoreOfCards(this IEnumerable<Card> cards) => cards.Sum(card => GetDeadwoodScoreOfCard(card.Face));

    /// <summary>The most expensive card, of equal ones the last; none when there are no cards.</summary>
    public static Card GetHighestScoreCard(this IEnumerable<Card> cards) => cards.LastMaxBy(card => GetDeadwoodScoreOfCard(card.Face));

    public static int GetBonusScoreValue(GinRummyBonusScore bonusScore) => bonusScore switch
    {
        GinRummyBonusScore.Undercut => 10,
        GinRummyBonusScore.Gin => 20,
        GinRummyBonusScore.BigGin => 50,
        _ => 0,
    };

    /// <summary>The melds that leave the least deadwood. The order of the hand decides between equal ones.</summary>
    public static ImmutableArray<Meld> GetBestMelds(IEnumerable<Card> hand)
    {
        // A card that is still hidden belongs to no meld.
        var cards = hand.Where(card => card.Face != CardFace.DEFAULT).OrderBy(card => card.Face).ToArray().AsSpan();
        var (hasRuns, hasSets) = (HasRuns, HasSets);
        var found = new List<Meld>();
        for (var i = 0; i < cards.Length; i++)
        {
            if (hasRuns)
                FindRuns(cards[i..], found);
            if (hasSets && (i == 0 || cards[i].Face != cards[i - 1].Face))
                FindSets(cards[i..], found);
        }
        return MeldChoice.Best(found, found.AsEnumerable().Reverse());
    }

    /// <summary>
    /// Lays off as much of the defender's deadwood as possible onto the knocker's melds. Yields these melds with the added
    /// cards, and the deadwood that is left.
    /// </summary>
    public static (ImmutableArray<Meld> Melds, ImmutableArray<Card> Deadwood) GetDeadwoodDump(
        ImmutableArray<Meld> melds, ImmutableArray<Card> deadwood)
    {
        var longer = FindLongerMelds(melds, deadwood, fromBehind: false);
        if (longer.Count == 0)
            return (melds, deadwood);
        var best = MeldChoice.Best(longer.Concat(melds), melds.Reverse().Concat(FindLongerMelds(melds, deadwood, fromBehind: true)));
        return (best, deadwood.RemoveAll(best.IsInMeld));
    }

    private static List<Meld> FindLongerMelds(ImmutableArray<Meld> melds, ImmutableArray<Card> cards, bool fromBehind)
    {
        var (hasRuns, hasSets) = (HasRuns, HasSets);
        return LayOff.FindLongerMelds(melds, cards, Fits, fromBehind);

        bool Fits(Card card, Meld meld) => meld.IsSet
            ? hasSets && card.Face == meld.Cards[0].Face
            : hasRuns && card.Suit == meld.Cards[0].Suit && (card.Face == meld.Cards[0].Face - 1 || card.Face == meld.Cards[^1].Face + 1);
    }

    /// <summary>
    /// Adds the longest run that begins with the first card, and then its parts: without some cards at one end. Some parts are
    /// found again from other cards, and that order decides between equal melds.
    /// </summary>
    private static void FindRuns(ReadOnlySpan<Card> sorted, List<Meld> found)
    {
        Span<Card> cards = stackalloc Card[(int)CardFace.King];
        var length = 0;
        foreach (var card in sorted)
        {
            if (length == 0 || (card.Suit == cards[0].Suit && card.Face == cards[length - 1].Face + 1))
                cards[length++] = card;
        }
        if (length < MeldMinSize)
            return;
        var run = new Meld([.. cards[..length]]);
        if (!found.Exists(meld => meld.Ids == run.Ids))
            found.Add(run);
        for (var start = 1; length - start >= MeldMinSize; start++)
            found.Add(new Meld(run.Cards[start..]));
        for (var end = length - 1; end >= MeldMinSize; end--)
            found.Add(new Meld(run.Cards[..end]));
    }

    /// <summary>Adds the set of all cards with the first card's face, which comes last, and then that set without each of its cards.</summary>
    private static void FindSets(ReadOnlySpan<Card> sorted, List<Meld> found)
    {
        var count = 1;
        while (count < sorted.Length && sorted[count].Face == sorted[0].Face)
            count++;
        if (count < MeldMinSize)
            return;
        var set = new Meld([.. sorted[1..count], sorted[0]]);
        found.Add(set);
        for (var i = 0; i < count && count > MeldMinSize; i++)
            found.Add(new Meld(set.Cards.RemoveAt(i)));
    }

    private static bool IsOn(string flag) => FeatureFlags.IsInitialized && FeatureFlags.Enabled(flag);
}
