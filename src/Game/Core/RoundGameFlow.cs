namespace Tavorin.Zorvik.Game.Core;

/// <summary>The course of a game in rounds, each dealt by the next player, until the score ends it.</summary>
public abstract class RoundGameFlow<TData>(TData start, GameHost host) : GameFlow<TData>(start, host)
    where TData : RoundGameData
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

    /// <summary>Waits until every player has seen the score, before the next round is dealt.</summary>
    protected virtual async Task BetweenRounds(CancellationToken ct)
    {
        await Pause(1, ct);
        await WaitForRoundEndSeen(ct);
    }

    /// <summary>Plays from the deal to the score.</summary>
    protected abstract Task PlayRound(CancellationToken ct);
}
