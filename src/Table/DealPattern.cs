using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// Times a deal as people deal: a packet of cards to each hand in turn, then round again with the next packet.
/// It counts the cards that it has dealt, so <see cref="Clear"/> it before each deal.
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

    /// <summary>From one hand to the next, in seconds.</summary>
    public double RegionDuration { get; init; } = 0.2;

    /// <summary>What passes between two rounds besides that.</summary>
    public double PatternDuration { get; set; } = 0.1;

    /// <summary>No two cards of a packet leave at quite the same time: so many seconds pass at most.</summary>
    public double? Hesitation { private get; set; }

    /// <summary>How many hands there are.</summary>
    public int RegionDealCount { get; init; } = 4;

    /// <summary>Called when a card leaves; a game plays a sound.</summary>
    public Action? OnAnimationBegin { get; init; }

    /// <summary>When the last hand gets its last packet.</summary>
    public double LastPacketDelay => GetDealDelay(RegionDealCount - 1, rounds[^1]);

    /// <summary>When all hands have got their cards: what follows the deal begins after that.</summary>
    public double AfterPatternDelay => GetDealDelay(RegionDealCount, RoundOf(lastRound)) + GetDealDelay(1, RoundOf(1));

    private double LongestHesitation => Hesitation ?? (lastRound > 0 ? PatternDuration / lastRound : 0);

    public void Clear()
    {
        regionOrder.Clear();
        dealt.Clear();
    }

    /// <summary>Deals to these hands in this order, rather than as their first cards come.</summary>
    public void SetDealOrder(IEnumerable<byte> regions)
    {
        Clear();
        regionOrder.AddRange(regions);
    }

    /// <summary>Sends a card to its hand when its turn has come.</summary>
    public Tween AnimateHandDeal(CardTransition transition)
    {
        if (!regionOrder.Contains(transition.To))
            regionOrder.Add(transition.To);
        var index = dealt.GetValueOrDefault(transition.To);
        dealt[transition.To] = index + 1;
        var delay = GetDealDelay(regionOrder.IndexOf(transition.To), RoundOf(index));
        return AnimateCardFromDealer(transition, delay + (Random.Shared.NextDouble() * LongestHesitation));
    }

    /// <summary>Lets a card fly in from the dealer, or from where it lies if nobody deals.</summary>
    public Tween AnimateCardFromDealer(CardTransition transition, double delay)
    {
        var dealer = getDealerRegion();
        if (!table.HasRegion(dealer))
            return transition.Card.AnimateCard(transition.Position, delay: delay, onStart: OnAnimationBegin);
        // Whatever it showed before, it comes from a face-down deck.
        transition.Card.LayFaceDown();
        return transition.Card.AnimateCardFrom(table.GetPosOfRegion(dealer), transition.Position, delay: delay, onStart: OnAnimationBegin);
    }

    private int RoundOf(int card) => card < rounds.Length ? rounds[card] : lastRound;

    private double GetDealDelay(int region, int round) =>
        (PatternDuration * round) + (RegionDuration * region) + (RegionDuration * (RegionDealCount - 1) * round);
}
