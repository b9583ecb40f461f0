namespace Tavorin.Zorvik.Game.Core;

/// <summary>The course of a trick game: rounds, each dealt by the next player, until the score ends it.</summary>
public abstract class TrickGameFlow<TData>(TData start, GameHost host) : GameFlow<TData>(start, host)
    where TData : TrickGameData
{
    protected abstract bool HasEnded { get; }

    protected override async Task Play(CancellationToken ct)
    {
        await Begin(ct);
        Push(Data with { DealerId = Data.PlayerIds[0] });

        while (!HasEnded)
        {
            await PlayRound(ct);

            if (!HasEnded)
                await BetweenRounds(ct);
        }
    }

    /// <summary>Everybody looks at the score before the next round is dealt.</summary>
    protected virtual async Task BetweenRounds(CancellationToken ct)
    {
        await Pause(1, ct);
        await WaitForRoundEndSeen(ct);
    }

    /// <summary>Plays from the deal to the score.</summary>
    protected abstract Task PlayRound(CancellationToken ct);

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
            if (rest > 0)
                await Pause(rest, ct);
        }
    }
}
