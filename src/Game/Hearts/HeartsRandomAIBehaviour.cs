/*
 * Picks cards at random from those that the rules allow, either a whole choice to pass or one card
 * to play.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

/// <summary>Passes and plays by chance.</summary>
public sealed class HeartsRandomAIBehaviour(IDelay delay, Random random) : RandomPlayer<HeartsData>(delay, random)
{
    private const double AIDelay = 1;

    protected override (HeartsData Next, double Seconds) Choose(HeartsData data, uint player) => data.Phase == HeartsPhase.PassCards
        ? (PassCards(data, player), AIDelay)
        : (HeartsRules.PlayCard.Apply(data, player, AnyOf(data.GetPlayableCards(player)).ID), AIDelay);

    private HeartsData PassCards(HeartsData data, uint player)
    {
        // Each chosen card leaves the hand, so it can't be drawn twice. After the third,
        // GetPassableCards returns an empty list, and LockIn finds the choice complete.
        while (data.GetPassableCards(player) is { Count: > 0 } cards)
            data = data.AddToPassPile(player, AnyOf(cards));
        return data.LockIn(player);
    }
}
