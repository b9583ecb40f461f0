/*
 * Tests the Solitaire table in two ways. Show lays out a state, often written as text, and pushes
 * it to the view through a GameClient, while the test's server object collects what the player's
 * taps, drags, keys and buttons send back. The last two tests start a real offline game through
 * the base class instead, and one of them goes on until a deal is won. Time moves on with
 * Loop.Step, so the tests can also check how long cards rest and when they set off.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Solitaire;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class SolitaireAtTheTableTests : PlayedGameTest
{
    private readonly Server<SolitaireData> server = new();
    private GameClient<SolitaireData>? seat;

    /// <summary>
    /// Writes each recorded state in the notation that SolitaireTable.Read takes. Pile 1 is the
    /// stock, 2 the drawn cards, 3 the first foundation and 7 to 13 the tableau; lower case means
    /// face down, and empty piles are left out. "7 3D, 8 4S" becomes "8 4S 3D" once the three lies
    /// on the four.
    /// </summary>
    private IEnumerable<string> Answers => server.Answers.Select(answer => answer.Answer.Write());

    private Visualizer Cards => Assert.Single(Seen<Visualizer>());

    /// <summary>
    /// The cases cover a move within the tableau, one to a foundation, one from a black five to the
    /// other, a card taken back from a foundation, a drawn card, a face-down card that is turned
    /// over, and a draw. In the last case three of the four cards are drawn and 5C stays in the
    /// stock.
    /// </summary>
    [Theory]
    [InlineData("7 3D, 8 4S", "3D", "8 4S 3D")]
    [InlineData("7 2D AS, 8 3C", "AS", "3 AS, 7 2D, 8 3C")]
    [InlineData("7 5S 4D, 8 5C, 9 3S", "4D", "7 5S, 8 5C 4D, 9 3S")]
    [InlineData("3 AS 2S, 7 3D", "2S", "3 AS, 7 3D 2S")]
    [InlineData("2 9C 3D, 7 4S", "3D", "2 9C, 7 4S 3D")]
    [InlineData("7 3S kd", "KD", "7 3S KD")]
    [InlineData("1 2c 3c 4c 5c", "5C", "1 5c, 2 2C 3C 4C")]
    public void A_tap_sends_a_card_where_it_should_go(string table, string card, string after)
    {
        Show(table);
        Tap(card);
        Assert.Equal([after], Answers);
    }

    /// <summary>
    /// The cards fail for different reasons: the queen finds no king on another pile, the king lies
    /// face down under the two, and the three is covered by the nine.
    /// </summary>
    [Theory]
    [InlineData("7 ks QD, 8 5S", "QD")]
    [InlineData("7 kd 2S, 8 3D", "KD")]
    [InlineData("2 3D 9C, 7 4S", "3D")]
    public void A_tap_on_a_card_that_can_go_nowhere_does_nothing(string table, string card)
    {
        Show(table);
        Tap(card);
        Assert.Empty(server.Answers);
    }

    [Fact]
    public void A_drag_carries_a_run()
    {
        Show("7 QD JS TD, 8 KS");
        // Drag leaves the pointer pressed, so the check below sees the run while it is carried.
        // The ten must move along although the queen was taken.
        Drag("QD", to: "KS");
        Assert.True(Visual("TD").IsHeld);

        Loop.Pointer.Release(PlaceOf("KS"));
        Loop.Step(1);
        Assert.Equal(["8 KS QD JS TD"], Answers);
    }

    /// <summary>The pointer may be beside the pile, still above the card's own pile, or even outside the table, if the card lies on the pile.</summary>
    [Theory]
    [InlineData("7 4S, 8 3D", "3D", "4S", 45, 0, 40, 0, "7 4S 3D")]
    [InlineData("7 4S, 8 3D", "3D", "4S", -45, 0, -40, 0, "7 4S 3D")]
    [InlineData("12 3D, 13 4S", "3D", "4S", 45, 0, 40, 0, "13 4S 3D")]
    [InlineData("3 AS, 9 2S", "2S", "AS", 0, -65, 0, -40, "3 AS 2S")]
    public void A_card_taken_by_its_edge_goes_to_the_pile_that_it_is_dropped_on(
        string table, string card, string target, int takenX, int takenY, int missedX, int missedY, string after)
    {
        Show(table);
        var (taken, missed) = (new Vector2(takenX, takenY), new Vector2(missedX, missedY));
        // Takes the card beside its centre and drops it beside the target. In the first case the
        // pointer ends 45 + 40 = 85 to the side of the four, while the centre of the card is 40
        // off, so the drop must be judged by the card and not by the pointer.
        Loop.Pointer.Press(Visual(card).Object.WorldPosition + taken);
        Loop.Pointer.Move(Visual(target).Object.WorldPosition + taken + missed);
        Loop.Pointer.Release(Loop.Pointer.Position);
        Loop.Step(0.1);
        Assert.Equal([after], Answers);
    }

    [Fact]
    public void A_wrong_drop_goes_back_and_the_cards_rest_for_half_a_second()
    {
        Show("7 3D, 8 9S, 9 4S");
        var place = PlaceOf("3D");
        Drag("3D", to: "9S");
        Loop.Pointer.Release(PlaceOf("9S"));
        Loop.Step(0.3);
        // This tap comes 0.3 seconds after the drop and has to be ignored. Half a second later the
        // card is back in its place and can be tapped again.
        Tap("3D", seconds: 0.1);
        Assert.Empty(server.Answers);

        Loop.Step(0.5);
        Assert.Equal(place, PlaceOf("3D"));
        Tap("3D");
        Assert.Equal(["8 9S, 9 4S 3D"], Answers);
    }

    [Fact]
    public void The_table_shows_a_move_before_the_game_has_answered()
    {
        Show("7 3D, 8 4S");
        // The test pushes no new state after the tap, so a card that is in line with 4S after 0.7
        // seconds was moved by the table itself.
        Tap("3D", seconds: 0.1);
        Loop.Step(0.6);
        Assert.Equal(PlaceOf("4S").X, PlaceOf("3D").X);
    }

    [Fact]
    public void A_card_arrives_at_its_place_while_the_window_changes_its_size()
    {
        Show("7 3D, 8 4S");
        Tap("3D", seconds: 0.1);
        // The size changes from frame to frame, so the place that the card flies to moves as well.
        // Frame 59 is odd, which leaves the window at 1280 by 720.
        for (var frame = 0; frame < 60; frame++)
        {
            Loop.Scene.Root.Size = frame % 2 == 0 ? new(1600, 900) : new(1280, 720);
            Loop.Step();
        }
        Assert.Equal(PlaceOf("4S").X, PlaceOf("3D").X);
    }

    [Theory]
    [InlineData(Key.U, Modifiers.None, true)]
    [InlineData(Key.Z, Modifiers.Control, true)]
    [InlineData(Key.Z, Modifiers.None, false)]
    public void A_key_takes_the_last_move_back(Key key, Modifiers modifiers, bool undoes)
    {
        Show(SolitaireTable.Read("7 3D, 8 4S").PlayCard(CardNames.Id("3D"), TableauPiles[1]));
        Loop.Keys.Press(key, modifiers);
        Loop.Step(0.1);
        Assert.Equal(undoes ? ["7 3D, 8 4S"] : [], Answers);
    }

    [Fact]
    public void Behind_the_menu_a_key_takes_nothing_back()
    {
        Show(SolitaireTable.Read("7 3D, 8 4S").PlayCard(CardNames.Id("3D"), TableauPiles[1]));
        Press("menu");
        Loop.Step(0.5);
        Loop.Keys.Press(Key.Z, Modifiers.Control);
        Press("Continue");
        Loop.Step(1);
        Assert.Empty(server.Answers);
    }

    [Fact]
    public void There_is_nothing_to_take_back_before_the_first_move()
    {
        Show("7 3D, 8 4S");
        // Neither press may send anything or leave the table waiting for an answer. The single
        // entry at the end shows that the tap on 3D still works and is all that was sent.
        Press("Undo");
        Loop.Step(0.1);
        Press("Undo");
        Loop.Step(0.1);
        Show("7 3D, 8 4S");
        Tap("3D");
        Assert.Equal(["8 4S 3D"], Answers);
    }

    [Fact]
    public void The_empty_stock_turns_the_drawn_cards_over()
    {
        Show("2 9C 3D");
        Loop.Pointer.Tap(Cards.GetPosOfRegion(StockPile));
        Loop.Step(0.1);
        Assert.Equal(["1 9c 3d"], Answers);
    }

    [Fact]
    public void A_hint_lights_up_the_card_for_two_seconds_and_the_game_goes_on()
    {
        Show(SolitaireTable.Read("7 ks 3D, 8 4S, 9 9C") with { MoveHistory = [SolitaireMove.Draw] });
        Press("Hint");
        Assert.True(Visual("3D").Highlighted);
        Loop.Step(2);
        Assert.False(Visual("3D").Highlighted);

        Press("Hint");
        // Tap lets one second pass, less than the two that a hint lasts, so it is the move that
        // puts the light out.
        Tap("3D");
        Assert.False(Visual("3D").Highlighted);
        Assert.Equal(["7 ks, 8 4S 3D, 9 9C"], Answers);
    }

    /// <summary>The three of diamonds would help. It is the last of three cards that are drawn together, and another one lies above it.</summary>
    [Theory]
    [InlineData("1 9c 9h 3d 9s, 7 4S")]
    [InlineData("2 9C 9H 3D 9S, 7 4S")]
    public void A_hint_for_a_covered_card_lights_up_the_pile_to_draw_from(string table)
    {
        // In the first case the way to 3D leads through the stock, in the second through turning
        // over the drawn cards. Both times 9S, the last card of the pile, is lit instead of 3D
        // itself.
        Show(SolitaireTable.Read(table) with { MoveHistory = [SolitaireMove.Draw] });
        Press("Hint");
        Assert.Equal(["9S"], Seen<CardVisual>().Where(card => card.Highlighted).Select(card => CardNames.Name(card.Card)));
    }

    [Fact]
    public void Tab_stops_once_at_the_stock_and_Enter_draws()
    {
        Show("1 2c 3c 4c 5c");
        Assert.Single(Seen<CardVisual>(), card => card.CanTakeFocus);
        Assert.Single(Seen<CardVisual>(), card => card.CanTakeFocus).KeyPressed(Key.Enter, Modifiers.None);
        Loop.Step(0.1);
        Assert.Equal(["1 5c, 2 2C 3C 4C"], Answers);
    }

    [Fact]
    public void The_finish_is_offered_beside_the_cards_until_there_is_an_answer()
    {
        var table = SolitaireTable.Read("7 AS, 8 2S, 13 3S") with { CanAutoComplete = true };
        Show(table);
        var question = Assert.Single(Seen<AskBoolDialog>()).Object;
        // A card's position is its centre, so half a width is added to get its right edge. 3S lies
        // on the last pile, 13, and would be the first to disappear under the question.
        var (left, width) = (question.ToWorld(question.Area.Min).X, Visual("3S").Size.X);
        Assert.All(Seen<CardVisual>(), card => Assert.True(card.Object.WorldPosition.X + (width / 2) < left));

        Tap("AS");
        Assert.Equal(["3 AS, 8 2S, 13 3S"], Answers);
        Assert.NotNull(FindButton("Automatic"));

        Show(table with { CanAutoComplete = false });
        Assert.Null(FindButton("Automatic"));
        Show(table);
        Press("Manually");
        Loop.Step(0.5);
        Assert.Null(FindButton("Automatic"));

        // StartGame makes the table forget that the player chose Manually, so the same state
        // brings the offer back.
        seat!.PushAction(GameActions.StartGame);
        Show(table);
        Press("Automatic");
        Loop.Step(3);
        Assert.True(server.Answers[^1].Answer.HasWon());
    }

    [Fact]
    public void A_player_who_is_stuck_is_offered_a_new_game()
    {
        var stuck = SolitaireTable.Read("7 9C, 8 9S");
        Show(stuck);
        Assert.Null(FindButton("Restart"));

        Show(stuck with { RoundsWithoutPlayedCards = 2 });
        Press("Restart");
        Loop.Step(3);
        Assert.True(Assert.Single(server.Answers).Answer.HasRequestedPlayerReset);
    }

    [Fact]
    public void The_offer_of_a_new_game_waits_until_it_is_answered_or_a_move_helps()
    {
        var stuck = SolitaireTable.Read("7 9C, 8 9S") with { RoundsWithoutPlayedCards = 2 };
        Show(stuck with { Config = new SolitaireRuleConfig(EnableTools: false) });
        Assert.Null(FindButton("Keep trying"));
        Show(stuck);
        // A count that falls back to 0 doesn't withdraw an open offer. A table with a helpful move
        // does: in the next one the ace can go to a foundation.
        Show(stuck with { RoundsWithoutPlayedCards = 0 });
        Assert.NotNull(FindButton("Keep trying"));
        Show("7 AS, 8 9S");
        Assert.Null(FindButton("Keep trying"));

        Show(stuck);
        Press("Keep trying");
        Loop.Step(1);
        Show(stuck);
        Assert.Null(FindButton("Keep trying"));
        Assert.Empty(server.Answers);
    }

    [Fact]
    public void The_menu_offers_another_deal_and_asks_about_one_that_has_begun()
    {
        // One card on a foundation makes this a deal that has begun, worth 10 points, so the menu
        // asks first. The fresh table further down is given up without a question.
        var begun = SolitaireTable.Read("7 AS, 8 9S").PlayCard(CardNames.Id("AS"), FoundationPiles[0]);
        Show(begun);
        ChooseNewGame();
        Assert.Contains("This one ends here with 10 points. You can’t come back to it.", Texts);
        Loop.Keys.Press(Key.U);
        Press("No");
        Loop.Step(3);
        Assert.Empty(server.Answers);

        ChooseNewGame();
        Press("Yes");
        Loop.Step(3);
        Assert.True(Assert.Single(server.Answers).Answer.HasRequestedPlayerReset);

        Show("7 AS, 8 9S");
        ChooseNewGame();
        Loop.Step(3);
        Assert.Equal(2, server.Answers.Count);

        void ChooseNewGame()
        {
            Press("menu");
            Loop.Step(0.5);
            Press("New game");
            Loop.Step(1);
        }
    }

    [Theory]
    [InlineData("New game", SolitaireFlow.PlayAgain, false)]
    [InlineData("Leave table", GameActions.EndGame, true)]
    public void After_a_won_game_the_player_deals_again_or_leaves(string button, string action, bool leaves)
    {
        Show(SolitaireTable.Read("").AutoComplete() with { Phase = SolitairePhase.End });
        // Begun before the game ends, so that its task can be watched: leaving completes it, while
        // another deal lets it wait on.
        var quit = seat!.SelectQuit(default);
        seat!.PushAction(GameActions.EndGame);
        Loop.Step(5);
        Press(button);
        Loop.Step(0.5);

        Assert.Equal([(1, action)], server.Actions);
        Assert.Equal(leaves, quit.IsCompleted);
        if (leaves)
            return;
        // The cards of the won game lay in a ring, and the outlines of the piles had made room for it.
        Assert.Equal(0, Piles().Opacity);
        seat!.PushAction(GameActions.StartGame);
        Show("3 AS");
        Assert.Equal(Cards.GetPosOfRegion(FoundationPiles[0]), Visual("AS").Object.Position);
        Assert.Equal(1, Piles().Opacity);

        SceneObject Piles() => Seen<Label>().First(label => label.Text == "A").Object.Parent!;
    }

    [Fact]
    public void The_next_deal_shows_neither_the_points_nor_the_ranking_of_the_last()
    {
        var won = SolitaireTable.Read("").AutoComplete() with { Phase = SolitairePhase.End };
        Show(won);
        TellRanking();
        // The won state comes once more after the start and is then replaced by the reset one. The
        // menu must show no points from it.
        seat!.PushAction(GameActions.StartGame);
        Show(won);
        Show(won.ResetData());
        Press("menu");
        Loop.Step(0.5);
        Assert.Contains("No points yet. Each card that you play to a foundation brings some.", Texts);
        Assert.DoesNotContain(Texts, text => text.Contains("card played to a foundation"));
        Press("Continue");
        Loop.Step(0.5);

        // The backend was slow, so the ranking of the last deal comes only now.
        TellRanking();
        Show(won);
        seat.PushAction(GameActions.EndGame);
        Loop.Step(5);
        Assert.DoesNotContain(Texts, text => text.Contains("ranking"));

        static void TellRanking() => ViewController.Instance!.GetView<SolitaireView>().UpdateRankings([new("ada", 2, 12.4, 3, true)]);
    }

    [Fact]
    public void Cards_are_dealt_row_by_row_and_then_the_stock()
    {
        var start = SolitaireTable.Read("");
        Show(start with { Phase = SolitairePhase.None });
        var deal = start.Deal(new Random(1)) with { Phase = SolitairePhase.Deal };
        var departures = Departures(deal, seconds: 4);

        // The cards of a row leave 0.1 seconds apart, and the next row starts 0.2 after the last
        // card. The first row has seven cards and runs from 0.0 to 0.6, and the second starts at
        // 0.8 on the second pile. This line checks the first card of the seven rows, the next one
        // the last card. The stock leaves as one at 2.8, while the last rows are still to come.
        Assert.Equal([0.0, 0.8, 1.5, 2.1, 2.6, 3.0, 3.3], TableauPiles.Select((pile, i) => departures[deal.Cards.In(pile)[i].ID]));
        Assert.Equal([0.6, 1.3, 1.9, 2.4, 2.8, 3.1, 3.3], deal.Cards.In(TableauPiles[6]).Select(card => departures[card.ID]));
        Assert.All(deal.Cards.In(StockPile), card => Assert.Equal(2.8, departures[card.ID]));
    }

    [Fact]
    public void Drawn_cards_follow_each_other()
    {
        var before = SolitaireTable.Read("1 2c 3c 4c 5c");
        Show(before);
        var departures = Departures(before.DrawCards(), seconds: 1);
        Assert.Equal([0.0, 0.1, 0.2], CardNames.Ids("2C 3C 4C").Select(id => departures[id]));
    }

    [Fact]
    public void A_game_is_not_lost_by_a_slip_in_the_menu()
    {
        Start<SolitaireView>(GameMode.Solitaire, players: 1);
        Loop.Step(6);
        Press("menu");
        Loop.Step(0.5);
        Press("Leave table");
        Loop.Step(1);
        Assert.False(Play.IsCompleted);

        Press("Yes");
        Loop.RunUntilEnd(Play);
        Assert.Equal(["SOLITAIRE disconnected loss"], Results);
    }

    /// <summary>Plays as fast as a user can: each tap waits only for the card to be playable. New deals follow until a game is won.</summary>
    [Fact]
    public void A_person_plays_until_a_game_is_won()
    {
        Start<SolitaireView>(GameMode.Solitaire, players: 1);
        Loop.Step(6);
        var player = new SolitaireComputerPlayer(new InstantDelay());
        var data = SolitaireTable.Read("");
        for (var moves = 0; Board is null; moves++)
        {
            Assert.True(moves < 5000);
            // The computer player is asked about the cards as the table shows them. The move
            // history can't be read from the cards, so the loop carries it on from answer to
            // answer and clears it after Restart or Automatic.
            data = data with { Cards = new Deck(Seen<CardVisual>().Select(card => card.Card).OrderBy(card => card.ID)) };
            if ((FindButton("Restart") ?? FindButton("Automatic")) is { } answer)
            {
                AnswerAndWait(answer);
                data = data with { MoveHistory = [] };
            }
            else if (!data.HasWon())
            {
                var next = Loop.RunUntilEnd(player.Ask(data, 1, default));
                Make(SolitaireTurn.Read(data, next), data);
                data = data with { MoveHistory = next.MoveHistory };
            }
            Loop.Step(0.15);
        }
        Loop.Step(0.5);
        Press("Leave table");
        Loop.RunUntilEnd(Play);
        Assert.Equal(["SOLITAIRE finished win"], Results);
    }

    private void AnswerAndWait(Button answer)
    {
        Loop.Pointer.Tap(answer);
        Loop.Step(8);
    }

    private void Make(SolitaireTurn turn, SolitaireData data)
    {
        if (turn.Action is SolitaireAction.DrawCards or SolitaireAction.ResetStock)
        {
            Loop.Pointer.Tap(Cards.GetPosOfRegion(StockPile));
            return;
        }
        var card = Visual(turn.CardId);
        // Waits until the card is within 0.01 of its place, so that the tap or drag below doesn't
        // start on a card in flight.
        while (Vector2.Distance(card.Object.Position, card.Place!.Value.Position) > 0.01f)
            Loop.Step();
        // A tap leaves the target to the table, so it serves when the optimal move is the wanted
        // one. Otherwise the card has to be dragged to its pile.
        if (turn.Action == SolitaireAction.Flip || data.GetOptimalMove(turn.CardId) == turn.ToRegion)
        {
            Loop.Pointer.Tap(PlaceOf(card));
            return;
        }
        Loop.Pointer.Press(PlaceOf(card));
        Loop.Pointer.Move(Cards.GetPosOfRegion(turn.ToRegion));
        Loop.Step(0.1);
        Loop.Pointer.Release(Cards.GetPosOfRegion(turn.ToRegion));
    }

    /// <summary>The time at which each card begins to move, in tenths of a second after a state was shown.</summary>
    private Dictionary<int, double> Departures(SolitaireData data, double seconds)
    {
        var places = data.Cards.ToDictionary(card => card.ID, card => Visual(card.ID).Object.Position);
        var departures = new Dictionary<int, double>();
        var start = Clock.Time;
        seat!.PushGame(data);
        while (Clock.Time < start + seconds)
        {
            Loop.Step();
            // TryAdd keeps the first time at which a card is seen away from its old place. The
            // 0.01 makes up for rounding errors: 0.2999 seconds give 2.999, then 3.009, and so 0.3
            // instead of 0.2. A card that doesn't move gets no entry.
            foreach (var (id, place) in places.Where(card => Visual(card.Key).Object.Position != card.Value))
                departures.TryAdd(id, Math.Floor((Clock.Time - start) * 10 + 0.01) / 10);
        }
        return departures;
    }

    /// <summary>Opens a table whose states come from the test.</summary>
    private void Sit()
    {
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.SolitaireHints, FeatureFlagsConstants.SolitaireLoserExclamation]);
        var table = new TableSetup<SolitaireData>(
            SolitaireTable.Read(""),
            new TablePlayers(
                1,
                new Dictionary<uint, AvatarData> { [1] = new("Ada", "Ada", false, 1, null) },
                new Dictionary<uint, PublicProfileAvatar>(),
                new Dictionary<uint, string> { [1] = "ada" }),
            new Dictionary<uint, CardDeck>
            {
                [1] = new(PackagedContent.Backs[CardContentConstants.DefaultBackId], PackagedContent.Fronts[CardContentConstants.DefaultFrontId]),
            },
            []);
        var view = Loop.RunUntilEnd(ViewController.Instance!.Open(() => new SolitaireView(table), default));
        // The client stands between the two ends: states and actions pushed to it reach the view,
        // and the player's answers land in server.
        seat = new GameClient<SolitaireData>(1, new SolitaireDefinition().MustAct, [view], default) { Server = server };
        seat!.PushAction(GameActions.StartGame);
    }

    private void Show(string table) => Show(SolitaireTable.Read(table));

    private void Show(SolitaireData data)
    {
        if (seat is null)
            Sit();
        // A state without a phase but with cards laid out is set to Play, so that texts needn't
        // name a phase. If the cards are still on the deal pile, None is kept, which the test of
        // the deal relies on.
        seat!.PushGame(data.Phase == SolitairePhase.None && data.Cards.Any(card => card.Region != DealPile) ? data with { Phase = SolitairePhase.Play } : data);
        Loop.Step(1);
    }

    private CardVisual Visual(string name) => Visual(CardNames.Id(name));

    private CardVisual Visual(int id) => Cards.GetCardByID(id)!;

    /// <summary>The place of a covered card's visible strip.</summary>
    private static Vector2 PlaceOf(CardVisual card) => card.Object.WorldPosition + new Vector2(0, (card.Size.Y / 2) - 6);

    private Vector2 PlaceOf(string name) => PlaceOf(Visual(name));

    private void Tap(string card, double seconds = 1)
    {
        Loop.Pointer.Tap(PlaceOf(card));
        Loop.Step(seconds);
    }

    /// <summary>
    /// Presses and moves but leaves the pointer down, unlike the Drag of the base class. The caller
    /// has to release it.
    /// </summary>
    private void Drag(string card, string to)
    {
        Loop.Pointer.Press(PlaceOf(card));
        Loop.Pointer.Move(PlaceOf(to));
        Loop.Step(0.1);
    }
}
