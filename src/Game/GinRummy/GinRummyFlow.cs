/*
 * Plays a round as deal, offer of the open card, turns in order, and scoring. Each step asks a
 * player through a move from GinRummyMoves and then goes on from Data, so conditions must be read
 * again after each answer. The offer has to come before the turns, because it sets LastPlayed,
 * from which the first turn is found.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

public sealed class GinRummyFlow(GinRummyData start, GameLength length, GameHost host) : RoundGameFlow<GinRummyData>(start, host)
{
    protected override bool HasEnded => Data.HasEnded(length);

    public override SeatTable<int> GetScorePositions() => Data.GetScorePositions();

    protected override async Task PlayRound(CancellationToken ct)
    {
        Push(Host.DealsTestCards ? Data.MockDeal(Host.Random) : Data.Deal(Host.Random));
        await Pause(3, ct);
        await OfferUpCard(ct);

        for (var player = Data.GetNextPlayerId(Data.LastPlayed); !Data.IsEndRound(); player = Data.GetNextPlayerId(player))
            await PlayTurn(player, ct);
        await Pause(0.5, ct);

        Push(Data.CalculateScore().EndRound() with { Phase = GinRummyPhase.EndRound });
        await Pause(1, ct);
    }

    /// <summary>Offers the first open card to each player, to the dealer last. Taking it counts as a turn.</summary>
    private async Task OfferUpCard(CancellationToken ct)
    {
        foreach (var player in Data.PlayersFrom(Data.GetNextPlayerId(Data.DealerId)))
        {
            // The decision is cleared for each player; otherwise a refusal by the first would read
            // as an answer of the second.
            var offer = Data with { Phase = GinRummyPhase.TakeUpCard, UpCardDecision = UpCardDecisionData.Empty };
            if (await Ask(player, offer, GinRummyMoves.TakeUpCard, ct) != true)
                continue;
            await Discard(player, ct);
            break;
        }
        // A taker has already drawn and discarded, so the turns begin with the player after the
        // taker.
        Push(Data with { LastPlayed = Data.UpCardDecision.TakerId });
        await Pause(0.5, ct);
    }

    /// <summary>The player draws a card and discards one. With little deadwood left, the player may knock instead.</summary>
    private async Task PlayTurn(uint player, CancellationToken ct)
    {
        await Ask(player, Data with { Phase = GinRummyPhase.DrawCard }, GinRummyMoves.DrawCard, ct);
        // Needs the hand with the drawn card: deadwood of king, 6 and 3 is 19, less the king 9, so
        // knocking is allowed.
        if (Data.CanKnock(player))
        {
            var question = Data with { Phase = GinRummyPhase.Knock, KnockingDecision = KnockingDecisionData.Empty };
            // No discard follows, as both answers to this question already throw a card where one
            // is due.
            await Ask(player, question, GinRummyMoves.Knock, ct);
        }
        else
        {
            await Discard(player, ct);
        }
    }

    private Task Discard(uint player, CancellationToken ct) =>
        Ask(player, Data with { Phase = GinRummyPhase.DiscardCard }, GinRummyMoves.DiscardCard, ct);
}
