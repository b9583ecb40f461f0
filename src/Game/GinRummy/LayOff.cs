using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Finds every way to make melds longer with other cards.</summary>
internal static class LayOff
{
    private const int BitsPerCard = 4;

    /// <summary>
    /// The longer melds in the order of a search that lays each card wherever it fits and then goes on from there, or in that
    /// order reversed. Nine cards can be laid in tens of thousands of orders that all lead to the same few melds, so the search
    /// stops where the cards lie as they did before.
    /// </summary>
    public static List<Meld> FindLongerMelds(
        ImmutableArray<Meld> melds, ImmutableArray<Card> deadwood, Func<Card, Meld, bool> fits, bool fromBehind)
    {
        var found = new List<Meld>();
        var seen = new HashSet<ulong>();
        GoOn(melds, laid: 0);
        return found;

        // "laid" has four bits for each card: the number of the meld on which it lies, counted from 1.
        void GoOn(ImmutableArray<Meld> now, ulong laid)
        {
            if (!seen.Add(laid))
                return;
            var places = deadwood.Length * now.Length;
            for (var i = 0; i < places; i++)
            {
                var (card, meld) = Math.DivRem(fromBehind ? places - 1 - i : i, now.Length);
                var isLaid = (laid >> (BitsPerCard * card) & 15) != 0;
                if (isLaid || !fits(deadwood[card], now[meld]))
                    continue;
                var longer = now[meld].With(deadwood[card]);
                if (!fromBehind)
                    found.Add(longer);
                GoOn(now.SetItem(meld, longer), laid | ((ulong)(meld + 1) << (BitsPerCard * card)));
                if (fromBehind)
                    found.Add(longer);
            }
        }
    }
}
