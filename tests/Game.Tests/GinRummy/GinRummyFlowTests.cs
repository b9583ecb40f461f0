/*
 * Plays whole games of Gin Rummy through the real flow and inspects every state that was sent out.
 * Play seats player 7 first and player 3 second, adds a watcher who sees all cards and a written
 * record, and runs the flow until the game is over. The players are computer players or scripted
 * inputs that answer each phase with a new state. Tests about secrecy put a second watcher at the
 * seat of player 3 and compare both views state by state. Fields are fresh for each test, so the
 * watcher holds the states of one test, even when that plays several games.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.Tests.GinRummyTable;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummyFlowTests : LoopTest
{
    private static readonly GinRummyDefinition GinRummy = new();
    private static readonly GameRuleSetting[] Quick = [new(GameRules.QuickGames, "True")];

    private readonly GameHost host = new() { Delay = new InstantDelay(), Random = new Random(5) };
    private readonly Watcher<GinRummyData> watcher = new();
    private readonly StringWriter record = new();

    [Fact]
    public void A_game_goes_on_round_after_round_until_a_player_has_100_points()
    {
        var data = Play([], Computer(), Computer());

        Assert.InRange(data.RoundScore.Values.Max(), 100, 200);
        // The last round reports the end of the game instead of its own, hence one RoundEnded less
        // than rounds played.
        Assert.Equal(["Start", .. Enumerable.Repeat("RoundEnded", data.PlayedRounds - 1), "GameEnded"], watcher.Actions);
        Assert.Equal(data.PlayedRounds, watcher.States.Count(state => state.Phase == GinRummyPhase.EndRound));
    }

    [Fact]
    public void The_first_card_goes_to_the_dealer_and_31_cards_are_left()
    {
        Play(Quick, Computer(), Computer(), isCapped: true);

        var dealt = watcher.States.First(data => data.Phase == GinRummyPhase.Deal);
        Assert.Equal([10, 10], Players.Select(player => dealt.GetPlayerHand(player).Count));
        // Twenty cards in the hands, one open and 31 in the stock make 52.
        Assert.Equal((1, 31), (dealt.PlayPile.Count, dealt.DrawPile.Count));
        Assert.Equal(dealt.Cards.MinBy(card => card.LastPlayedOrder), dealt.GetPlayerHand(7)[0]);
        Assert.Equal(7u, dealt.DealerId);
        // The player who did not deal is asked first, and the deal changes hands for the second
        // round.
        Assert.Equal(3u, watcher.States.First(data => data.Phase == GinRummyPhase.TakeUpCard).InTurnId);
        Assert.Equal(3u, watcher.States.Last(data => data.Phase == GinRummyPhase.Deal).DealerId);
    }

    [Fact]
    public void A_round_without_a_knock_ends_at_two_cards_and_brings_no_points()
    {
        // They throw every card that they draw.
        var stubborn = new Input<GinRummyData>((data, player, _) => Task.FromResult(data.Phase switch
        {
            GinRummyPhase.TakeUpCard => data.DeclineUpCard(player),
            GinRummyPhase.DrawCard => data.DrawFromDrawPile(player),
            GinRummyPhase.Knock => data.DeclineKnock(player, data.GetPlayerHand(player)[^1].ID),
            _ => data.Discard(player, data.GetPlayerHand(player)[^1].ID),
        }));

        var data = Play(Quick, Person(stubborn), Person(stubborn), isCapped: true);

        // A quick, capped game has two rounds, and each stops with two cards left in the stock.
        Assert.Equal((2, 2), (data.PlayedRounds, data.DrawPile.Count));
        Assert.True(data.HasEndedOnTie());
        var lines = record.ToString().Split(Environment.NewLine, StringSplitOptions.RemoveEmptyEntries);
        // Cards are written with two letters, so cutting a line at the first such word drops the
        // cards and keeps the move. "up" has two letters as well and must be let through.
        Assert.Equal(
            ["deal 0", "deal 1", "up", "decline 1", "decline 0", "draw 1 stock", "discard 1", "draw 0 stock", "discard 0"],
            lines[..9].Select(line => string.Join(' ', line.Split(' ').TakeWhile(word => word.Length != 2 || word == "up"))));
        // Each round writes 5 lines up to the second refusal, then a draw and a discard for each
        // of the 31 - 2 = 29 cards taken, and 2 lines of scores: 65 a round, 130 in all.
        Assert.Equal((5 + (29 * 2) + 2) * 2, lines.Length);
        Assert.Equal(["score 0 0", "score 1 0"], lines[^2..]);
    }

    [Fact]
    public void A_player_sees_neither_the_other_hand_nor_its_melds_before_the_round_is_over()
    {
        var seen = new Watcher<GinRummyData>();

        Play([], Computer(), [seen, .. Computer()]);

        // Both watchers get the same updates in the same order, so Zip pairs the full state with
        // what player 3 saw of it.
        Assert.All(watcher.States.Zip(seen.States), states =>
        {
            var (all, own) = states;
            Assert.Equal(all.Melds[3], own.Melds[3]);
            Assert.Empty(own.Melds[7]);
            Assert.All(own.GetPlayerHand(7).Concat(own.DrawPile), card => Assert.Equal(default, card.Face));
            Assert.All(own.GetPlayerHand(3), card => Assert.True(card.IsKnown));
            // The score data reveals melds and deadwood, so it has to stay empty until the round
            // ends.
            Assert.True(own.ScoreData == GinRummyScoreData.Empty || own.Phase == GinRummyPhase.EndRound);
        });
        // Without melds in the full states, the check for empty ones above would prove nothing.
        Assert.Contains(watcher.States, state => !state.Melds[7].IsEmpty);
    }

    [Fact]
    public void The_opponent_does_not_learn_that_a_player_could_knock()
    {
        var seen = new Watcher<GinRummyData>();
        // Declines each knock. If all cards are melded there is no deadwood to throw, and the
        // first card of the hand goes instead.
        var modest = new Input<GinRummyData>((data, player, _) => Task.FromResult(data.Phase switch
        {
            GinRummyPhase.TakeUpCard => data.DeclineUpCard(player),
            GinRummyPhase.DrawCard => data.DrawFromDrawPile(player),
            GinRummyPhase.Knock => data.DeclineKnock(player, data.GetHighestDeadwoodCard(player) is var card && card != Card.None
                ? card.ID
                : data.GetPlayerHand(player)[0].ID),
            _ => data.Discard(player, data.GetHighestDeadwoodCard(player).ID),
        }));

        Play(Quick, Person(modest), [seen, .. Computer()], isCapped: true);

        var asked = watcher.States.Zip(seen.States).Where(states => states.First.Phase == GinRummyPhase.Knock).ToList();
        // These two make sure that player 7 did reach the choice and decline it, since otherwise
        // there would be no secret to keep.
        Assert.Contains(asked, states => states.First.InTurnId == 7);
        Assert.Contains(asked, states => states.First.KnockingDecision == KnockingDecisionData.Decline(7));
        // Player 3 sees the knock phase for an own turn or knock. For player 7 it looks like an
        // ordinary discard.
        Assert.All(asked, states => Assert.Equal(
            states.First.InTurnId == 3 || states.First.KnockingDecision.Knocker == 3 ? GinRummyPhase.Knock : GinRummyPhase.DiscardCard, states.Second.Phase));
        Assert.DoesNotContain(seen.States, state => state.KnockingDecision == KnockingDecisionData.Decline(7));
        // A knock ends the round, and both players see it.
        Assert.All(watcher.States.Zip(seen.States), states =>
            Assert.Equal(states.First.KnockingDecision.HasAccepted, states.Second.KnockingDecision.HasAccepted));
    }

    [Fact]
    public void Only_moves_that_the_rules_allow_count_and_any_other_is_asked_for_again()
    {
        // Logs each request, so a refused answer shows up as the same phase twice in a row.
        var tries = new List<GinRummyPhase>();
        var cheat = new Input<GinRummyData>((data, player, _) =>
        {
            tries.Add(data.Phase);
            // The current request is already in the list, so a count of 1 means the first in the
            // whole game, not in this turn. Later turns go straight to a legal move.
            var isFirst = tries.Count(phase => phase == data.Phase) == 1;
            return Task.FromResult((data.Phase, isFirst) switch
            {
                (GinRummyPhase.TakeUpCard, true) => data with { RoundScore = data.RoundScore.With(player, 500) },
                (GinRummyPhase.TakeUpCard, _) => data.TakeUpCard(player),
                (GinRummyPhase.DiscardCard, true) => data.Discard(player, data.LastDrawnCardId),
                (GinRummyPhase.DrawCard, true) => data with { Cards = data.Cards.Move(data.DrawPile[0], GinRummyRegions.Hand(1)) },
                (GinRummyPhase.DrawCard, _) => data.DrawFromPlayPile(player),
                (GinRummyPhase.Knock, true) => data,
                (GinRummyPhase.Knock, _) => data.AcceptKnock(player),
                _ => data.Discard(player, data.GetDiscardableCards(player).GetHighestScoreCard().ID),
            });
        });

        var data = Play(Quick, Computer(), Person(cheat), isCapped: true);

        // Player 3 begins. The answer with 500 extra points is refused, then the open card is
        // taken; throwing that very card back is refused too, and another one is accepted.
        Assert.Equal(
            [GinRummyPhase.TakeUpCard, GinRummyPhase.TakeUpCard, GinRummyPhase.DiscardCard, GinRummyPhase.DiscardCard],
            tries[..4]);
        // The 500 points from the first answer would break this range.
        Assert.InRange(data.RoundScore[3], 0, 200);
        CheckHands();
    }

    [Fact]
    public void Moves_by_chance_never_break_the_game()
    {
        // The watcher collects the states of all twenty games, so one check after the loop covers
        // them. The two players get different seeds to keep them from choosing alike.
        for (var seed = 0; seed < 20; seed++)
            Play(Quick, Random(seed), Random(seed + 100), isCapped: true);

        CheckHands();

        object[] Random(int seed) => [new GinRummyRandomAiBehaviour(host.Delay, new Random(seed))];
    }

    /// <summary>
    /// Both computer players draw from the one seeded source of the host, which makes a game
    /// repeatable.
    /// </summary>
    private object[] Computer() => [GinRummy.CreateComputerPlayer(host.Delay, host.Random)];

    /// <summary>The input answers first. The computer player beside it only confirms the score after each round.</summary>
    private object[] Person(Input<GinRummyData> input) => [input, .. Computer()];

    /// <summary>Each player holds ten cards, and one more from the draw to the discard or after a big gin.</summary>
    private void CheckHands() => Assert.All(watcher.States.Where(data => data.Stage is not RoundStage.Beginning), data =>
    {
        var cards = data.PlayerIds.Sum(player => data.GetPlayerHand(player).Count);
        Assert.InRange(cards, 20, 21);
        Assert.Equal(52, cards + data.DrawPile.Count + data.PlayPile.Count);
    });

    private GinRummyData Play(GameRuleSetting[] rules, object[] first, object[] second, bool isCapped = false)
    {
        var start = GinRummy.NewGame(Players, Clock.NoLimit);
        // The flow needs its seats, and the seats their connection to the flow, before it is
        // executed.
        var flow = GinRummy.CreateFlow(start, rules, isCapped, host);
        // Each player's seat hides regions by its index, 0 for player 7 and 1 for player 3. The
        // third seat hides nothing and never has to act, so the flow does not wait for it.
        flow.Seats = new(
        [
            new(new GameClient<GinRummyData>(7, GinRummy.MustAct, first, default), GinRummy.GetHiddenRegions(0)),
            new(new GameClient<GinRummyData>(3, GinRummy.MustAct, second, default), GinRummy.GetHiddenRegions(1)),
            new(new GameClient<GinRummyData>(GameData.NoPlayer, (_, _) => false, [watcher, GinRummy.CreateRecord(record)], default), []),
        ]);
        flow.Seats.Connect(flow);
        Loop.RunUntilEnd(flow.Execute(default));
        return flow.Data;
    }
}
