/*
 * Runs a round of Euchre from the deal to the score. Each step pushes a new state or asks a
 * player, and the next step reads the result from Data, so the order of the steps matters. Making
 * trump decides the path: with a maker, the round goes on to playing alone, the up card, the
 * tricks and the score; without one, it ends at once and the deal passes on. The phase left at the
 * end tells BetweenRounds whether to wait.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using static Tavorin.Zorvik.Game.Euchre.EuchrePhase;

namespace Tavorin.Zorvik.Game.Euchre;

public sealed class EuchreFlow(EuchreData start, GameHost host) : TrickGameFlow<EuchreData>(start, host)
{
    /// <summary>How long the table shows that all players passed.</summary>
    private const double SecondsToSeePasses = 2.5;

    protected override bool HasEnded => Data.HasEnded();

    public override SeatTable<int> GetScorePositions() => Data.GetScorePositions();

    protected override async Task PlayRound(CancellationToken ct)
    {
        await Deal(ct);
        await MakeTrump(ct);
        if (Data.HasPickedTrump)
        {
            // Read before AskToPlayAlone pushes another phase, and kept for ClearUpCard.
            var upCardTaker = Data.GetUpCardTaker();
            await AskToPlayAlone(ct);
            // Must come before the tricks: the up card lies in the play pile, which is also the
            // trick, so it would otherwise count as the card that was led.
            await ClearUpCard(upCardTaker, ct);
            await PlayTricks(EuchreRules.PlayCard, data => data with { Phase = PlayCard }, EuchreRules.AwardTrick, ct, rest: 1);

            Push(Data.AwardRound());
            Push(Data.EndRound() with { Phase = EndPlayedRound });
            await Pause(0.25, ct);
        }
        else
        {
            // The next dealer is set here because this path skips the scoring steps.
            Push(Data with { Phase = EndRound, Trump = TrumpData.Empty, DealerId = Data.GetNextPlayerId(Data.DealerId) });
            await Pause(SecondsToSeePasses, ct);
        }
    }

    /// <summary>If all players have passed, there is no score to look at.</summary>
    protected override Task BetweenRounds(CancellationToken ct) =>
        Data.Phase == EndPlayedRound ? WaitForRoundEndSeen(ct) : Task.CompletedTask;

    private async Task Deal(CancellationToken ct)
    {
        Push(Data.StartRound());
        Push(Host.DealsTestCards ? EuchreCheater.Deal(Data) : Data.Deal(Host.Random));
        await Pause(2, ct);
    }

    /// <summary>
    /// Goes around the table until a player makes trump: first with the suit of the up card, then with any other.
    /// A dealer who must name a suit in the last round is not asked in the round before.
    /// </summary>
    private async Task MakeTrump(CancellationToken ct)
    {
        (EuchrePhase Phase, int Players)[] rounds = Data.Config switch
        {
            { StickTheDealer: false } => [(PickUpCardTrump, 4), (PickAnyTrump, 4)],
            { StickDealerOneRound: false } => [(PickUpCardTrump, 4), (PickAnyTrump, 3), (StickTheDealer, 1)],
            _ => [(PickUpCardTrump, 3), (StickTheDealer, 1)],
        };
        foreach (var (phase, players) in rounds)
        {
            Push(Data with { Phase = phase });
            // With the dealer in seat 0, four players are asked as 1, 2, 3, 0. Taking three leaves
            // the dealer out, who then comes alone in StickTheDealer.
            var first = phase == StickTheDealer ? Data.DealerId : Data.GetNextPlayerId(Data.DealerId);
            foreach (var player in Data.PlayersFrom(first).Take(players))
            {
                // Trump is emptied before each question, so that the pass of the player before
                // does not stand as this one's answer. DEFAULT means a pass; any other suit ends
                // the search.
                if (await Ask(player, Data with { Trump = TrumpData.Empty }, EuchreRules.MakeTrump, ct) != CardSuit.DEFAULT)
                    return;
            }
        }
    }

    private async Task AskToPlayAlone(CancellationToken ct)
    {
        var maker = Data.Trump.PlayerId;
        Push(Data with { Phase = AskPlayAlone });
        await Pause(0.25, ct);
        // A yes carries the maker's own id, a no does not.
        var isWilling = (await Ask(maker, EuchreRules.PlayAlone, ct)).PlayerId == maker;

        if (isWilling && !Data.Config.ShouldAskPartnerForAlone)
        {
            // Nobody else has to agree, but AnyGoingAlone needs both flags, so the confirmation is
            // filled in here.
            Push(Data with { Alone = Data.Alone with { PartnerConfirmed = true } });
            return;
        }
        if (isWilling)
        {
            await Pause(0.25, ct);
            Push(Data with { Phase = AskPartnerPlayAlone });
            await Ask(Data.GetPartnerPlayerId(maker), Data, EuchreRules.PlayAlone, ct, isTimed: false);
        }
        // Clears a yes that the partner turned down, so that the answer doesn't stay open.
        if (!Data.AnyGoingAlone)
            Push(Data with { Alone = AloneData.Empty });
        await Pause(0.25, ct);
    }

    /// <summary>The player who takes the up card puts another one away, unless the partner plays alone.</summary>
    private async Task ClearUpCard(uint taker, CancellationToken ct)
    {
        var upCard = Data.TopPlayPileCard;
        if (taker == GameData.NoPlayer)
        {
            Push(Data with { Cards = Data.Cards.Move(upCard, Regions.DrawPile, faceUp: false) });
            return;
        }
        // Not pushed yet: it is the state in which the taker is asked, with the up card already in
        // hand and so among the cards to put away.
        var taken = Data with
        {
            Phase = DiscardCard,
            Cards = Data.Cards.Move(upCard, Regions.Hand(Data.SeatOf(taker))),
        };
        // A taker who sits out keeps the extra card. It does not hold up the end of the tricks, as
        // HandsAreEmpty skips players who sit out.
        if (Data.SitsOut(taker))
            Push(taken);
        else
            await Ask(taker, taken, EuchreRules.DiscardCard, ct, isTimed: false);
    }
}
