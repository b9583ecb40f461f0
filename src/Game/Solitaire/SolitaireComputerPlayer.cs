using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>Follows the hints, draws on while there is hope, and asks for a new deal when there is none.</summary>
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

    /// <summary>What the player would like to do, the best first. Not all of it is possible now.</summary>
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
