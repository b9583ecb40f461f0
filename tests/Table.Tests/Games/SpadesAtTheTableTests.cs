/*
 * Plays Spades through its on-screen table with a simulated pointer, keys and clock, and checks
 * what the cards, seats, menu, pause and results show. Tests begin in one of two ways: Start runs
 * a whole game that goes on as Loop.Step moves time, while Lay gives a view into which the test
 * pushes game states itself. Nothing on the table moves between steps, so the durations passed to
 * Loop.Step are part of what is checked. The helpers at the end bring a started game to the first
 * card turn and choose the bid.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Util;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Notifications;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Spades;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class SpadesAtTheTableTests : PlayedGameTest
{
    [Fact]
    public void A_person_plays_a_whole_game_with_the_pointer()
    {
        // The score limit of 100 is given as text, like the other rule settings.
        Start<SpadesView>(GameMode.Spades, players: 4, new GameRuleSetting(SpadesDefinition.ScoreLimit, "100"));

        // Bid is handed over as a function, because its button comes and goes with each round and
        // has to be looked up afresh.
        PlayToTheEnd(Bid);

        Assert.Equal(["SPADES finished win"], Results);
    }

    [Fact]
    public void A_card_that_is_not_allowed_goes_back_and_the_next_one_counts()
    {
        var playable = PlayUntilTheFirstTurn();

        Drag(playable, to: new(640, 60));
        // Only 0.2 seconds pass before the second drop, and that drop must not count: after
        // another 0.6 seconds the card has to be back in the hand. The third drag ends at the very
        // same point and is accepted, so the place is not what made the difference.
        Loop.Step(0.2);
        Drag(playable, to: new(640, 360));
        Loop.Step(0.6);
        Assert.Equal(Regions.Hand(0), playable.Card.Region);

        Drag(playable, to: new(640, 360));
        Loop.Step(0.1);
        Assert.Equal(Regions.PlayPile, playable.Card.Region);
    }

    [Fact]
    public void The_own_card_lies_there_before_the_game_has_answered_and_goes_back_when_it_says_no()
    {
        var (_, view) = Lay<SpadesView>(GameMode.Spades, players: 4, pause: false);
        var start = new SpadesDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 4 };
        // The fixed seed deals the same hand in every run. Setting the phase and the turn directly
        // skips the bidding, and with player 4 as dealer, player 1 leads.
        var turn = start.Deal(SpadesRules.CardsToDeal, first: 1, new Random(1)) with { Phase = SpadesPhase.Play, InTurnId = 1 };
        view.PushGame(turn);
        Loop.Step(5);
        // The answer is a task that the tap below completes. Its result is read only after that
        // tap, since reading it earlier would block the test.
        var answer = view.Ask(turn, 1, default);
        var card = Hand.First(card => card.Behaviour.Invites);

        Loop.Pointer.Tap(InSight(card));
        Loop.Step(0.1);
        // No new state has been pushed since the tap, so the card on the pile is the view's own
        // doing. It must match the card given in the answer.
        Assert.Equal((Regions.PlayPile, card.Card.ID), (card.Card.Region, answer.Result.PlayedCards[1]));
        Assert.DoesNotContain(Hand, other => other.Behaviour.Invites);

        // The same state again, with the card still in the hand, stands for a refused move: the
        // view has to follow it and invite the player once more.
        view.PushGame(turn);
        Loop.Step(1);
        Assert.Equal(Regions.Hand(0), card.Region);
        Assert.True(card.Behaviour.Invites);
    }

    [Fact]
    public void The_best_card_of_a_trick_shines_until_the_trick_is_taken()
    {
        var (_, view) = Lay<SpadesView>(GameMode.Spades, players: 4, pause: false);
        var data = new SpadesDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 4, Phase = SpadesPhase.Play };
        // A lone card doesn't shine. Then the jack beats the nine of the same suit, the two of
        // spades beats the jack as trump, and the ace of hearts changes nothing because a spade
        // already leads the trick.
        Assert.Equal("", Play(1, "9H"));
        Assert.Equal("JH", Play(2, "JH"));
        Assert.Equal("2S", Play(3, "2S"));
        Assert.Equal("2S", Play(4, "AH"));
        view.PushGame(data.AwardTrick());
        Assert.Equal("", Shining());

        // Each call builds on the state left by the one before, so the order of the calls is the
        // order of the trick. The card has to be both moved to the pile and entered under its
        // player.
        string Play(uint player, string card)
        {
            data = data with
            {
                Cards = data.Cards.Move(data.Cards.GetCard(CardNames.Id(card)), Regions.PlayPile, faceUp: true),
                PlayedCards = data.PlayedCards.With(player, CardNames.Id(card)),
            };
            view.PushGame(data);
            return Shining();
        }

        // Names every highlighted card, so a comparison with one name also proves that no second
        // card shines.
        string Shining() => CardNames.Names(Seen<CardVisual>().Where(card => card.Highlighted).Select(card => card.Card));
    }

    [Fact]
    public void The_corner_of_the_table_tells_the_points_and_the_bags()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4);
        // Partners sit opposite each other. Players 1 and 3 bid 5 + 1 = 6 and took 6 + 2 = 8
        // tricks, which gives 60 points plus 2 bags, 62 in all. Players 2 and 4 bid 1 + 4 = 5 and
        // took 3 + 2 = 5, which gives exactly 50.
        view.PushGame(new SpadesData([1, 2, 3, 4], CardUtils.GenerateDeck()).WithRound([5, 1, 1, 4], [6, 3, 2, 2]));

        Assert.Equal("You & Marlowe | bags: 2 | 62 | Odette & Ingrid | 50", string.Join(" | ", Corner.Skip(2)));
    }

    [Fact]
    public void A_game_can_be_paused_and_goes_on_after_a_count()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4, pause: true);
        Loop.Step(3.2);
        Press("menu");
        Loop.Step(0.5);
        Loop.Pointer.Tap(Board![ScoreboardSelection.Pause]);
        // Long enough for the computer players to have bid and the person to be asked, had the
        // game gone on.
        Loop.Step(20);
        Assert.Empty(Seen<BidButton>());

        // A state that arrives during the pause sets the time for the next move, which doesn't run yet.
        view.PushGame(new SpadesData([1, 2, 3, 4], CardUtils.GenerateDeck(), timeLimit: 10) { Phase = SpadesPhase.Bid, InTurnId = 2 });
        Loop.Step(3);
        // The bar is still full after 3 seconds. With a limit of 10 seconds, a running clock would
        // have brought it down to about 0.7.
        Assert.Equal(1, Seen<CountdownBar>().Max(time => time.Left));

        var overlay = Assert.Single(Seen<GamePausedOverlay>());
        var bids = Bids();
        Loop.Keys.Press(Key.Enter);
        // The two steps close in on a count of five seconds: at 4.9 it is still running and the
        // seats are unchanged, at 5.1 the overlay is gone.
        Loop.Step(4.9);
        Assert.True(overlay.IsCounting);
        Assert.Equal(bids, Bids());
        Loop.Step(0.2);
        Assert.False(overlay.Object.IsActive);
        WaitFor(() => Seen<BidButton>().FirstOrDefault());
        Assert.True(view.Exists());

        // The texts are copied into a list at once. A lazy query would be read again at the later
        // comparison and would then compare the present with itself.
        IEnumerable<string> Bids() => [.. Seen<PlayerUI>().Select(TextsOf)];
    }

    /// <summary>
    /// A hand has 13 cards: 13 face up without a flag, 52 with all hands shown, and 26 when both
    /// flags are set, so the flag for one random hand wins over the one for all.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(4, FeatureFlagsConstants.SpadesShowAiCards)]
    [InlineData(2, FeatureFlagsConstants.SpadesShowOneRandomAiCards, FeatureFlagsConstants.SpadesShowAiCards)]
    public void A_developer_can_look_into_other_hands(int hands, params string[] flags)
    {
        Flags.AddRange(flags);
        Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(6);

        Assert.Equal(13 * hands, Seen<CardVisual>().Count(card => card.IsFaceUp));
    }

    [Fact]
    public void The_seats_can_be_used_during_a_pause_and_a_press_beside_their_buttons_does_not_end_it()
    {
        Start<SpadesView>(GameMode.Spades, players: 4, pause: true);
        Loop.Step(2);
        Press("menu");
        Loop.Step(0.5);
        Press("Pause");
        Loop.Step(1);
        var (pause, seat) = (Assert.Single(Seen<GamePausedOverlay>()), Seen<PlayerUI>().Single(seat => seat.PlayerID == 1));
        Loop.Pointer.Tap(seat);
        Loop.Step(1);
        Assert.True(seat.RadialMenu.IsOpen);

        // The first tap on the overlay only closes the seat's menu. It takes a second one to start
        // the count that ends the pause.
        Loop.Pointer.Tap(pause);
        Loop.Step(1);
        Assert.Equal((false, false), (seat.RadialMenu.IsOpen, pause.IsCounting));
        Loop.Pointer.Tap(pause);
        Loop.Step(0.1);
        Assert.True(pause.IsCounting);
    }

    [Fact]
    public void No_key_leads_past_a_pause()
    {
        Start<SpadesView>(GameMode.Spades, players: 4, pause: true);
        WaitFor(Bid);
        Loop.Step(2);
        Press("menu");
        Loop.Step(0.5);
        Loop.Pointer.Tap(Board![ScoreboardSelection.Pause]);
        Loop.Step(1);
        Assert.Single(Seen<GamePausedOverlay>());

        // Tab and Enter must reach the pause and not the bid buttons behind it. The six presses
        // take 3 seconds and one more follows, which is less than the count of five, so the
        // overlay is still there to be checked.
        for (var i = 0; i < 3; i++)
        {
            Press(Key.Tab);
            Press(Key.Enter);
        }
        Loop.Step(1);
        Assert.NotEmpty(Seen<BidButton>());
        Assert.True(Assert.Single(Seen<GamePausedOverlay>()).IsCounting);
    }

    [Fact]
    public void Computer_players_wait_while_the_menu_hides_the_table()
    {
        Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(3.2);
        Press("menu");
        Loop.Step(20);
        Assert.Empty(Seen<BidButton>());

        // Closing the menu lets the game go on, and the person is then asked for a bid within ten
        // seconds.
        Press(Key.Escape);
        WaitFor(Bid, atMostSeconds: 10);
    }

    [Fact]
    public void The_menu_can_be_used_with_the_keys()
    {
        Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(1);
        Press(Key.Escape);
        // A tap on mere text in the board must neither close it nor keep Enter from closing it
        // afterwards.
        Loop.Pointer.Tap(Board!.Object.Find<Label>()!);
        Press(Key.Enter);
        Assert.Null(Board);

        Press(Key.Escape);
        Press(Key.Tab);
        Assert.Same(Board![ScoreboardSelection.Resume], Loop.Keys.Focus);
        Press(Key.Tab);
        Assert.Same(Board![ScoreboardSelection.Quit], Loop.Keys.Focus);
        Press(Key.Escape);
        Assert.Null(Board);

        // A bid is asked for before the menu.
        WaitFor(Bid);
        Press(Key.Tab);
        // The scene objects are compared, not the components, since the focus may be held by
        // another component of the same button.
        Assert.Same(Seen<BidButton>().First().Object, Loop.Keys.Focus!.Object);
    }

    [Fact]
    public void A_card_that_cant_be_played_says_why()
    {
        var (_, view) = Lay<SpadesView>(GameMode.Spades, players: 4, pause: false);
        var start = new SpadesDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 4 };
        view.PushGame(start.Deal(SpadesRules.CardsToDeal, first: 1, new Random(1)) with { Phase = SpadesPhase.Play, InTurnId = 1 });
        Loop.Step(5);
        // No card has been played yet and the hand holds other suits, so a spade can't be led
        // while the other card can.
        var (spade, other) = (Hand.First(card => card.Card.Suit == CardSuit.Spades), Hand.First(card => card.Card.Suit != CardSuit.Spades));

        Loop.Pointer.Move(InSight(spade));
        // Resting the pointer on the card shows the reason only after a delay: not yet at 0.2
        // seconds, but by 0.7. The press further down shows it within 0.1 seconds.
        Loop.Step(0.2);
        Assert.DoesNotContain("Spades can’t be led before one has been played", Texts);
        Loop.Step(0.5);
        Assert.Contains("Spades can’t be led before one has been played", Texts);

        Loop.Pointer.Move(InSight(other));
        Loop.Step(0.5);
        Assert.DoesNotContain("Spades can’t be led before one has been played", Texts);

        Loop.Pointer.Press(InSight(spade));
        Loop.Step(0.1);
        Assert.Contains("Spades can’t be led before one has been played", Texts);
    }

    [Fact]
    public void A_notice_covers_neither_a_player_nor_the_score_with_the_longest_names()
    {
        Lay<SpadesView>(GameMode.Spades, players: 4, pause: false);
        var size = Seen<ScorePlate>().Single().Object.Get<LayoutItem>()!;
        // Forces the plate to its greatest width, which is what the longest names could take up.
        size.MinWidth = size.MaxWidth;
        var banner = ViewController.Instance!.OpenView<NotificationView>();
        banner.Show(hideOnPress: false);
        Loop.Step(1);

        var notice = banner.Object.Find<Box>()!.Object.GetWorldRect();
        Assert.True(Loop.Scene.Root.GetWorldRect().Contains(notice.Centre));
        Assert.All(Seen<PlayerUI>().Append<Component>(Seen<ScorePlate>().Single()).SelectMany(part => part.Object.FindAll<Box>()), part =>
        {
            var place = part.Object.GetWorldRect();
            // A part is clear of the notice when it ends before it or begins after it sideways, or
            // when its largest Y is below the notice's smallest. Lying past the notice's largest Y
            // does not count.
            Assert.True(place.Max.X < notice.Min.X || place.Min.X > notice.Max.X || place.Max.Y < notice.Min.Y, $"{place} and {notice}");
        });
    }

    [Fact]
    public void The_bar_above_the_hand_is_never_blank_while_a_trick_is_played()
    {
        PlayUntilTheFirstTurn();
        var bar = Seen<HintBar>().Single();
        for (var frame = 0; frame < 600; frame++)
        {
            // Playing as soon as a card is allowed keeps the tricks going, so the bar is checked
            // in every frame, through the changes between turns as well.
            if (Hand.FirstOrDefault(card => card.Behaviour.Invites) is { } card)
                Loop.Pointer.Tap(InSight(card));
            Loop.Step();
            Assert.True(bar.Visible && bar.Object.Find<Label>()!.Object.Opacity > 0.4f);
        }
    }

    [Fact]
    public void Cards_can_be_played_with_the_keys()
    {
        PlayUntilTheFirstTurn();
        // The list is fixed now, because the query would give other cards once one has been played
        // or the turn has passed.
        var playable = Hand.Where(card => card.Behaviour.Invites).ToList();
        Press(Key.Tab);
        Assert.Same(playable[0], Loop.Keys.Focus);
        Press(Key.Tab);
        // In front of the table, Enter closes the menu, and then the card is at hand again.
        Press(Key.Escape);
        Press(Key.Enter);
        Assert.Equal((null, 13), (Board, Hand.Count()));
        Assert.Same(playable[1], Loop.Keys.Focus);
        Press(Key.Enter);
        Loop.Step(0.5);
        Assert.Equal(Regions.PlayPile, playable[1].Card.Region);
        // The turn is over, so another Enter must not play a second card: 13 less one leaves 12.
        Press(Key.Enter);
        Assert.Equal(12, Hand.Count());
    }

    [Fact]
    public void A_card_in_the_hand_of_the_player_is_put_back_when_the_menu_opens()
    {
        var card = PlayUntilTheFirstTurn();

        Loop.Pointer.Press(InSight(card));
        Loop.Pointer.Move(new(640, 360));
        Loop.Step(0.1);
        Assert.True(card.IsHeld);
        Press(Key.Escape);
        Assert.False(card.IsHeld);
        // The button is let go over the middle of the table, where a held card would be played.
        // The menu has already taken the card out of the player's hand, so nothing may happen.
        Loop.Pointer.Release(new(640, 360));
        Press(Key.Escape);

        Assert.Contains(card, Hand);
    }

    [Fact]
    public void A_double_click_opens_the_menu_and_another_one_beside_it_closes_it_without_playing_a_card()
    {
        var card = PlayUntilTheFirstTurn();

        DoubleClick(FindButton("menu")!.Object.WorldPosition);
        Assert.NotNull(Board);
        // The first tap closes the menu and the second lands on a card that could be played. It
        // belongs to the same double click and must not play it.
        DoubleClick(InSight(card));
        Assert.Null(Board);

        Assert.Contains(card, Hand);

        // The quarter of a second between the taps gives the table time to react to the first one
        // before the second arrives.
        void DoubleClick(Vector2 place)
        {
            Loop.Pointer.Tap(place);
            Loop.Step(0.25);
            Loop.Pointer.Tap(place);
            Loop.Step(0.5);
        }
    }

    [Fact]
    public void An_open_menu_gives_way_to_the_score_which_stays_until_the_player_goes_on()
    {
        Start<SpadesView>(GameMode.Spades, players: 4);
        // Bids and plays through the first round until the banner appears. The menu is then opened
        // just before the score takes its place.
        PlayUntil(() => Seen<ExclamationText>().Any(banner => banner.IsShowing), Bid);
        Loop.Step(0.5);
        Press("menu");
        Loop.Step(3);
        Assert.Contains("Round 1 is over", TextsOf(Board!));

        // Escape closes an ordinary menu, but not the score of a round.
        Press(Key.Escape);
        Assert.Contains("Round 1 is over", TextsOf(Board!));

        // A tap beside the board.
        Loop.Pointer.Tap(new Vector2(640, 30));
        WaitFor(Bid);
        Assert.Null(Board);
    }

    [Fact]
    public void When_the_time_for_the_score_is_up_the_button_says_so()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(1);
        // The call isn't awaited, because its delay of 3 seconds only passes while this test steps
        // the clock. After 2 seconds nothing may have been told, after 4 it must have been.
        view.Object.Find<CoreScoreboard>()!.ShowEndRoundScoreboard(1, ct => Clock.FrameDelay(3, ct), () => Told.Add("seen")).Forget();
        Loop.Step(2);
        Assert.Empty(Told);
        Loop.Step(2);

        Assert.Equal(["seen"], Told);
        Assert.NotNull(FindButton("Time is up: going on…"));
    }

    [Fact]
    public void A_game_against_computer_players_is_left_without_a_question()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4);
        Loop.Step(1);
        Press("menu");
        Loop.Step(0.5);
        Loop.Pointer.Tap(Board![ScoreboardSelection.Quit]);
        Loop.Step(1);

        // The game has ended one second after the tap on Quit with no further press, so no dialog
        // stood in between. Leaving is recorded as a loss.
        Assert.True(Play.IsCompletedSuccessfully);
        Assert.False(view.Exists());
        Assert.Equal(["SPADES disconnected loss"], Results);
    }

    [Fact]
    public void A_table_that_is_closed_is_left()
    {
        Start<SpadesView>(GameMode.Spades, players: 4).View.Close();
        Loop.Step(1);

        Assert.True(Play.IsCompletedSuccessfully);
        Assert.Equal(["SPADES disconnected loss"], Results);
    }

    [Fact]
    public void A_finished_game_ends_with_its_table_also_when_nobody_leaves_it()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4, new GameRuleSetting(GameRules.QuickGames, "True"));

        PlayToTheEnd(() =>
        {
            // Closes the table once the banner is up, in place of a player leaving it. Up to then
            // the function only supplies the bid.
            if (Seen<ExclamationText>().Any(banner => banner.IsShowing))
                view.View.Close();
            return Bid();
        });

        Assert.Equal(["disconnect"], Network.Asked);
    }

    [Fact]
    public void The_first_failure_is_told_and_ends_the_game()
    {
        var view = Start<SpadesView>(GameMode.Spades, players: 4);
        view.ServerStatusDisplay.NotifyNetworkError(NetworkErrorType.Choked);
        // The second failure must not replace the first message, nor wait behind it: one dialog is
        // open now, and none is left after it has been confirmed.
        view.ServerStatusDisplay.NotifyNetworkError(NetworkErrorType.AfkKick);
        Loop.Step(1);

        var dialog = Assert.Single(Seen<Nimbrel.Views.Dialogs.DialogView>());
        Assert.Contains("Your connection can’t keep up", TextsOf(dialog));
        Loop.Pointer.Tap(dialog.GetMainButtonWithResult(Nimbrel.Views.Dialogs.DialogResult.Ok)!);
        Loop.Step(1);

        Assert.True(Play.IsCompletedSuccessfully);
        Assert.Empty(Seen<Nimbrel.Views.Dialogs.DialogView>());
    }

    /// <summary>Plays until it is the player's turn, and answers a card that may be played.</summary>
    private CardVisual PlayUntilTheFirstTurn()
    {
        Start<SpadesView>(GameMode.Spades, players: 4);
        // A card can only be played after the bidding, so the own bid comes first. The last wait
        // ends when some card in the hand invites a move.
        var bid = WaitFor(Bid);
        Loop.Step(0.5);
        Loop.Pointer.Tap(bid);
        var playable = WaitFor(() => Hand.FirstOrDefault(card => card.Behaviour.Invites));
        Loop.Step(1);
        return playable;
    }

    /// <summary>
    /// Takes the fourth bid button, or null as long as fewer than four are shown. That lets it
    /// serve both as a condition to wait for and as the thing to tap.
    /// </summary>
    private SceneObject? Bid() => Seen<BidButton>().ElementAtOrDefault(3)?.Object;

    /// <summary>
    /// Half a second passes after every key, which tests with exact timing have to count in.
    /// </summary>
    private void Press(Key key)
    {
        Loop.Keys.Press(key);
        Loop.Keys.Release(key);
        Loop.Step(0.5);
    }
}
