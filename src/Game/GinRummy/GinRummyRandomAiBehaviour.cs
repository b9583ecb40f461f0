using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Decides by chance, and so gets into situations that a player who wants to win would avoid.</summary>
public sealed class GinRummyRandomAiBehaviour(IDelay delay, Random random) : ComputerPlayer<GinRummyData>(delay)
{
    protected override GinRummyData MakeSimplestMove(GinRummyData data, uint player) => data.MakeSimplestMove(player);

    protected override (GinRummyData Next, double Seconds) Choose(GinRummyData data, uint player)
    {
        var isHeads = random.Next(1, 3) == 1;
        return data.Phase switch
        {
            GinRummyPhase.TakeUpCard => (isHeads ? data.DeclineUpCard(player) : data.TakeUpCard(player), 1),
            GinRummyPhase.DrawCard => (isHeads ? data.DrawFromPlayPile(player) : data.DrawFromDrawPile(player), 1),
            GinRummyPhase.Knock when !isHeads => (data.AcceptKnock(player), 1),
            GinRummyPhase.Knock => (data.DeclineKnock(player, AnyCard()), 0.5),
            _ => (data.Discard(player, AnyCard()), 0.5),
        };

        int AnyCard()
        {
            var cards = data.GetDiscardableCards(player);
            return cards[random.Next(cards.Count)].ID;
        }
    }
}
