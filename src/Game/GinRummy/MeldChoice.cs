using System.Collections.Immutable;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>
/// Chooses melds that share no card and are worth the most. Many choices are worth the same, but every device has to make
/// the same one. So small melds go before large ones, and those of one size go in the order in which they were found.
/// </summary>
internal static class MeldChoice
{
    /// <param name="found">The melds to choose from. A meld that was found several times counts where it came first.</param>
    /// <param name="foundFromBehind">The same melds in reverse order. Here a meld counts where it came last.</param>
    /// <returns>The chosen melds. The last one is the first found that allows the best value. The others are the latest that go with it.</returns>
    public static ImmutableArray<Meld> Best(IEnumerable<Meld> found, IEnumerable<Meld> foundFromBehind)
    {
        var latestFirst = foundFromBehind.DistinctBy(meld => meld.Ids).OrderByDescending(meld => meld.Cards.Length).ToArray();
        var most = Latest(latestFirst, taken: 0)?.Value;
        foreach (var anchor in found.DistinctBy(meld => meld.Ids).OrderBy(meld => meld.Cards.Length))
        {
            var others = Latest(latestFirst, anchor.Ids);
            if (anchor.Value + (others?.Value ?? 0) == most)
                return [.. others?.Melds ?? [], anchor];
        }
        return [];
    }

    /// <summary>The best choice among melds without the taken cards. Of equal choices it is the one whose last meld is the latest.</summary>
    private static Choice? Latest(ReadOnlySpan<Meld> latestFirst, ulong taken)
    {
        Choice? best = null;
        for (var i = 0; i < latestFirst.Length; i++)
        {
            var last = latestFirst[i];
            if ((last.Ids & taken) != 0)
                continue;
            var before = Latest(latestFirst[(i + 1)..], taken | last.Ids);
            var value = last.Value + (before?.Value ?? 0);
            if (best is null || value > best.Value)
                best = new Choice(before, last, value);
        }
        return best;
    }

    private sealed record Choice(Choice? Before, Meld Last, int Value)
    {
        public IEnumerable<Meld> Melds => [.. Before?.Melds ?? [], Last];
    }
}
