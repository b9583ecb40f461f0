/*
 * Tests how cards on the table react to the pointer and to new states, often to both at once. Show
 * brings a state to rest, while a direct call of VisualiseCards leaves the cards in motion, which
 * the tests of running movements need. A released card produces a CardTransaction in Played, but
 * the card belongs in its new region only once a state says so. Time passes only in Loop.Step, so
 * limits for taps and double clicks can be tested exactly.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Tests;

public sealed class VisualizerTests : TableTest
{
    [Fact]
    public void A_card_that_is_let_go_beside_all_regions_returns_to_its_place_in_the_hand()
    {
        Show(HandOf(5));
        // The order is compared as well, since a card could return to the right place but lie
        // above its neighbours.
        var (place, order) = (PlaceOf(2), Visual(2).Object.Order);

        Drag(2, Nowhere);
        Assert.Equal(Nowhere, PlaceOf(2));
        Loop.Pointer.Release(Nowhere);
        Loop.Step(1);

        Assert.Equal((place, order), (PlaceOf(2), Visual(2).Object.Order));
        Assert.Empty(Played);
    }

    [Fact]
    public void The_others_close_up_while_a_card_is_held()
    {
        Show(HandOf(3));
        var (middle, _) = (PlaceOf(1), PlaceOf(2));

        Drag(0, Nowhere);
        Loop.Step(1);

        // Card 1 was in the middle of three. With card 0 gone it is the left one of two, so it
        // must move to the left.
        Assert.True(PlaceOf(1).X < middle.X);
    }

    [Fact]
    public void A_drop_is_one_move_and_the_card_waits_there_for_the_answer()
    {
        Show(HandOf(5));

        Drag(2, InBoth);
        Loop.Pointer.Release(InBoth);
        Loop.Step(1);

        // InBoth also lies in the corner, yet exactly one move may come out, and it goes to the
        // pile.
        Assert.Equal([new CardTransaction(2, Hand, Pile)], Played);
        Assert.Equal(InBoth, PlaceOf(2));

        // The state still has card 2 in the hand, which refuses the move. The hand reaches up to y
        // = 180, so a place below 200 means that the card is back.
        Show(HandOf(5));
        Assert.True(PlaceOf(2).Y < 200);
    }

    [Fact]
    public void A_refused_card_flies_back_above_all_that_lie_still()
    {
        Show(HandOf(3));
        Drag(2, InBoth);
        Loop.Pointer.Release(InBoth);
        // Show would wait until the card has landed; the raised order can be seen only while it
        // flies.
        Table.VisualiseCards(HandOf(3));
        Assert.True(Visual(2).Object.Order > 100);
        Loop.Step(1);
        Assert.Equal(Visual(1).Object.Order + 1, Visual(2).Object.Order);
    }

    [Fact]
    public void A_dropped_card_returns_at_once_if_no_game_handles_the_move()
    {
        Show(HandOf(5));
        var place = PlaceOf(2);
        // Without a handler no state will ever answer the move, so the card has to return by
        // itself.
        Table.OnCardPlayedByPlayer -= Played.Add;

        Drag(2, InPile);
        Loop.Pointer.Release(InPile);
        Loop.Step(1);

        Assert.Equal(place, PlaceOf(2));
    }

    [Fact]
    public void A_state_that_comes_during_a_drag_leaves_the_card_in_the_hand_of_the_player()
    {
        Show(HandOf(3));
        Drag(1, Nowhere);

        // The state puts the held card into the pile. Its picture stays at the pointer until the
        // release, and only then goes where the state wants it.
        Show(Card(0, Hand), Card(1, Pile), Card(2, Hand));
        Assert.Equal(Nowhere, PlaceOf(1));

        Loop.Pointer.Release(Nowhere);
        Loop.Step(1);
        Assert.Equal(Pile, Visual(1).Region);
    }

    [Fact]
    public void A_card_that_the_game_moves_leaves_the_hand_of_the_player()
    {
        Show(HandOf(3));
        Drag(1, Nowhere);

        // An animation from outside ends the drag: the later move and release of the pointer must
        // neither pull the card along nor play it.
        Visual(1).AnimateCard(new(InPile, Angle: 0, Scale: 1, Order: 0));
        Loop.Step(0.1);
        Loop.Pointer.Move(InBoth);
        Loop.Pointer.Release(InBoth);
        Loop.Step(1);

        Assert.Equal(InPile, PlaceOf(1));
        Assert.Empty(Played);
    }

    [Fact]
    public void A_held_card_goes_back_as_soon_as_something_opens_in_front()
    {
        Show(HandOf(5));
        var place = PlaceOf(2);

        Drag(2, InPile);
        // The card has to be back while the pointer is still down, so the release over the pile
        // finds nothing to play.
        Open();
        Assert.Equal(place, PlaceOf(2));
        Loop.Pointer.Release(InPile);
        Loop.Step(1);

        Assert.Equal(place, PlaceOf(2));
        Assert.Empty(Played);
    }

    [Fact]
    public void A_held_card_goes_back_if_a_finger_presses_beside_the_mouse()
    {
        Show(HandOf(5));
        var place = PlaceOf(2);

        Drag(2, InPile);
        // A second press without a release in between stands for another pointer, and it ends the
        // drag of the first.
        Loop.Pointer.Press(InPile);
        Loop.Pointer.Release(InPile);
        Loop.Step(1);

        Assert.Equal(place, PlaceOf(2));
    }

    [Fact]
    public void A_press_does_not_count_if_something_opens_in_front()
    {
        Behaviour = card => new TapCardBehaviour(Pile);
        Show(HandOf(1));

        Loop.Pointer.Press(PlaceOf(0));
        // The 0.1 seconds would still pass for a tap, so only the blocker can be the reason that
        // nothing is played.
        Open(seconds: 0.1);
        Loop.Pointer.Release(PlaceOf(0));

        Assert.Empty(Played);
    }

    [Fact]
    public void A_card_that_was_held_while_the_turn_began_looks_like_the_others_once_it_is_back()
    {
        Show(HandOf(3));
        Drag(1, Nowhere);
        // The new behaviour arrives while card 1 is held. After the release the card must have it
        // too, without waiting for a further state.
        Behaviour = _ => new DisabledBehaviour();
        Show(HandOf(3));
        Loop.Pointer.Release(Nowhere);

        Assert.All(HandOf(3), card => Assert.False(Visual(card.ID).Behaviour.IsPlayable));
    }

    [Theory]
    [InlineData(0.4, true)]
    [InlineData(0.6, false)]
    public void Only_a_short_press_is_a_tap(double seconds, bool isTap)
    {
        // The limit for a tap lies between the two tested lengths: 0.4 seconds still plays the
        // card, 0.6 doesn't.
        Behaviour = card => new TapCardBehaviour(Pile);
        Show(HandOf(1));

        Loop.Pointer.Press(PlaceOf(0));
        Loop.Step(seconds);
        // A new state during the press doesn't change what the press does.
        Table.VisualiseCards(HandOf(1));
        Loop.Pointer.Release(PlaceOf(0));

        Assert.Equal(isTap ? [new CardTransaction(0, Hand, Pile)] : [], Played);
    }

    [Fact]
    public void A_moving_card_can_be_pressed_at_its_new_place_and_no_longer_at_the_old_one()
    {
        Behaviour = card => new TapCardBehaviour(Corner);
        Show(Card(0, Pile));
        var before = PlaceOf(0);
        // No step follows, so the card is still drawn at the pile while it already belongs to the
        // hand. Presses have to go by the target, and the move starts from Hand.
        Table.VisualiseCards([Card(0, Hand)]);

        Loop.Pointer.Tap(before);
        Assert.Empty(Played);
        Loop.Pointer.Tap(Table.GetPosOfRegion(Hand));
        Assert.Equal([new CardTransaction(0, Hand, Corner)], Played);
    }

    [Theory]
    [InlineData(0.1, true, 1)]
    [InlineData(0.3, true, 2)]
    [InlineData(0.1, false, 2)]
    public void A_double_click_plays_one_open_card_or_draws_two_hidden_ones(double seconds, bool known, int taps)
    {
        Behaviour = card => new TapCardBehaviour(Hand);
        Show(Card(0, Pile, known: known), Card(1, Pile, known: known));
        var place = PlaceOf(1);

        Loop.Pointer.Tap(place);
        // The first tap takes card 1 away, so the second one at the same place hits card 0. For
        // open cards that is ignored after 0.1 seconds but counts after 0.3; hidden cards may be
        // drawn that fast.
        Table.VisualiseCards([Card(0, Pile, known: known), Card(1, Hand)]);
        Loop.Step(seconds);
        Loop.Pointer.Tap(place);

        Assert.Equal(taps, Played.Count);
    }

    [Fact]
    public void A_second_press_is_timed_by_itself()
    {
        Behaviour = card => new TapCardBehaviour(Pile);
        Show(HandOf(1));

        Loop.Pointer.Tap(PlaceOf(0));
        Loop.Step(0.4);
        Loop.Pointer.Press(PlaceOf(0));
        // Counted from the first press this would be 0.8 seconds and too long for a tap; counted
        // from its own press it is 0.4.
        Loop.Step(0.4);
        Loop.Pointer.Release(PlaceOf(0));

        Assert.Equal(2, Played.Count);
    }

    [Fact]
    public void A_short_drag_is_no_tap()
    {
        Behaviour = card => new TapCardBehaviour(Pile);
        Show(HandOf(1));

        // The press lasts just 0.1 seconds, so it is the distance and not the time that rules out
        // a tap.
        Drag(0, Nowhere);
        Loop.Pointer.Release(Nowhere);

        Assert.Empty(Played);
    }

    [Fact]
    public void A_tap_where_regions_overlap_moves_the_card_from_its_own_one()
    {
        // A further corner region with the rectangle of the pile goes to the front. The place of
        // the card then lies in both regions, and the move must name the corner, where the card
        // belongs.
        Regions = [Regions[1] with { Rect = Regions[0].Rect }, .. Regions];
        Behaviour = card => new TapCardBehaviour(Hand);
        Show(Card(0, Corner));

        Loop.Pointer.Tap(PlaceOf(0));

        Assert.Equal([new(0, Corner, Hand)], Played);
    }

    [Fact]
    public void Carried_cards_follow_and_find_back_into_their_order()
    {
        // Card 0 carries the other two. The behaviour looks them up while the state is being
        // shown, so their visuals must exist by the time it is asked for.
        Behaviour = card => card.Card.ID == 0 ? new BasicCardBehaviour(Visual(1), Visual(2)) : new IgnoreBehaviour();
        Regions =
        [
            new("hand", RegionData.Between(0.2f, 0, 0.8f, 0.5f), new TableauLayout(OpenStrip: 0.3f, HiddenStrip: 0)),
        ];
        Show(HandOf(3));
        int[] Orders() => [.. Enumerable.Range(0, 3).Select(id => Visual(id).Object.Order)];
        var orders = Orders();

        // Only the visible strip of a covered card can be pressed.
        Loop.Pointer.Press(PlaceOf(0) + new Vector2(0, 80));
        Loop.Pointer.Move(Nowhere);
        Loop.Step(0.2);
        var held = Orders();
        // The carried cards lie directly above each other in the order in which they were given,
        // with nothing between them.
        Assert.Equal([held[0], held[0] + 1, held[0] + 2], held);
        // Carried cards hang 0.2 of the card height apart: 0.2 × 180 = 36, each further down than
        // the one before.
        Assert.Equal(-0.2f * 180, PlaceOf(2).Y - PlaceOf(1).Y, 0.01f);

        Loop.Pointer.Release(Nowhere);
        Loop.Step(1);
        Assert.Equal(orders, Orders());
    }

    [Fact]
    public void Cards_never_jump_when_states_follow_each_other()
    {
        Show(HandOf(6));
        var before = Enumerable.Range(0, 6).Select(PlaceOf).ToArray();
        for (var frame = 0; frame < 90; frame++)
        {
            // Frame 0 sends only card 0 to the pile, frame 7 sends all six as every id is at most
            // 7, and frame 20 repeats that state while cards may still be on their way.
            if (frame is 0 or 7 or 20)
                Table.VisualiseCards(HandOf(6).Select(card => card.ID <= frame ? card.ToRegion(Pile) : card));
            Loop.Step();
            for (var id = 0; id < 6; id++)
            {
                // Hand and pile are roughly 380 apart, so a card that skipped its animation would
                // exceed 60 in one frame.
                Assert.True(Vector2.Distance(before[id], PlaceOf(id)) < 60, $"Card {id} jumped in frame {frame}.");
                before[id] = PlaceOf(id);
            }
        }
        Assert.All(Enumerable.Range(0, 6), id => Assert.Equal(Pile, Visual(id).Region));
    }

    [Fact]
    public void Nothing_moves_when_a_state_changes_nothing_and_a_table_at_rest_is_not_drawn()
    {
        Show(HandOf(6));
        Table.VisualiseCards(HandOf(6));

        // A repeated state must not start animations, even ones that lead to the same place, since
        // running tweens would keep the table drawing.
        Assert.Equal(0, Loop.Tweens.Count);
        Loop.NeedsDrawing = false;
        Loop.Step(1);
        Assert.False(Loop.NeedsDrawing);
    }

    [Fact]
    public void Cards_settle_anew_when_the_window_has_another_size()
    {
        Show(HandOf(2));
        Assert.Equal(180, Visual(0).Size.Y);
        Loop.Scene.Root.Size = new(1600, 900);
        Loop.Step(1);

        // The hand spans 0.2 to 0.8 of the width, so its cards are centred at half of it. Their
        // height follows the window: 180 × 900 / 720 = 225.
        Assert.Equal(1600 / 2, (PlaceOf(0).X + PlaceOf(1).X) / 2, 0.1f);
        Assert.Equal(225, Visual(0).Size.Y);
    }

    [Fact]
    public void Equal_cards_keep_their_order()
    {
        // All cards share one LastPlayedOrder, so the order in which they are given, 29 down to 0,
        // must decide. Thirty cards are enough to expose an unstable sort, which may leave a short
        // list in order by chance.
        Show(Enumerable.Range(0, 30).Select(id => Card(29 - id, Hand) with { LastPlayedOrder = 0 }));

        var fromLeft = Enumerable.Range(0, 30).OrderBy(id => PlaceOf(id).X);
        Assert.Equal(Enumerable.Range(0, 30).Reverse(), fromLeft);
    }

    /// <summary>
    /// The blocker covers the whole scene and is not removed again. The loop has to step for it to
    /// take effect on a press that is already held.
    /// </summary>
    private void Open(double seconds = 1)
    {
        new SceneObject("menu", Loop.Scene.Root).Fill().Add(new PressBlocker());
        Loop.Step(seconds);
    }
}
