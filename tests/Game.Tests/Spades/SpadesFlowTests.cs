/*
 * Runs whole games of spades through the flow that asks the seats for moves, checks their answers
 * and reports to the outside. Assemble builds a flow of four seats and a watcher, and the Loop of
 * the base class moves time on only when a test says so. The watcher records the states and
 * actions shown, while Outside stands in for scores, rankings, quitting and disconnects and writes
 * their calls to one list, so that their order can be checked.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Spades;

public class SpadesFlowTests : LoopTest
{
    private static readonly SpadesDefinition Spades = new();

    private readonly List<string> told = [];
    private readonly Watcher<SpadesData> watcher = new();
    private readonly Outside outside;
    private readonly GameHost host;

    public SpadesFlowTests()
    {
        outside = new Outside(told);
        // Set in advance so that a finished game does not wait for players to leave. The test
        // about that wait puts in a fresh signal.
        outside.AllDisconnected.Set();
        host = new GameHost
        {
            Delay = new InstantDelay(),
            Random = new Random(5),
            Scores = outside,
            Rankings = outside,
            QuitHandler = outside,
            Disconnects = outside,
        };
    }

    [Fact]
    public void A_quick_game_shows_144_states_and_ends_without_asking_for_another_round()
    {
        var flow = Assemble(host, [new GameRuleSetting(GameRules.QuickGames, "True")], isCapped: true);

        Loop.RunUntilEnd(flow.Execute(default));

        // One opening state and 143 for the single round; the longer game below follows the same
        // sum.
        Assert.Equal(144, watcher.States.Count);
        Assert.Equal(["Start", "GameEnded"], watcher.Actions);
        Assert.Equal(13, flow.Data.PlayerRoundResults.Sum(player => player.Tricks));
        Assert.Equal(["begin", "end GameFinished nobody", "rankings", "quit GameEnded", "cleanup"], told);
    }

    [Fact]
    public void A_game_goes_on_round_after_round_until_a_team_reaches_the_score()
    {
        var flow = Assemble(host, [], isCapped: false);

        Loop.RunUntilEnd(flow.Execute(default));

        var rounds = flow.Data.PlayedRounds;
        Assert.True(rounds > 1);
        Assert.Equal(1 + (143 * rounds), watcher.States.Count);
        // The last round is announced as the end of the game only, so RoundEnded appears once less
        // than there are rounds.
        Assert.Equal(["Start", .. Enumerable.Repeat("RoundEnded", rounds - 1), "GameEnded"], watcher.Actions);
        Assert.Contains(new[] { SpadesData.Team1, SpadesData.Team2 }, team => Math.Abs(flow.Data.GetTeamScore(team).TotalScore) >= 250);
    }

    [Fact]
    public void Players_take_their_time_on_the_clock()
    {
        var flow = Assemble(host with { Delay = new EngineDelay() }, [], isCapped: false);
        var game = flow.Execute(default);

        // 0.5 s to sit down, 2 s to deal, then half a second for each bid.
        Loop.Step(2.9);
        // The first bid is due at 0.5 + 2 + 0.5 = 3 s, just after this moment.
        Assert.DoesNotContain(flow.Data.PlayerIds, flow.Data.HasBid);
        Loop.Step(2.3);
        // The clock stands at 2.9 + 2.3 = 5.2 s and the fourth bid was due at 4.5 s.
        Assert.All(flow.Data.PlayerIds, player => Assert.True(flow.Data.HasBid(player)));
        Loop.RunUntilEnd(game);
        Assert.InRange(flow.Data.PlayerMoveDuration[1], 0.74f, 0.78f);
    }

    [Fact]
    public void Every_player_sees_only_the_own_hand_and_the_flow_keeps_all()
    {
        var seen = new Watcher<SpadesData>();
        // A seat can have several parts: here one only records what the seat is shown and the
        // other plays.
        var flow = Assemble(host, [], isCapped: false, second: [seen, Spades.CreateComputerPlayer(host.Delay, host.Random)]);

        Loop.RunUntilEnd(flow.Execute(default));

        // Pairs the two records by position, which works because both receive the same sequence of
        // states.
        var (all, hidden) = watcher.States.Zip(seen.States).First(states => states.First.Phase == SpadesPhase.Deal);
        Assert.Equal([0, 13, 0, 0], hidden.PlayerIds.Select(player => hidden.GetPlayerHand(player).Count(card => card.IsKnown)));
        // Face and suit are blanked, not merely marked as unknown, so a seat's data does not give
        // other hands away.
        Assert.All(hidden.GetPlayerHand(1), card => Assert.Equal(default, (card.Face, card.Suit)));
        Assert.All(all.Cards, card => Assert.True(card.IsKnown));
    }

    [Fact]
    public void Of_an_answer_only_the_move_counts_and_one_that_is_not_allowed_is_asked_for_again()
    {
        int[] bids = [14, -1, 3];
        var tries = new List<int>();
        // Gives the three prepared bids in turn, then 0 if asked again. Such an extra question
        // would lengthen the list of tries and fail the check below. In play it takes the first
        // card allowed.
        var cheat = new Input<SpadesData>((data, player, _) => Task.FromResult((tries.Count < 3, data.Phase) switch
        {
            (true, SpadesPhase.Bid) => Bid(data, player, bids[tries.Count]),
            (_, SpadesPhase.Bid) => Bid(data, player, 0),
            _ => SpadesRules.PlayCard.Apply(data, player, data.GetPlayableCards(player)[0].ID),
        }));
        var flow = Assemble(host, [new GameRuleSetting(GameRules.QuickGames, "true")], isCapped: true, second: [cheat]);

        Loop.RunUntilEnd(flow.Execute(default));

        // 14 and -1 lie outside the 0 to 13 tricks of a round and are asked for again; 3 is
        // accepted and ends the asking.
        Assert.Equal(bids, tries);
        Assert.Equal(3, flow.Data.PlayerRoundResults[1].Bid);
        Assert.Equal(4, flow.Data.PlayerRoundResults.Length);
        Assert.Equal([1u, 2, 3, 4], flow.Data.PlayerIds);

        // Records the attempt and returns a state with false extra fields. The flow has to take
        // only the bid from it and keep its own players, rounds and results.
        SpadesData Bid(SpadesData data, uint player, int bid)
        {
            tries.Add(bid);
            // The answer also claims a score that would win the game at once.
            return SpadesRules.Bid.Apply(data, player, bid) with
            {
                PlayedRounds = 9,
                PlayerIds = [],
                PlayerRoundResults = [new SpadesPlayerRoundResult(player, 2, 1, 13, 13)],
            };
        }
    }

    [Fact]
    public void Answers_out_of_turn_and_answers_without_sense_change_nothing()
    {
        // Seat 2 never answers by itself, so the game stops at its turn and the test can send
        // answers by hand through Sync.
        var flow = Assemble(host, [], isCapped: false, second: [Input<SpadesData>.Never]);
        using var end = new CancellationTokenSource();
        var game = flow.Execute(end.Token);
        Loop.Step(1);
        var waiting = flow.Data;
        Assert.Equal(2u, waiting.InTurnId);

        flow.Sync(3, SpadesRules.Bid.Apply(waiting, 3, 5));
        // The right player answers, but with a bid table that only knows seat 99 and so holds no
        // bid for seat 2.
        flow.Sync(2, waiting with { Bids = new SeatTable<int>([99], 5) });
        Loop.Step(1);
        // The same instance shows that no new state was made at all. The valid bid that follows
        // shows that the flow was still listening.
        Assert.Same(waiting, flow.Data);

        flow.Sync(2, SpadesRules.Bid.Apply(waiting, 2, 5));
        Loop.Step(1);
        Assert.Equal(5, flow.Data.Bids[2]);

        // Without this the game would wait for seat 2 for ever. Cleanup must run on this way out
        // too.
        end.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(game));
        Assert.Equal("cleanup", told[^1]);
    }

    [Theory]
    [InlineData(QuitReason.PressedQuit, "end PlayerDisconnected 2")]
    [InlineData(QuitReason.Undefined, "end PlayerDisconnected 2")]
    [InlineData(QuitReason.AppClosed, "end PlayerDisconnected 2")]
    [InlineData(QuitReason.FatalMessage, "end RoomError nobody")]
    [InlineData(QuitReason.GameEnded, null)]
    public void A_player_who_leaves_ends_the_game_for_all(QuitReason reason, string? report)
    {
        var quitter = new Quitter();
        // With real delays the game is still under way after one second; with instant ones it
        // could be over before anybody quits.
        var flow = Assemble(host with { Delay = new EngineDelay() }, [], isCapped: false, second: [quitter]);
        var ended = 0;
        flow.OnQuit += () => ended++;
        var game = flow.Execute(default);
        Loop.Step(1);

        quitter.Quit(new QuitInfo(2, reason));
        Loop.RunUntilEnd(game);

        // OfType drops the null of the row that expects no score report. No row expects rankings,
        // which belong to a game played to its end.
        Assert.Equal(new[] { "begin", report, $"quit {reason}", "cleanup" }.OfType<string>(), told);
        Assert.Equal(1, ended);
        Assert.DoesNotContain("GameEnded", watcher.Actions);
    }

    [Fact]
    public void A_finished_game_waits_until_all_players_have_left()
    {
        outside.AllDisconnected = new Signal();
        var game = Assemble(host, [], isCapped: false).Execute(default);

        Loop.Step(60);
        Assert.False(game.IsCompleted);
        outside.AllDisconnected.Set();
        // Setting the signal only makes the flow ready to go on; the loop has to run once more
        // before the task completes.
        Loop.Step();
        Assert.True(game.IsCompleted);
    }

    /// <summary>
    /// A limit of 0 or one that is no number falls back to 250. The quick game setting ignores case
    /// and surrounding spaces and lowers the limit to 10, whatever else is set. The distance from
    /// zero counts, so -198 reaches a limit of 198.
    /// </summary>
    [Theory]
    [InlineData("80 of 80 points", 80, 1, "80", "", false, true)]
    [InlineData("80 of 81 points", 80, 1, "81", "", false, false)]
    [InlineData("as far below zero", -198, 1, "198", "", false, true)]
    [InlineData("a limit that is none stands for 250", 80, 1, "0", "", false, false)]
    [InlineData("any other word too", 80, 1, "abc", "", false, false)]
    [InlineData("a quick game ends at 10 points", 80, 1, "300", " TRUE ", false, true)]
    [InlineData("only true makes a quick game", 80, 1, "300", "yes", false, false)]
    [InlineData("the first of two limits counts", 80, 1, "80 300", "", false, true)]
    [InlineData("four rounds of a capped game", 0, 4, "250", "", true, true)]
    [InlineData("four rounds of any other", 0, 4, "250", "", false, false)]
    public void The_rules_say_when_a_game_is_over(
        string story, int score, int rounds, string limits, string quick, bool capped, bool isOver)
    {
        var start = SpadesTable.New;
        while (start.PlayedRounds < rounds)
        {
            // Bids of 7 and 1 met exactly give 8 * 10 = 80. Two nils broken by one trick each cost
            // 200, and the two tricks give 2 back: -198.
            start = score switch
            {
                80 => start.WithRound([7, 9, 1, 9], [7, 0, 1, 0]),
                -198 => start.WithRound([0, 9, 0, 9], [1, 0, 1, 0]),
                _ => start.WithRound([9, 9, 9, 9], [0, 0, 0, 0]),
            };
        }
        // "80 300" becomes two settings of the same rule, which is how the row about the first
        // limit gets its duplicate.
        var rules = limits.Split(' ').Select(limit => new GameRuleSetting(SpadesDefinition.ScoreLimit, limit))
            .Append(new GameRuleSetting(GameRules.QuickGames, quick));

        Loop.RunUntilEnd(Assemble(host, [.. rules], capped, start: start).Execute(default));

        // A game that is over from the start shows its opening state and nothing more, so one
        // recorded state means it has ended.
        Assert.True(isOver == (watcher.States.Count == 1), story);
    }

    /// <summary>Four computer players, or three and the given parts of a second seat, and a watcher who sees every card.</summary>
    private GameFlow<SpadesData> Assemble(
        GameHost place, GameRuleSetting[] rules, bool isCapped, object[]? second = null, SpadesData? start = null)
    {
        start ??= Spades.NewGame([1, 2, 3, 4], Clock.NoLimit);
        // Seat 2 has index 1, hence the argument of GetHiddenRegions: a seat built by hand must
        // hide the same cards as a computer seat would.
        var seats = start.PlayerIds.Select(player => player == 2 && second is not null
            ? new Seat<SpadesData>(new GameClient<SpadesData>(2, Spades.MustAct, second, default), Spades.GetHiddenRegions(1))
            : Spades.CreateComputerSeat(start, player, place, default));
        // The watcher belongs to no player, never has to act, so the flow does not wait for it,
        // and has no hidden regions.
        var watching = new Seat<SpadesData>(new GameClient<SpadesData>(GameData.NoPlayer, (_, _) => false, [watcher], default), []);
        // Seats arrive as tasks, so assembling needs the loop as well and is finished before the
        // flow is returned, not yet started.
        return Loop.RunUntilEnd(GameAssembly.Assemble(
            seats.Append(watching).Select(seat => new Select<Seat<SpadesData>>(_ => Task.FromResult(seat))),
            () => Spades.CreateFlow(start, rules, isCapped, place),
            default));
    }
}
