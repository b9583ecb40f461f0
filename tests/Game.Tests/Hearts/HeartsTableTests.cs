/*
 * Plays offline Hearts at its table, with taps on cards and clicks on buttons, and reads the
 * result from card regions, positions and texts. Create builds the game and Execute starts it; the
 * second test leaves it unstarted and pushes a state to the view itself. Loop.Step lets time pass,
 * so it has to stand between an input and a check that depends on movement or on the flow.
 */
using System.Numerics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Hearts.Table;
using Tavorin.Zorvik.Game.Table;
using Tavorin.Zorvik.Game.Tests.Table;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

public sealed class HeartsTableTests : OfflineGameTest
{
    private static readonly byte Hand = TrickGameData.HandRegion(0), NextHand = TrickGameData.HandRegion(1), Chosen = HeartsData.PassRegion(0);

    [Fact]
    public void Who_thinks_better_of_it_passes_the_last_three_cards()
    {
        _ = Create(GameMode.Hearts, []).Execute(default);
        Loop.Step(6);
        // The array keeps the cards from left to right as they lie now, so later lines still mean
        // the same cards after these have changed regions.
        var hand = Cards.Where(card => card.Region == Hand).OrderBy(card => card.Object.Position.X).ToArray();
        Assert.Equal(13, hand.Length);

        Tap(hand[0]);
        Tap(hand[4]);
        Assert.Null(Find("Pass cards"));
        Tap(hand[8]);
        Assert.NotNull(Find("Pass cards"));

        // A fourth card goes back, wherever it is dropped.
        Loop.Step(1);
        // The place is read only after a second has passed, when movements from the taps should be
        // over, because the card has to return to exactly this point.
        var place = hand[12].Object.Position;
        Loop.Pointer.Press(hand[12].Object.WorldPosition);
        Loop.Pointer.Move(new Vector2(640, 420));
        Loop.Step(0.1);
        Loop.Pointer.Release(new Vector2(640, 420));
        Loop.Step(1);
        Assert.Equal((Hand, place), (hand[12].Region, hand[12].Object.Position));

        // A second tap takes a chosen card back. With two cards left the button goes away.
        Tap(hand[4]);
        Assert.Equal([hand[0], hand[8]], hand.Where(card => card.Region == Chosen));
        Assert.Null(Find("Pass cards"));
        Tap(hand[12]);
        Find("Pass cards")!.Click();
        Loop.Step(0.2);

        // In the first round the cards go to the next seat. The hand has 13 again because three
        // arrive from another player.
        Assert.Equal([hand[0], hand[8], hand[12]], hand.Where(card => card.Region == NextHand));
        Assert.Equal(13, Cards.Count(card => card.Region == Hand));
    }

    [Fact]
    public void A_shot_at_the_moon_is_called_out_and_costs_the_others()
    {
        // The game isn't executed, so the view gets no states but those pushed here.
        Create(GameMode.Hearts, []);
        var view = Loop.Scene.Root.Find<HeartsView>()!;
        var end = new HeartsData([1, 2, 3, 4], CardUtils.GenerateDeck())
        {
            Phase = HeartsPhase.EndRound,
            PlayedRounds = 1,
            PlayerThatShotMoon = 3,
            TrickScore = new([new(1, 0), new(2, 0), new(3, 26), new(4, 0)]),
            RoundScore = new([new(1, 26), new(2, 26), new(3, 0), new(4, 26)]),
        };
        // Seeing the end twice makes no second line.
        view.PushGame(end);
        view.PushGame(end);
        view.PushAction(GameActions.EndRound);

        Loop.Step(1);
        Assert.Contains("Shot the moon!", Texts);
        Loop.Step(3);
        Assert.DoesNotContain("Shot the moon!", Texts);
        // Two rows of a title and four scores make ten texts. A second line for the round would
        // stand among them and break the comparison.
        Assert.Equal(
            ["Round 1", "26", "26", "0", "26", "Total", "26", "26", "0", "26"], Texts.SkipWhile(text => text != "Round 1").Take(10));
    }

    [Fact]
    public void A_whole_game_is_played_with_the_pointer()
    {
        var playing = Create(GameMode.Hearts, [new("quick_games", "true")], FeatureFlagsConstants.MockRankingsInOffline).Execute(default);
        while (!Texts.Contains("The game is over"))
        {
            // Buttons go before cards. A chosen card leaves the hand region, so the next turn of
            // the loop taps another one, until three are chosen and the button appears.
            if ((Find("Pass cards") ?? Find("Continue")) is { } button)
                button.Click();
            else if (Cards.FirstOrDefault(card => card.Region == Hand && card.Behaviour.Invites) is { } card)
                Tap(card);
            Loop.Step(0.25);
        }
        Loop.Step(1);
        Assert.Contains("Winner of the game", Texts);
        Assert.Contains(Texts, text => text.EndsWith("in the rankings"));

        Find("All rounds")!.Click();
        Loop.Step(0.1);
        Assert.Contains("Round 1", Texts);
        Find("Leave table")!.Click();
        Loop.Step(1);
        Network.Disconnect();
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Null(Loop.Scene.Root.Find<GameView<HeartsData>>());
        // The player left with a button, but only after the last round, so the one record says
        // that the game was finished.
        Assert.Equal("finished", Assert.Single(Records).GameEndingMethod);
    }
}
