/*
 * Plays Hearts at a real table with four seats, by pointer and by keys, and checks what a user
 * would see. The tests start an offline game through the base class, wait in HandToPassFrom until
 * cards can be chosen, and act on that snapshot of the hand while Loop.Step moves the time on. The
 * test of the moon shot pushes a finished round straight into the view, so it needs no played
 * tricks.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class HeartsAtTheTableTests : PlayedGameTest
{
    private Button? PassButton => FindButton("Pass cards");

    [Fact]
    public void A_person_plays_a_whole_game_with_the_pointer()
    {
        // Flags must be filled before Start, because starting the game hands them to FeatureFlags.
        Flags.Add(FeatureFlagsConstants.MockRankingsInOffline);
        var view = Start<HeartsView>(GameMode.Hearts, players: 4, new GameRuleSetting(GameRules.QuickGames, "true"));

        // PlayUntil asks for the pass button before it looks for an inviting card, so the button
        // is pressed as soon as three cards are chosen.
        PlayToTheEnd(() => PassButton?.Object);

        Assert.StartsWith("HEARTS finished", Assert.Single(Results));
        Assert.Contains("in the rankings", TextsOf(view));
    }

    [Fact]
    public void A_player_who_takes_cards_back_passes_the_last_three_chosen()
    {
        Start<HeartsView>(GameMode.Hearts, players: 4);
        var hand = HandToPassFrom();
        // The resting places are noted before the first tap, so that the raised cards can be told
        // from the others by index after the pass.
        var row = Array.ConvertAll(hand, card => card.Place);

        Tap(hand[0]);
        Tap(hand[4]);
        Assert.Null(PassButton);
        Tap(hand[8]);
        Assert.NotNull(PassButton);

        // A fourth card returns to the hand, wherever it is dropped.
        Drag(hand[12], to: new(640, 420));
        Loop.Step(1);
        Assert.Contains(hand[12], Hand);

        // Cards 0, 4 and 8 are chosen here. Without 4 the button goes, and 12 makes the set 0, 8,
        // 12.
        Tap(hand[4]);
        Assert.Null(PassButton);
        Tap(hand[12]);
        Loop.Pointer.Tap(PassButton!);
        Loop.Step(0.2);

        Assert.Equal([hand[0], hand[8], hand[12]], hand.Where(card => card.Region == Regions.Hand(1)));

        // The received cards are raised until the next card is played.
        var received = Hand.Except(hand).ToArray();
        Assert.Equal(3, received.Length);
        Assert.Equal(received, Hand.Where((card, i) => card.Place != row[i]));
        Tap(WaitFor(() => Hand.FirstOrDefault(card => card.Behaviour.Invites)));
        Assert.Equal(Hand.First().Place!.Value.Position.Y, Hand.Last().Place!.Value.Position.Y, tolerance: 0.1);
    }

    [Theory]
    [InlineData(0, 2, 3)]
    [InlineData(1, 2, 12)]
    public void Cards_to_pass_can_be_chosen_with_the_keys(params int[] choice)
    {
        Start<HeartsView>(GameMode.Hearts, players: 4);
        var hand = HandToPassFrom();
        var at = -1;
        // With 0, 2, 3 the keys are Tab, Enter, Tab, Tab, Enter, Tab, Enter, since the focus
        // starts before the first card.
        foreach (var card in choice)
        {
            // Tab goes on to the next card of the hand, whether or not the chosen one has arrived in the middle.
            for (; at != card; at = (at + 1) % hand.Length)
                Press(Key.Tab);
            Assert.Same(hand[card], Loop.Keys.Focus);
            Press(Key.Enter);
        }
        Assert.Equal(choice.Order().Select(card => hand[card]), hand.Except(Hand));
        WaitFor(() => PassButton);
        Press(Key.Tab);
        Assert.Same(PassButton, Loop.Keys.Focus);

        void Press(Key key)
        {
            Loop.Keys.Press(key);
            Loop.Step(0.05);
        }
    }

    [Fact]
    public void A_shot_at_the_moon_is_called_out_and_costs_the_others()
    {
        var view = Start<HeartsView>(GameMode.Hearts, players: 4);
        HandToPassFrom();
        var end = new HeartsData([1, 2, 3, 4], CardUtils.GenerateDeck())
        {
            Phase = HeartsPhase.EndRound,
            PlayedRounds = 1,
            PlayerThatShotMoon = 3,
            TrickScore = new([new(1, 0), new(2, 0), new(3, 26), new(4, 0)]),
            RoundScore = new([new(1, 26), new(2, 26), new(3, 0), new(4, 26)]),
        };
        // Showing the end twice doesn't add the round twice.
        view.PushGame(end);
        view.PushGame(end);
        view.PushAction(GameActions.EndRound);

        Loop.Step(1);
        Assert.Equal(["You 26 points", "Odette 26 points", "Marlowe 0 points", "Ingrid 26 points"], Seen<PlayerUI>().Select(seat => string.Join(' ', TextsOf(seat).Split('\n')[..2])));
        Assert.EndsWith(">Marlowe</color> shot the moon!", TextsOf(Seen<ExclamationText>().Single(text => text.IsShowing)));
        Loop.Step(3);
        Assert.Contains("Round 1\n26\n26\n0\n26\nTotal\n26\n26\n0\n26", TextsOf(Board!));
        // The corner puts the lowest score first, so Marlowe with 0 comes before the three who
        // have 26 and stay in seat order.
        Assert.Equal("Round 1 | to 100 points · lowest wins | You | 26 | Marlowe | 0 | Odette | 26 | Ingrid | 26", string.Join(" | ", Corner));
    }

    /// <summary>
    /// Returns an array, not the live Hand, so the indexes stay valid after cards have left. The
    /// extra second lets the dealt cards come to rest.
    /// </summary>
    private CardVisual[] HandToPassFrom()
    {
        WaitFor(() => Hand.FirstOrDefault(card => card.Behaviour.Invites));
        Loop.Step(1);
        return [.. Hand];
    }

    private void Tap(CardVisual card)
    {
        Loop.Pointer.Tap(InSight(card));
        Loop.Step(0.5);
    }
}
