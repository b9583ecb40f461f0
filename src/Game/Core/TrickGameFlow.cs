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
            {
                await Pause(1, ct);
                await WaitForRoundEndSeen(ct);
            }
        }
    }

    /// <summary>Plays from the deal to the score.</summary>
    protected abstract Task PlayRound(CancellationToken ct);

    /// <summary>Everybody plays a card, and the full trick lies there for a moment.</summary>
    protected async Task PlayTrick(Move<TData, int> playCard, CancellationToken ct)
    {
        foreach (var player in Data.PlayersFrom(Data.FirstToPlay))
            await Ask(player, playCard, ct);
        await Pause(1, ct);
    }
}
