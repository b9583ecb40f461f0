/*
 * Picks a step from GinRummyGame by phase and returns the resulting state with a number of
 * seconds.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Draws, discards and knocks by chance.</summary>
public sealed class GinRummyRandomAiBehaviour(IDelay delay, Random random) : RandomPlayer<GinRummyData>(delay, random)
{
    protected override (GinRummyData Next, double Seconds) Choose(GinRummyData data, uint player)
    {
        // When the coin fails in the first Knock arm, the next arm declines and discards.
        return data.Phase switch
        {
            GinRummyPhase.TakeUpCard => (TossCoin() ? data.DeclineUpCard(player) : data.TakeUpCard(player), 1),
            GinRummyPhase.DrawCard => (TossCoin() ? data.DrawFromPlayPile(player) : data.DrawFromDrawPile(player), 1),
            GinRummyPhase.Knock when TossCoin() => (data.AcceptKnock(player), 1),
            GinRummyPhase.Knock => (data.DeclineKnock(player, AnyCard()), 0.5),
            _ => (data.Discard(player, AnyCard()), 0.5),
        };

        // Leaves out a card just taken from the discard pile, which may not be thrown.
        int AnyCard() => AnyOf(data.GetDiscardableCards(player)).ID;
    }
}
