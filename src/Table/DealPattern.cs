using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The delays of a deal, as people deal: a packet of cards to each hand in turn, then the next packet to each.
/// It counts the cards that were dealt, so call <see cref="Clear"/> before each deal.
/// </summary>
public sealed class DealPattern
{
    private readonly Visualizer table;
    private readonly Func<byte> getDealerRegion;
    private readonly List<byte> regionOrder = [];
    private readonly Dictionary<byte, int> dealt = [];

    /// <summary>The round in which each card of a hand is dealt.</summary>
    private readonly int[] rounds;
    private readonly int lastRound;

    /// <param name="table">The table that the cards lie on.</param>
    /// <param name="cardsToDeal">How many cards each hand gets.</param>
    /// <param name="pattern">The sizes of the packets, over and over.</param>
    /// <param name="getDealerRegion">The region that the cards come from.</param>
    public DealPattern(Visualizer table, int cardsToDeal, IReadOnlyList<int> pattern, Func<byte> getDealerRegion)
    {
        (this.table, this.getDealerRegion) = (table, getDealerRegion);
        rounds = new int[cardsToDeal];
        var left = pattern[0];
        for (var i = 0; i < cardsToDeal; i++)
        {
            rounds[i] = lastRound;
            if (--left <= 0)
                left = pattern[++lastRound % pattern.Count];
        }
    }

    /// <summary>The seconds from one hand to the next.</summary>
    public double RegionDuration { get; set; } = 0.2;

    /// <summary>The additional seconds between two rounds.</summary>
    public double PatternDuration { get; set; } = 0.1;

    /// <summary>The most seconds by which a card is delayed at random, so that no two cards of a packet leave at the same time.</summary>
    public double? Hesitation { private get; set; }

    /// <summary>The number of hands.</summary>
    public int RegionDealCount { get; init; } = 4;

    /// <summary>Called when a card leaves the dealer, such as to play a sound.</summary>
    public Action? OnAnimationBegin { get; init; }

    /// <summary>The delay after which the last hand gets its last packet.</summary>
    public double LastPacketDelay => GetDealDelay(RegionDealCount - 1, rounds[^1]);

    /// <summary>
    /// The delay from which what follows the hands is timed, such as the open card of Gin Rummy. In a deal of many packets, the last ones leave
    /// the dealer later than this.
    /// </summary>
    public double AfterPatternDelay => GetDealDelay(RegionDealCount, RoundOf(lastRound)) + GetDealDelay(1, RoundOf(1));

    private double LongestHesitation => Hesitation ?? (lastRound > 0 ? PatternDuration / lastRound : 0);

    public void Clear()
    {
        regionOrder.Clear();
        dealt.Clear();
    }

    /// <summary>Sets the order of the hands. Without it, they are dealt to in the order in which their first cards come.</summary>
    public void SetDealOrder(IEnumerable<byte> regions)
    {
        Clear();
        regionOrder.AddRange(regions);
    }

    /// <summary>Moves a card to its hand when its turn has come.</summary>
    public Tween AnimateHandDeal(CardTransition transition)
    {
        if (!regionOrder.Contains(transition.To))
            regionOrder.Add(transition.To);
        var index = dealt.GetValueOrDefault(transition.To);
        dealt[transition.To] = index + 1;
        var delay = GetDealDelay(regionOrder.IndexOf(transition.To), RoundOf(index));
        return AnimateCardFromDealer(transition, delay + (Random.Shared.NextDouble() * LongestHesitation));
    }

    /// <summary>Moves a card from the dealer, or from where it lies if there is no dealer.</summary>
    public Tween AnimateCardFromDealer(CardTransition transition, double delay)
    {
        var dealer = getDealerRegion();
        if (!table.HasRegion(dealer))
            return transition.Card.AnimateCard(transition.Position, delay: delay, onStart: OnAnimationBegin);
        // The card comes from a face-down deck, whatever side it has shown before.
        transition.Card.LayFaceDown();
        return transition.Card.AnimateCardFrom(table.GetPosOfRegion(dealer), transition.Position, delay: delay, onStart: OnAnimationBegin);
    }

    private int RoundOf(int card) => card < rounds.Length ? rounds[card] : lastRound;

    private double GetDealDelay(int region, int round) =>
        (PatternDuration * round) + (RegionDuration * region) + (RegionDuration * (RegionDealCount - 1) * round);
}
