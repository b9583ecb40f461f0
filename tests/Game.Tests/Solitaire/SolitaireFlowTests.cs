/*
 * Runs the Solitaire flow for one player and checks what is shown and reported, in which order and
 * when. Assemble builds the flow around one seat with three parts: the Diary that writes
 * everything down, an input that plays, and the Quitter through which a test leaves the table. The
 * Diary also receives the scores, rankings and quits, so a single list shows how they follow each
 * other. Input comes from the computer player or from the prepared choices of Answers.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests.Solitaire;

public class SolitaireFlowTests : LoopTest
{
    private const uint Player = 1;

    /// <summary>A computer player wins the first deal.</summary>
    private const int WinningSeed = 5;

    private static readonly SolitaireDefinition Solitaire = new();
    /// <summary>
    /// The facts of a deal up to its end: the opened score, the start action, and then each new
    /// phase.
    /// </summary>
    private static readonly string[] OneDeal = ["begin", "Start", "None", "Deal", "Play", "End"];

    private readonly Diary diary = new();
    private readonly Quitter quitter = new();
    private readonly SolitaireComputerPlayer computer = new(new InstantDelay());

    [Fact]
    public void A_won_deal_ends_the_game_when_the_player_has_enough()
    {
        Loop.RunUntilEnd(Assemble(computer).Execute(default));

        Assert.Equal([.. OneDeal, "end GameFinished 0", "rankings", "GameEnded", "quit GameEnded"], diary.Facts);
        // Times count from the first fact, with a tolerance of 0.05 seconds.
        Assert.Equal(0.5, diary.TimeOf("Start"), 0.05);
        Assert.Equal(1, diary.TimeOf("Deal"), 0.05);
        Assert.Equal(4, diary.TimeOf("Play"), 0.05);
        Assert.Equal(1, diary.TimeOf("GameEnded") - diary.TimeOf("rankings"), 0.05);
    }

    [Fact]
    public void After_a_won_deal_the_player_is_asked_for_another_one_and_the_state_stands_still()
    {
        // Given as a whole, as in the test above, the computer also ends the game after its win.
        // Wrapped like this it only plays, so the question about another deal stays open.
        var flow = Assemble(new Input<SolitaireData>(computer.Ask));
        flow.Action(Player, GameActions.EndGame); // The player was not asked yet.
        _ = flow.Execute(default);
        Loop.Step(10);
        Assert.Equal("GameEnded", diary.Facts[^1]);

        var (won, shown) = (flow.Data, diary.States);
        // Once the deal is won, undoing a move is refused. The flow keeps the very same state and
        // shows it once more, which explains the one additional state below.
        flow.Sync(Player, won.UndoMove());
        Assert.Same(won, flow.Data);
        Assert.Equal(shown + 1, diary.States);

        flow.Action(Player, SolitaireFlow.PlayAgain);
        Loop.Step(3);
        // End stands after the second Start because the won state is shown again before the phase
        // returns to None.
        Assert.Equal(["GameEnded", "restart", "begin", "Start", "End", "None", "Deal"], diary.Facts[^7..]);
        Assert.Equal(0, flow.Data.CalculateTotalScore());
    }

    [Fact]
    public void The_computer_player_goes_round_in_circles_in_no_deal()
    {
        for (var seed = 0; seed < 60; seed++)
        {
            // There is no flow here, so the test itself resets, deals and sets the phase.
            var data = Solitaire.NewGame([Player], Clock.NoLimit).ResetData().Deal(new Random(seed)) with { Phase = SolitairePhase.Play };
            for (var turn = 0; !data.HasWon() && !data.HasRequestedPlayerReset; turn++)
            {
                Assert.True(turn < 1000, $"The deal of seed {seed} has no end.");
                // HasPlayed is cleared before each turn so that the computer is asked for a new
                // move. The loop ends when it wins or asks for a restart.
                data = Loop.RunUntilEnd(computer.Ask(data with { HasPlayed = false }, Player, default));
            }
        }
    }

    [Fact]
    public void A_player_who_gives_up_gets_another_deal_at_once()
    {
        var flow = Assemble(Answers(data => new SolitaireTurn(SolitaireAction.RequestRestart).Apply(data)));
        _ = flow.Execute(default);
        Loop.Step(10);

        // A deal that was given up is reported with position 2, a won one with 0. Neither rankings
        // nor GameEnded follow, so the player isn't asked, and the second deal stays in Play
        // because no answer is left.
        Assert.Equal([.. OneDeal, "end GameRestart 2", "restart", "begin", "Start", "End", "None", "Deal", "Play"], diary.Facts);
        Assert.False(flow.Data.HasRequestedPlayerReset);
    }

    [Theory]
    [InlineData(true, "GameEnded")]
    [InlineData(false, "restart")]
    public void The_next_deal_begins_even_if_the_backend_is_away(bool isWon, string next)
    {
        // The report of the end now never completes, so the flow has to go on by itself.
        diary.IsAway = true;
        var giveUp = new SolitaireTurn(SolitaireAction.RequestRestart);
        _ = Assemble(isWon ? new Input<SolitaireData>(computer.Ask) : Answers(giveUp.Apply)).Execute(default);
        Loop.Step(60);
        // The range has room for both cases. TimeOf takes the first End, so the one repeated after
        // a restart doesn't count.
        Assert.InRange(diary.TimeOf(next) - diary.TimeOf("End"), 2.9, 4.1);
    }

    [Fact]
    public void Of_an_answer_only_the_move_counts_and_one_that_is_not_allowed_is_asked_for_again()
    {
        var won = SolitaireTable.Read("").AutoComplete();
        // The first four answers are refused: no move at all, exchanged cards, a card from the
        // stock straight to a foundation, and an undo without history. The fifth is a real draw,
        // but with the cards and the score of a won game.
        var flow = Assemble(Answers(
            data => data with { HasPlayed = true },
            data => data with { Cards = won.Cards },
            data => data.PlayCard(data.Cards.In(SolitaireRegions.StockPile)[0].ID, SolitaireRegions.FoundationPiles[0]),
            data => data.UndoMove() with { MoveHistory = [] },
            data => data.DrawCards() with { Cards = won.Cards, ScoreData = won.ScoreData, CanAutoComplete = true }));
        _ = flow.Execute(default);
        Loop.Step(10);

        // The flow applies the draw to its own state. So there is one move and three drawn cards,
        // and nothing of the claimed win.
        Assert.Equal([SolitaireMove.Draw], flow.Data.MoveHistory);
        Assert.Equal(3, flow.Data.Cards.In(SolitaireRegions.TalonPile).Length);
        Assert.Equal((0, false), (flow.Data.CalculateTotalScore(), flow.Data.CanAutoComplete));
    }

    /// <summary>
    /// A won deal has already been reported, so leaving adds only the quit. An open one is first
    /// reported as disconnected, with position 2.
    /// </summary>
    [Theory]
    [InlineData(false, "end PlayerDisconnected 2")]
    [InlineData(true, "GameEnded")]
    public void A_player_who_leaves_a_deal_is_reported_unless_it_was_over(bool isOver, string last)
    {
        var game = Assemble(isOver ? new Input<SolitaireData>(computer.Ask) : Answers()).Execute(default);
        Loop.Step(10);

        quitter.Quit(new QuitInfo(Player, QuitReason.PressedQuit));
        Loop.RunUntilEnd(game);

        Assert.Equal([last, "quit PressedQuit"], diary.Facts[^2..]);
    }

    /// <summary>
    /// Values that can't be used, such as "abc" or 0 cards, leave the defaults of 3 cards and help.
    /// Settings with another name have no effect.
    /// </summary>
    [Theory]
    [InlineData("cards_to_flip", "1", 1, true)]
    [InlineData("cards_to_flip", "abc", 3, true)]
    [InlineData("cards_to_flip", "0", 3, true)]
    [InlineData("solitaire_tools", "False", 3, false)]
    [InlineData("solitaire_tools", "abc", 3, true)]
    [InlineData("quick_games", "true", 3, true)]
    public void The_host_chooses_how_many_cards_are_drawn_and_whether_there_is_help(string key, string value, int cards, bool tools) =>
        Assert.Equal(new SolitaireRuleConfig(cards, tools), SolitaireRuleConfig.Read([new GameRuleSetting(key, value)]));

    /// <summary>Gives one answer after the other, and then none.</summary>
    private static Input<SolitaireData> Answers(params Func<SolitaireData, SolitaireData>[] answers)
    {
        // All calls share this queue. A refused answer is used up, and the repeated question gets
        // the next one.
        var left = new Queue<Func<SolitaireData, SolitaireData>>(answers);
        return new Input<SolitaireData>(async (data, _, ct) =>
        {
            if (left.TryDequeue(out var answer))
                return answer(data);
            // Without answers the input waits until it is cancelled, so the flow stands still and
            // the tests can look at its state.
            await AsyncUtil.Infinite(ct);
            return data;
        });
    }

    private GameFlow<SolitaireData> Assemble(IAsyncInput<SolitaireData> input)
    {
        // Each call makes a new Random from the same seed, so each test begins with the same
        // winnable deal.
        var host = new GameHost { Random = new Random(WinningSeed), Scores = diary, Rankings = diary, QuitHandler = diary };
        var seat = new Seat<SolitaireData>(new GameClient<SolitaireData>(Player, Solitaire.MustAct, [diary, input, quitter], default), []);
        return Loop.RunUntilEnd(GameAssembly.Assemble(
            [_ => Task.FromResult(seat)], () => Solitaire.CreateFlow(Solitaire.NewGame([Player], Clock.NoLimit), [], false, host), default));
    }

    /// <summary>One list of what the player sees and what the game reports.</summary>
    private sealed class Diary : IGameListener<SolitaireData>, IScoreSender, IRankingSender, IGameQuitHandler
    {
        /// <summary>
        /// Has one entry for each of Facts at the same index; Add is the only place that writes to
        /// either.
        /// </summary>
        private readonly List<double> times = [];

        public List<string> Facts { get; } = [];

        public int States { get; private set; }

        /// <summary>Whether the player doesn't answer the end of a game.</summary>
        public bool IsAway { get; set; }

        /// <summary>
        /// Looks for the first time a fact occurs. One that never occurred has index -1, and the
        /// access throws.
        /// </summary>
        public double TimeOf(string fact) => times[Facts.IndexOf(fact)] - times[0];

        public void PushGame(SolitaireData data)
        {
            States++;
            // A phase is written only when it differs from the last fact, and no phase is written
            // directly after GameEnded, while States counts every push. Facts may not be empty
            // here, so "begin" has to come before the first state.
            if (Facts[^1] != data.Phase.ToString() && Facts[^1] != GameActions.EndGame)
                Add(data.Phase.ToString());
        }

        public void PushAction(string action) => Add(action);

        public Task BeginGameScore(CancellationToken ct) => Add("begin");

        public Task RestartGameScore(CancellationToken ct) => Add("restart");

        public Task<IReadOnlyList<RankingData>> EndGameScore(
            SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct)
        {
            Add($"end {endMethod} {positions[Player]}");
            // Nobody completes the task of this new source, so whoever awaits it without a limit
            // waits forever.
            return IsAway ? new TaskCompletionSource<IReadOnlyList<RankingData>>().Task : Task.FromResult<IReadOnlyList<RankingData>>([]);
        }

        public void SendToPlayers(IReadOnlyList<RankingData> rankings) => Add("rankings");

        public void QuitGame(QuitInfo info) => Add($"quit {info.Reason}");

        private Task Add(string fact)
        {
            Facts.Add(fact);
            times.Add(Clock.Time);
            return Task.CompletedTask;
        }
    }
}
