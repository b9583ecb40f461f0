using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>Follows the hints. Without one it draws cards, and asks for a new deal when that no longer helps.</summary>
public sealed class SolitaireComputerPlayer(IDelay delay) : ComputerPlayer<SolitaireData>(delay)
{
    private const double PlayDelay = 0.5;

    public override void PushAction(string action)
    {
        if (action == GameActions.EndGame)
            Act(GameActions.EndGame);
    }

    protected override (SolitaireData Next, double Seconds) Choose(SolitaireData data, uint player) =>
        (Wishes(data).First(turn => turn.IsAllowed(data)).Apply(data), PlayDelay);

    protected override SolitaireData MakeSimplestMove(SolitaireData data, uint player) =>
        new SolitaireTurn(SolitaireAction.RequestRestart).Apply(data);

    /// <summary>All turns that may help, the best first. Some of them are not allowed now.</summary>
    private static IEnumerable<SolitaireTurn> Wishes(SolitaireData data)
    {
        var isHopeful = !data.HasPlayedNoCards();
        foreach (var move in SolitaireAi.UsefulMoves(data))
        {
            isHopeful = true;
            yield return move.Turn;
        }

        if (isHopeful)
        {
            yield return new SolitaireTurn(SolitaireAction.DrawCards);
            yield return new SolitaireTurn(SolitaireAction.ResetStock);
        }
        yield return new SolitaireTurn(SolitaireAction.RequestRestart);
    }
}
