namespace Tavorin.Zorvik.Game.Core;

/// <summary>The course of a game whose rounds are tricks, played one after the other.</summary>
public abstract class TrickGameFlow<TData>(TData start, GameHost host) : RoundGameFlow<TData>(start, host)
    where TData : TrickGameData
{
    /// <summary>Plays until all cards are gone. A full trick lies there for a moment before its winner takes it.</summary>
    /// <param name="playCard">The move that puts a card into the trick.</param>
    /// <param name="begin">The state in which a trick begins.</param>
    /// <param name="award">Gives a full trick to its winner.</param>
    /// <param name="ct">Ends the round.</param>
    /// <param name="rest">How many seconds pass before the next trick begins.</param>
    protected async Task PlayTricks(
        Move<TData, int> playCard, Func<TData, TData> begin, Func<TData, TData> award, CancellationToken ct, double rest = 0)
    {
        while (!Data.HandsAreEmpty())
        {
            Push(begin(Data));
            foreach (var player in Data.PlayersFrom(Data.FirstToPlay).Where(player => !Data.SitsOut(player)))
                await Ask(player, playCard, ct);
            await Pause(1, ct);
            Push(award(Data));
            if (rest > 0 && !Data.HandsAreEmpty())
                await Pause(rest, ct);
        }
    }
}
