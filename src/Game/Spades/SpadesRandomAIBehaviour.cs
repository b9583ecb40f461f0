/*
 * Picks a random bid within the allowed range, or a random card from the playable ones.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

/// <summary>Bids and plays by chance.</summary>
public sealed class SpadesRandomAIBehaviour(IDelay delay, Random random) : RandomPlayer<SpadesData>(delay, random)
{
    private const double AIDelay = 1;

    /// <summary>
    /// Random.Next leaves out its upper bound, so 1 is added to let the highest bid come up.
    /// </summary>
    protected override (SpadesData Next, double Seconds) Choose(SpadesData data, uint player) => data.Phase == SpadesPhase.Bid
        ? (SpadesRules.Bid.Apply(data, player, Random.Next(data.GetMaxBid(player) + 1)), AIDelay)
        : (SpadesRules.PlayCard.Apply(data, player, AnyOf(data.GetPlayableCards(player)).ID), AIDelay);
}
