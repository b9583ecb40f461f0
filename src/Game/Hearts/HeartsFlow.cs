/*
 * Plays a round of Hearts from the deal through passing and the tricks to the score. Each step
 * makes a new state from Data and pushes it, so the next step builds on what the one before has
 * left.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

public sealed class HeartsFlow(HeartsData start, GameLength length, GameHost host) : TrickGameFlow<HeartsData>(start, host)
{
    protected override bool HasEnded => Data.HasEnded(length);

    public override SeatTable<int> GetScorePositions() => Data.GetScorePositions();

    protected override async Task PlayRound(CancellationToken ct)
    {
        await Deal(ct);
        // PlayedRounds modulo 4 gives the direction, and 3 means that nobody passes: after 3, 7 or
        // 11 played rounds, the tricks follow the deal at once.
        if (Data.ShouldPassCards())
            await PassCards(ct);
        await PlayTricks(HeartsRules.PlayCard, data => data with { Phase = HeartsPhase.Play }, HeartsRules.AwardTrick, ct);

        Push(Data.AwardRound());
        Push(Data.EndRound() with { Phase = HeartsPhase.EndRound });
    }

    private async Task Deal(CancellationToken ct)
    {
        Push(Data.StartRound());
        var afterDealer = Data.GetNextPlayerId(Data.DealerId);
        // The deal starts two seats after the dealer, so at seat 2 for a dealer at seat 0.
        Push(Data.Deal(HeartsRules.CardsToDeal, first: Data.GetNextPlayerId(afterDealer), Host.Random) with { Phase = HeartsPhase.Deal });
        await Pause(3, ct);
    }

    /// <summary>
    /// All players choose at the same time, and how long they take doesn't count. The cards change hands when the last one has chosen.
    /// </summary>
    private async Task PassCards(CancellationToken ct)
    {
        await AskAll(Data.PlayerIds, Data with { Phase = HeartsPhase.PassCards }, HeartsPassing.Pass, ct);
        Push(Data.PassCards());
    }
}
