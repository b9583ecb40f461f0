/*
 * Checks what a player sees and can do when a game ends, is left or is paused. Each test starts a
 * game through PlayedGameTest, steps the loop so that the layout and animations catch up, and then
 * acts through the keyboard, the buttons, the window or an action pushed into the game. The
 * outcome is read from the visible texts and from Loop.Quitting, which tells whether closing the
 * window was accepted.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Solitaire;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class EndOfGameTests : PlayedGameTest
{
    [Theory]
    [ClassData(typeof(AllGames))]
    public void Every_game_tells_how_it_changed_the_rating(GameMode mode)
    {
        Start(mode);
        Loop.Step(1);
        var boards = Loop.Scene.Find<CoreScoreboard>()!;
        // The sign of RatingDelta picks the wording and its size the number: -0.25 becomes "lost
        // 0.25". NewRank 2 becomes "2nd".
        boards.UpdateRankings([new RankingData("You", RankDelta: 1, RatingDelta: -0.25, NewRank: 2, ShowRating: true)]);
        // The task isn't awaited, so the test can look at the board while it is open.
        boards.ShowEndGameScoreboard(ScoreboardSelection.Quit).Forget();
        Loop.Step(1);

        Assert.Contains("You lost 0.25 ranking points", Texts);
        Assert.Contains("You are 2nd in the rankings", Texts);
        // No other player's rating has changed, so there is no list.
        Assert.DoesNotContain(Texts, text => text.EndsWith(" pts"));
    }

    [Fact]
    public void A_game_without_a_ranking_has_no_bar_for_it()
    {
        var boards = Start<SolitaireView>(GameMode.Solitaire, players: 1).View.Object.Find<CoreScoreboard>()!;
        boards.ShowEndGameScoreboard(ScoreboardSelection.Quit).Forget();
        // Here the rankings arrive after the board has opened, so the open board has to add the
        // bar, and take it away again when ShowRating is false.
        boards.UpdateRankings([new RankingData("You", RankDelta: 0, RatingDelta: 0, NewRank: 1, ShowRating: true)]);
        Assert.Single(Seen<RankingTextUI>());
        boards.UpdateRankings([new RankingData("You", RankDelta: 0, RatingDelta: 0, NewRank: -1, ShowRating: false)]);
        Assert.Empty(Seen<RankingTextUI>());
    }

    [Fact]
    public void Closing_the_window_asks_first_while_there_is_a_game_to_lose()
    {
        var game = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(2);
        Loop.Close();
        Loop.Step(1);
        Assert.Contains("This game ends here. You can’t come back to it.", Texts);
        Press("Stay");
        Loop.Step(1);
        Assert.False(Loop.Quitting);

        // Closing the window a second time quits without an answer.
        Loop.Close();
        // No step comes between the two calls, so the second one finds the question of the first
        // still unanswered.
        Loop.Close();
        Assert.True(Loop.Quitting);
        Assert.False(Play.IsCompleted);
        // The game is still being played at this point, so its view is closed before the test
        // ends.
        game.View.Close();
    }

    [Fact]
    public void After_the_game_the_window_closes_without_a_question_and_Escape_leaves_the_result()
    {
        var game = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(2);
        game.PushAction(GameActions.EndGame);
        Loop.Step(5);
        Assert.Contains("The game is over", Texts);
        Escape();
        Assert.DoesNotContain("The game is over", Texts);
        Loop.Close();
        Assert.True(Loop.Quitting);
    }

    [Fact]
    public void A_developer_can_try_the_marks_for_a_bad_connection()
    {
        // The flag is set before the game starts, so that it is already there when the view is
        // built.
        Flags.Add(FeatureFlagsConstants.MockServerStatus);
        Start<HeartsView>(GameMode.Hearts, players: 4);
        foreach (var (key, expected) in new[] { (Key.A, SeatTrouble.Away), (Key.S, SeatTrouble.PingSpikes), (Key.D, SeatTrouble.HighPing) })
        {
            Loop.Keys.Press(key);
            Loop.Step(1);
            // Exactly one seat may carry a mark, and it has to be the one that belongs to the key.
            // Releasing the key must clear it again.
            Assert.Equal(expected, Assert.Single(Marks(), mark => mark != SeatTrouble.None));
            Loop.Keys.Release(key);
            Loop.Step(1);
            Assert.All(Marks(), mark => Assert.Equal(SeatTrouble.None, mark));
        }

        // The query runs anew at each call, so it gives the marks of that moment.
        IEnumerable<SeatTrouble> Marks() => Seen<SeatMark>().Select(mark => mark.Shown);
    }

    [Fact]
    public void After_a_game_that_could_not_go_on_the_window_closes_without_a_question()
    {
        var game = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(2);
        game.ServerStatusDisplay.NotifyNetworkError(NetworkErrorType.OtherPlayerRageQuit);
        Loop.Step(1);
        Loop.Close();
        Assert.True(Loop.Quitting);
    }

    [Fact]
    public void The_question_whether_to_leave_closes_when_the_game_ends()
    {
        var game = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(2);
        Loop.Close();
        Loop.Step(1);
        game.PushAction(GameActions.EndGame);
        Loop.Step(5);
        Assert.DoesNotContain("This game ends here. You can’t come back to it.", Texts);
        // The end of the game takes the question away but doesn't count as an answer to it. The
        // next Close then quits at once, because no game is left to lose.
        Assert.False(Loop.Quitting);
        Loop.Close();
        Assert.True(Loop.Quitting);
    }

    [Fact]
    public void The_menu_of_a_paused_game_ends_the_pause_or_returns_to_it()
    {
        Start<SpadesView>(GameMode.Spades, players: 4, pause: true);
        Loop.Step(2);
        Escape();
        Press("Pause");
        Loop.Step(1);
        Assert.Contains("Taking a break. Click or press Enter to go on.", Texts);
        Escape();
        // During a break the menu has no "Continue". A second Escape closes the menu and leaves
        // the break as it was, and only "End the break" ends it.
        Assert.Null(FindButton("Continue"));
        Escape();
        Assert.Contains("Taking a break. Click or press Enter to go on.", Texts);
        Escape();
        Press("End the break");
        Loop.Step(6);
        Assert.DoesNotContain("Taking a break. Click or press Enter to go on.", Texts);
    }

    /// <summary>
    /// The key goes down and up before the loop steps, so one call is one short press. The step of
    /// a second lets menus open or close before the test looks.
    /// </summary>
    private void Escape()
    {
        Loop.Keys.Press(Key.Escape);
        Loop.Keys.Release(Key.Escape);
        Loop.Step(1);
    }
}
