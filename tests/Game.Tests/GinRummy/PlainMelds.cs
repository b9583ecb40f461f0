/*
 * Finds the melds of a hand that are worth most by listing candidates and comparing their
 * combinations. GetBestMelds collects runs and sets card by card, GetDeadwoodDump collects melds
 * made longer by deadwood, and both leave the decision to Choose. Position in the lists settles
 * ties, so another sorting or another order of adding candidates can change the result.
 */
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

/// <summary>
/// The choice of melds step by step, without any short cut: slow, but easy to follow. The game has to find the same
/// melds, with the same cards in the same order.
/// </summary>
internal static class PlainMelds
{
    public static List<List<Card>> GetBestMelds(List<Card> hand)
    {
        var sorted = hand.OrderBy(card => card.Face).ToList();
        var found = new List<List<Card>>();
        foreach (var card in sorted)
        {
            var others = sorted.Where(other => other != card).ToList();
            // Both calls see only what earlier cards found, because the new list is complete
            // before AddRange changes found.
            found.AddRange([.. GetRuns(card, others, found), .. GetSets(card, others, found)]);
        }
        return Choose(found);
    }

    public static (List<List<Card>> Melds, List<Card> Deadwood) GetDeadwoodDump(List<List<Card>> melds, List<Card> deadwood)
    {
        var longer = GetLongerMelds(melds, deadwood);
        if (longer.Count == 0)
            return (melds, deadwood);
        // A longer meld shares cards with the one it grew from, so Choose can take only one of
        // them.
        var best = Choose([.. longer, .. melds]);
        return (best, deadwood.FindAll(card => !best.Exists(meld => meld.Contains(card))));
    }

    private static List<List<Card>> GetRuns(Card card, List<Card> others, List<List<Card>> found)
    {
        // The card is the lowest of its run, and the others come sorted by face, so the first gap
        // ends it.
        List<Card> run = [card];
        foreach (var next in others.Where(other => other.Suit == card.Suit && other.Face > card.Face))
        {
            if (next.Face != run[^1].Face + 1)
                break;
            run.Add(next);
        }
        var runs = new List<List<Card>>();
        if (run.Count < 3)
            return runs;
        if (!found.Exists(meld => IsSame(meld, run)))
            runs.Add(run);
        // From 3 4 5 6 7 come 4 5 6 7 and 5 6 7 here, then 3 4 5 6 and 3 4 5 below. The middle 4 5
        // 6 follows when 4 is the first card. These shorter runs are not compared with found, so 5
        // 6 7 is then added again.
        for (var rest = run; rest.Count > 3;)
            runs.Add(rest = rest[1..]);
        for (var rest = run; rest.Count > 3;)
            runs.Add(rest = rest[..^1]);
        return runs;
    }

    private static List<List<Card>> GetSets(Card card, List<Card> others, List<List<Card>> found)
    {
        List<Card> set = [.. others.Where(other => other.Face == card.Face), card];
        // Four equal faces give the whole set first and then the four sets of three. With three,
        // leaving one out gives pairs, which the count removes.
        return [.. set.Select(left => set.FindAll(other => other != left)).Prepend(set)
            .Where(meld => meld.Count >= 3 && !found.Exists(other => IsSame(other, meld)))];
    }

    /// <summary>All melds on the way when each card is laid onto each meld that it fits, and then the next cards.</summary>
    private static List<List<Card>> GetLongerMelds(List<List<Card>> melds, List<Card> deadwood)
    {
        var longer = new List<List<Card>>();
        foreach (var card in deadwood)
        {
            foreach (var (i, meld) in melds.Index())
            {
                if (!Fits(card, meld))
                    continue;
                List<Card> laid = [.. meld.Append(card).OrderBy(other => other.Face)];
                longer.Add(laid);
                // Each level has one card less in the deadwood, which ends the recursion.
                longer.AddRange(GetLongerMelds([.. melds[..i], laid, .. melds[(i + 1)..]], deadwood.FindAll(other => other != card)));
            }
        }
        return longer;
    }

    /// <summary>
    /// Two equal faces at the start mean a set. A run has to be sorted, since only its first and
    /// last cards are compared.
    /// </summary>
    private static bool Fits(Card card, List<Card> meld) => meld[0].Face == meld[1].Face
        ? card.Face == meld[0].Face
        : card.Suit == meld[0].Suit && (card.Face == meld[0].Face - 1 || card.Face == meld[^1].Face + 1);

    private static List<List<Card>> Choose(List<List<Card>> melds)
    {
        List<List<Card>> best = [];
        melds = [.. melds.OrderBy(meld => meld.Count)];
        foreach (var anchor in melds)
        {
            var combinations = new List<List<List<Card>>>();
            // The anchor conflicts with itself, so it is left out here and added at the end.
            foreach (var meld in melds.Where(meld => !IsConflicting(meld, anchor)))
            {
                // The inner list is a finished copy. Without it the query would read combinations
                // while AddRange makes it grow.
                combinations.AddRange([.. combinations
                    .Where(combination => !combination.Exists(other => IsConflicting(other, meld)))
                    .Select(combination => new List<List<Card>>([.. combination, meld]))]);
                combinations.Add([meld]);
            }
            List<List<Card>> choice = [];
            // The filter runs during the loop and compares with the current choice, so the last of
            // equal combinations wins. Calling ToList on it first would compare them all with the
            // empty choice.
            foreach (var combination in combinations.Where(combination => Worth(combination) >= Worth(choice)))
                choice = combination;
            choice = [.. choice, anchor];
            // Between anchors it is the first of equal choices that stays.
            if (Worth(choice) > Worth(best))
                best = choice;
        }
        return best;
    }

    private static int Worth(List<List<Card>> melds) => melds.Sum(meld => meld.Sum(card => Math.Min((int)card.Face, 10)));

    /// <summary>
    /// The order of the cards doesn't matter. Equal counts suffice because no card is in a meld
    /// twice.
    /// </summary>
    private static bool IsSame(List<Card> meld, List<Card> other) => meld.Count == other.Count && other.TrueForAll(meld.Contains);

    private static bool IsConflicting(List<Card> meld, List<Card> other) => meld.Exists(other.Contains);
}
