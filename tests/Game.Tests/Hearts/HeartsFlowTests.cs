/*
 * Runs the Hearts flow on the test loop and checks the states that reach the seats. A flow is
 * created first, then gets its seats, and only then is executed. In the first test computer
 * players are connected to it and play four rounds; in the second the test answers for the players
 * through Sync. The last test needs no flow and looks at what one player may know of a state.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using static Tavorin.Zorvik.Game.Tests.HeartsTable;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

public class HeartsFlowTests : LoopTest
{
    private static readonly GameHost Host = new() { Delay = new InstantDelay() };

    private readonly HeartsDefinition definition = new();

    [Fact]
    public void Four_capped_rounds_pass_cards_three_times()
    {
        var start = definition.NewGame(Players, Clock.NoLimit);
        // The seed fixes the cards, on which the counts of states below depend.
        var host = Host with { Random = new Random(5) };
        var watcher = new Watcher<HeartsData>();
        var flow = definition.CreateFlow(start, [], isCapped: true, host);
        flow.Seats = new(Players
            .Select(player => definition.CreateComputerSeat(start, player, host, default))
            .Append(new(new GameClient<HeartsData>(GameData.NoPlayer, (_, _) => false, [watcher], default), [])));
        flow.Seats.Connect(flow);

        Loop.RunUntilEnd(flow.Execute(default));

        // The first state belongs to no round yet, and the last one of a round already counts it.
        Assert.Equal(543, watcher.States.Count);
        // 1 + 3 × 136 + 134 gives the 543 states. The fourth round, in which no cards are passed,
        // has two fewer.
        Assert.Equal([136, 136, 136, 134], watcher.States.Skip(1)
            .CountBy(data => data.Phase == HeartsPhase.EndRound ? data.PlayedRounds - 1 : data.PlayedRounds)
            .Select(round => round.Value));
        Assert.Equal(
            [PassCardsDirection.Left, PassCardsDirection.Right, PassCardsDirection.Across],
            watcher.States.Where(data => data.Phase == HeartsPhase.PassedCards).Select(data => data.GetPassCardsDirection()));
        Assert.Equal(["Start", "RoundEnded", "RoundEnded", "RoundEnded", "GameEnded"], watcher.Actions);

        // The first player deals, and the first card goes to the third.
        var dealt = watcher.States.First(data => data.Phase == HeartsPhase.Deal);
        Assert.Equal(dealt.Cards.MinBy(card => card.LastPlayedOrder), dealt.GetPlayerHand(Players[2])[0]);

        var rounds = watcher.States.Where(data => data.Phase == HeartsPhase.EndRound).ToList();
        // Each round is paired with the one before it, the first with the start. The tricks hold
        // 13 points for the hearts and 13 for the queen of spades; a shot at the moon costs three
        // players 26 each, which is 78.
        Assert.All(rounds.Prepend(start).Zip(rounds), round => Assert.Equal(
            round.Second.PlayerThatShotMoon == GameData.NoPlayer ? 26 : 78,
            round.Second.RoundScore.Values.Sum() - round.First.RoundScore.Values.Sum()));
    }

    [Fact]
    public void Players_choose_in_any_order_and_take_their_time_and_only_a_wrong_choice_is_asked_for_again()
    {
        var start = definition.NewGame(Players, 30);
        var seats = Players.Select(_ => new Watcher<HeartsData>()).ToList();
        var limiter = new ReputationMoveTimeLimiter(Players, new EmptyLogger());
        var flow = definition.CreateFlow(start, [], isCapped: true, Host with { MoveTimeLimiter = limiter });
        flow.Seats = new(seats.Select((watcher, seat) => new Seat<HeartsData>(
            new GameClient<HeartsData>(Players[seat], definition.MustAct, [watcher, Input<HeartsData>.Never], default),
            definition.GetHiddenRegions(seat))));
        using var quit = new CancellationTokenSource();
        flow.Execute(quit.Token).Forget();
        Loop.Step();

        var shown = seats.Select(seat => seat.States.Count).ToArray();
        var asked = seats[0].States[^1];
        var own = asked.GetPlayerHand(Players[0]).ConvertAll(card => card.ID);
        var others = asked.GetPlayerHand(Players[1]).ConvertAll(card => card.ID);
        Assert.Equal(HeartsPhase.PassCards, asked.Phase);

        // No card, too few, too many, the same card twice, and a card from another hand.
        int[][] wrong = [[], own[..2].ToArray(), own[..4].ToArray(), [own[0], own[0], own[1]], [own[0], own[1], others[0]]];
        foreach (var cards in wrong)
        {
            Answer(0, [.. cards]);
            Loop.Step();
        }
        // Each wrong choice shows the first player one more state, which is the repeated question.
        Assert.Equal(shown[0] + wrong.Length, seats[0].States.Count);

        foreach (var seat in new[] { 2, 0, 3, 1 })
        {
            // The second player chooses last, so until then neither the wrong choices nor the
            // right ones of the others may show them anything new.
            Assert.Equal(shown[1], seats[1].States.Count);
            Answer(seat, [.. seats[seat].States[^1].GetPlayerHand(Players[seat]).Take(3).Select(card => card.ID)]);
            Loop.Step();
        }

        Assert.Equal(HeartsPhase.Play, flow.Data.Phase);
        // The first round passes to the left, and the received cards lie at the end of the hand.
        Assert.Equal(own[..3], flow.Data.GetPlayerHand(Players[1]).TakeLast(3).Select(card => card.ID));
        // Each player's own answer reported 26 seconds. That is within the limit, so the limits
        // stay at 30.
        Assert.All(flow.Data.PlayerMoveDuration.Values, seconds => Assert.Equal(26, seconds));
        Assert.All(flow.Data.PlayerTimeLimits.Values, seconds => Assert.Equal(30, seconds));
        Assert.All(flow.Data.RoundScore.Values, points => Assert.Equal(0, points));
        quit.Cancel();
        Loop.Step();

        // The answer claims more than a player may decide: everyone locked in, and a score of -100
        // for all. Only the player's own choice and time are expected to arrive in the flow.
        void Answer(int seat, ImmutableArray<int> cards) => flow.Sync(Players[seat], asked with
        {
            ToPassCards = asked.ToPassCards.With(Players[seat], cards),
            PassCardsLockedIn = asked.PassCardsLockedIn.WithAll(true),
            PlayerMoveDuration = asked.PlayerMoveDuration.WithAll(26),
            RoundScore = asked.RoundScore.WithAll(-100),
        });
    }

    [Fact]
    public void No_player_sees_the_cards_that_others_hold_or_pass()
    {
        var dealt = definition.NewGame(Players, Clock.NoLimit).Deal(HeartsRules.CardsToDeal, Players[0], new Random(3));
        var chosen = Players.Aggregate(dealt, (data, player) =>
            HeartsPassing.Pass.Apply(data, player, [.. data.GetPlayerHand(player).Take(HeartsRules.CardsToPass).Select(card => card.ID)]));

        // The expected cards come from the hand before the choice. So the player still knows the
        // three cards they pass, but not those that the others have chosen.
        Assert.Equal(dealt.GetPlayerHand(Players[1]).Select(card => card.ID).Order(), definition.KnownTo(Players[1], chosen));
    }
}
