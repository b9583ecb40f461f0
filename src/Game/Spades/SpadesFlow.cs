/*
 * Plays a round as a fixed sequence: deal, bids, tricks, results. Each step pushes a new state and
 * the next one starts from Data, so their order matters.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

public sealed class SpadesFlow(SpadesData start, GameLength length, GameHost host) : TrickGameFlow<SpadesData>(start, host)
{
    protected override bool HasEnded => Data.HasEnded(length);

    public override SeatTable<int> GetScorePositions() => Data.GetScorePositions();

    protected override async Task PlayRound(CancellationToken ct)
    {
        await Deal(ct);
        await Bidding(ct);
        await PlayTricks(SpadesRules.PlayCard, data => data with { Phase = SpadesPhase.Play }, SpadesRules.AwardTrick, ct);

        // Takes the results while this round's bids and tricks are still in the state; the next
        // StartRound clears the bids.
        Push(Data.AwardRound());
        Push(Data.EndRound() with { Phase = SpadesPhase.EndRound });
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
        // Players are asked one after another because GetMaxBid takes off the partner's bid: after
        // a 4, at most 9 are left.
        foreach (var player in Data.PlayersFrom(Data.FirstToPlay))
            await Ask(player, SpadesRules.Bid, ct);
    }
}
