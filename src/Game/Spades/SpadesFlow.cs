using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

public sealed class SpadesFlow(SpadesData start, SpadesLength length, GameHost host) : GameFlow<SpadesData>(start, host)
{
    public override SeatTable<int> GetScorePositions() => Data.GetScorePositions();

    protected override async Task Play(CancellationToken ct)
    {
        await Begin(ct);
        Push(Data with { DealerId = Data.PlayerIds[0] });

        while (!Data.HasEnded(length))
        {
            await Deal(ct);
            await Bidding(ct);
            await PlayTricks(ct);
            EndRound();

            if (!Data.HasEnded(length))
            {
                await Pause(1, ct);
                await WaitForRoundEndSeen(ct);
            }
        }
    }

    private async Task Deal(CancellationToken ct)
    {
        Push(Data.StartRound());
        Push(Data.Deal(SpadesRules.CardsToDeal, first: Data.GetNextPlayerId(Data.DealerId), Host.Random) with { Phase = SpadesPhase.Deal });
        await Pause(2, ct);
    }

    /// <summary>Bids once around the table, beginning left of the dealer.</summary>
    private async Task Bidding(CancellationToken ct)
    {
        Push(Data with { Phase = SpadesPhase.Bid });
        foreach (var player in Data.PlayersFrom(Data.FirstToPlay))
            await Ask(player, SpadesRules.Bid, ct);
    }

    private async Task PlayTricks(CancellationToken ct)
    {
        while (!Data.HandsAreEmpty())
        {
            Push(Data with { Phase = SpadesPhase.Play });
            foreach (var player in Data.PlayersFrom(Data.FirstToPlay))
                await Ask(player, SpadesRules.PlayCard, ct);

            await Pause(1, ct);
            Push(Data.AwardTrick() with { Phase = SpadesPhase.AwardTrick });
        }
    }

    private void EndRound()
    {
        Push(Data.AwardRound());
        Push(Data with
        {
            Phase = SpadesPhase.EndRound,
            DealerId = Data.GetNextPlayerId(Data.DealerId),
            PlayedRounds = Data.PlayedRounds + 1,
        });
    }
}
