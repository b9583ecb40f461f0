/*
 * Checks the Gin Rummy table as player 1 sees it: the deal, the sorted hand, the question whether
 * to knock, and the showdown after a round. Apart from one whole game played with the pointer, the
 * tests lay a view, push states built by Table or Ended, and step the loop before they look. Ask
 * gives the decision of the player as a new state. The scoreboard follows a pushed EndRound or
 * EndGame action only after the hands have been shown, so the waiting times matter.
 */
using System.Numerics;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.GinRummy;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class GinRummyAtTheTableTests : PlayedGameTest
{
    /// <summary>
    /// Player 2 deals, so player 1 gets the first packet. The tests work on copies of it.
    /// </summary>
    private static readonly GinRummyData New = new GinRummyDefinition().NewGame([1, 2], Clock.NoLimit) with { DealerId = 2 };

    [Fact]
    public void A_person_plays_a_whole_game_with_the_pointer()
    {
        Start<GinRummyView>(GameMode.GinRummy, players: 2, new GameRuleSetting(GameRules.QuickGames, "True"));

        // An open question comes first. Otherwise the draw pile is offered if its card can be
        // taken, and null means that neither is the case.
        PlayToTheEnd(() => Seen<QuestionPanel>().FirstOrDefault() is { } question
            ? question.Object.FindAll<Button>().First(button => button.IsActive).Object
            : Seen<CardVisual>().FirstOrDefault(card => card.Card.Region == GinRummyRegions.DrawPile && card.Behaviour.Invites)?.Object);

        Assert.StartsWith("GIN_RUMMY finished", Assert.Single(Results));
    }

    [Fact]
    public void Hands_get_packets_in_turn_and_the_open_card_is_turned_last()
    {
        var view = Lay();
        var dealt = New.Deal(new Random(1));
        view.PushGame(New);
        Loop.Step(1);
        view.PushGame(dealt);
        // No step has run since the push, so the cards still lie where they were before the deal.
        var start = Seen<CardVisual>().ToDictionary(card => card, card => card.Object.Position);
        var departures = new Dictionary<int, double>();
        for (var time = 0.0; time < 4.5; time += 0.01)
        {
            foreach (var (card, place) in start)
            {
                if (card.Object.Position != place)
                    departures.TryAdd(card.Card.ID, time);
            }
            Loop.Step(0.01, frame: 0.01);
        }

        // The first packet goes to the player who isn't the dealer.
        foreach (var (turn, player) in new uint[] { 1, 2 }.Index())
        {
            foreach (var (i, card) in dealt.GetPlayerHand(player).Index())
            {
                // Ten cards come in packets of 3, 2, 3 and 2. For example, the seventh card of
                // player 2 has i = 6, so packet 2 and turn 1: it is due between 1.3 and 1.4.
                var packet = i switch { < 3 => 0, < 5 => 1, < 8 => 2, _ => 3 };
                Assert.InRange(departures[card.ID], (0.5 * packet) + (0.3 * turn), (0.5 * packet) + (0.3 * turn) + 0.1);
            }
        }
        Assert.Equal(dealt.GetTopPlayPileCard().ID, departures.MaxBy(departure => departure.Value).Key);
    }

    [Fact]
    public void Picking_up_a_card_during_the_deal_does_not_deal_the_others_again()
    {
        var view = Lay();
        view.PushGame(New);
        Loop.Step(1);
        view.PushGame(New.Deal(new Random(1)));
        Loop.Step(3);
        // The list keeps the cards as they are now, because Hand is read anew at each use and one
        // card is about to be picked up.
        var cards = Hand.ToList();
        var height = cards[0].Object.WorldPosition.Y;

        Loop.Pointer.Press(InSight(cards[4]));
        Loop.Pointer.Move(new(640, 360));
        Loop.Step(0.1);

        // If the deal started again, the other cards would leave their row. The tolerance of 40
        // lets them shift a little to close the gap.
        Assert.All(cards.Where(card => !card.IsHeld), card => Assert.Equal(height, card.Object.WorldPosition.Y, 40f));
    }

    /// <summary>
    /// Each hand has eleven cards, one more than is kept. Without QD, the first leaves A + 2 + 3 +
    /// 4 = 10 deadwood and the second none. In the third all eleven cards are in melds, so nothing
    /// needs to be discarded.
    /// </summary>
    [Theory]
    [InlineData("7H 8H 9H JS JC JD AC 2D 3S 4C QD", "Knock with 10")]
    [InlineData("7H 8H 9H JS JC JD 2C 2D 2S 2H QD", "Gin!")]
    [InlineData("7H 8H 9H TH JS JC JD 2C 2D 2S 2H", "Big gin!")]
    public void A_player_who_may_knock_sees_the_deadwood_and_may_discard_instead(string hand, string button)
    {
        var view = Lay();
        var data = Table(GinRummyPhase.Knock, hand);
        view.PushGame(data);
        Loop.Step(1);
        var knock = view.Ask(data, 1, default);
        Loop.Step(1);
        // The time has begun to run but isn't over.
        Assert.Single(Seen<CountdownBar>(), time => time.Left is > 0 and < 1);
        Loop.Pointer.Tap(FindButton(button)!);
        Loop.Step(1);
        Assert.True(knock.Result.KnockingDecision.HasAccepted);

        // The same state is pushed again, so that the question can be answered the other way.
        view.PushGame(data);
        Loop.Step(1);
        var discard = view.Ask(data, 1, default);
        Loop.Step(1);
        Loop.Pointer.Tap(InSight(Hand.Last()));
        Loop.Step(1);
        // Discarding a card counts as a decision not to knock, which differs from not having
        // decided yet.
        Assert.True(discard.Result.KnockingDecision is { HasDecided: true, HasAccepted: false });
        Assert.Null(FindButton(button));
    }

    [Theory]
    [InlineData(960, 540)]
    [InlineData(1080, 1200)]
    public void A_question_covers_neither_pile(int width, int height)
    {
        // The size is set before the view is laid, so that the first layout already uses it. One
        // case is wide and the other is tall.
        Loop.Scene.Root.Size = new(width, height);
        var view = Lay();
        var data = Table(GinRummyPhase.Knock, "7H 8H 9H JS JC JD AC 2D 3S 4C QD");
        view.PushGame(data);
        Loop.Step(1);
        view.Ask(data, 1, default).Forget();
        Loop.Step(1);
        var piles = Seen<CardVisual>().Where(card => card.Card.Region is GinRummyRegions.DrawPile or GinRummyRegions.PlayPile);
        // The question has to end before the pile that begins first, so it can overlap neither of
        // them.
        Assert.InRange(Seen<QuestionPanel>().Single().Object.GetWorldRect().Max.Y, 0, piles.Min(card => card.Object.GetWorldRect().Min.Y));
    }

    [Fact]
    public void Melds_come_first_each_in_a_colour_and_a_card_from_the_discard_pile_cannot_go_back()
    {
        var view = Lay();
        var data = Table(GinRummyPhase.DiscardCard, "4C JS 7H 9H JC 8H 2D JD QD AC KH");
        var taken = data.GetPlayerHand(1).Single(card => CardNames.Name(card) == "QD");
        view.PushGame(data with { LastDrawnCardId = taken.ID });
        Loop.Step(1);

        // Two melds of three come first, then the five loose cards. Their deadwood is 10 + 4 + 1 +
        // 10 + 2 = 27, with QD counted although it can't be discarded in this turn.
        Assert.Equal("JS JC JD 9H 8H 7H KH 4C AC QD 2D", CardNames.Names(Hand.Select(card => card.Card)));
        Assert.Equal([3, 3, 5], Hand.GroupBy(card => card.Band).Select(group => group.Count()));
        Assert.Equal("QD", CardNames.Names(Hand.Where(card => !card.Behaviour.IsPlayable).Select(card => card.Card)));
        Assert.Contains("Deadwood: 27", Texts);
    }

    [Fact]
    public void After_a_knock_both_hands_are_shown_before_the_points_count()
    {
        var view = Lay();
        var answers = new List<string>();
        view.OnAction += answers.Add;
        // Player 1 knocks with 10. The other player melds the kings and lays off 6H and TH on the
        // run of hearts, which leaves 5 + 5 + 2 + 9 + 3 = 24. The difference of 14 is the score.
        var data = Table(GinRummyPhase.Knock, "7H 8H 9H JS JC JD AC 2D 3S 4C QD", "KS KH KC 6H TH 5S 5C 2S 9C 3D").AcceptKnock(1);
        view.PushGame(data);
        Loop.Step(1);
        view.PushGame(data.CalculateScore().EndRound() with { Phase = GinRummyPhase.EndRound, InTurnId = GameData.NoPlayer });
        view.PushAction(GameActions.EndRound);

        Loop.Step(8);
        // These are twenty cards, ten from each hand. No other card may lie face up within the
        // width of the window.
        Assert.Equal(6 + 4 + 6 + 4, Seen<CardVisual>().Count(card => card.IsFaceUp && card.Object.WorldPosition.X is > 0 and < 1280));
        Assert.DoesNotContain("14", Corner);
        Assert.Null(Board);
        // Opening the menu early shows the board, but it must not give away the points or start
        // the countdown.
        Press("menu");
        Loop.Step(0.5);
        Assert.DoesNotContain(Seen<CountdownBar>(), time => time.Left > 0);
        Assert.DoesNotContain("14", TextsOf(Board!));

        Loop.Step(6.5);
        Assert.Contains("14", Corner);
        Assert.Contains("14 (+14)", TextsOf(Board!));
        Assert.Contains("You scored 14: 10 deadwood against 24", Plain(TextsOf(Board!)));
        Loop.Pointer.Tap(Board![ScoreboardSelection.Resume]);
        Loop.Step(0.5);
        // The action is answered once, although the board was opened before the points were
        // counted.
        Assert.Equal([GameActions.EndRound], answers);
    }

    [Fact]
    public void The_hands_stay_laid_out_in_a_window_of_another_size()
    {
        var view = Lay();
        view.PushGame(Ended(won: true));
        view.PushAction(GameActions.EndRound);
        Loop.Step(8);
        var places = Places();

        Loop.Scene.Root.Size = new(1600, 900);
        Loop.Step(0.5);

        // Width and height both grow by a quarter (1600 / 1280 and 900 / 720), so each card has to
        // move by the same factor.
        Assert.All(places.Zip(Places()), place => Assert.Equal(Vector2.Round(place.First * 1.25f), Vector2.Round(place.Second)));

        // Positions change as the cards move, so they are copied into a list. The order by ID
        // pairs each card with itself.
        List<Vector2> Places() => [.. Seen<CardVisual>().OrderBy(card => card.Card.ID).Select(card => card.Object.WorldPosition)];
    }

    [Theory]
    [InlineData(true, "victory")]
    [InlineData(false, "defeat")]
    [InlineData(null, null)]
    public void The_sound_of_the_result_comes_with_the_points_and_a_tie_has_none(bool? won, string? sound)
    {
        // A sound effect without clips is logged, which shows that it was played.
        SoundManager.Instance.SoundEffectsContainer = new(
            ("game.general.win", new("victory", SoundKind.Game)), ("game.general.lose", new("defeat", SoundKind.Game)));
        var view = Lay();
        view.PushGame(Ended(won));
        view.PushAction(GameActions.EndGame);
        // The check for silence runs as long as there is no board, so a sound that comes before
        // the points fails the test.
        WaitFor(() =>
        {
            if (Board is null)
                Assert.Empty(Sounds());
            return Board;
        });
        Assert.Equal(sound is null ? [] : [sound], Sounds());

        // Tells which effects have been logged, but not how often.
        IEnumerable<string> Sounds() => new[] { "victory", "defeat" }.Where(name => Logged.Exists(line => line.Contains($"effect {name} has")));
    }

    /// <summary>The end of a round after a knock by the local player, or without one.</summary>
    private static GinRummyData Ended(bool? won)
    {
        const string Good = "7H 8H 9H JS JC JD AC 2D 3S 4C", Bad = "KS KH KC 6H TH 5S 5C 2S 9C 3D";
        // Without a knock the round ends because only two cards are left in the stock, and nobody
        // scores. With a knock, the better hand goes to the winner, who is also the one who
        // knocks.
        var data = won is null ? GinRummyTable.With(GinRummyPhase.Knock, Good, Bad, stock: 2, players: [1, 2])
            : Table(GinRummyPhase.Knock, won.Value ? Good : Bad, won.Value ? Bad : Good).AcceptKnock(won.Value ? 1u : 2u);
        return data.CalculateScore().EndRound() with { Phase = GinRummyPhase.EndRound, InTurnId = GameData.NoPlayer };
    }

    /// <summary>
    /// Both players get a limit of 30, so that a question has a countdown to show.
    /// </summary>
    private static GinRummyData Table(GinRummyPhase phase, string hand, string otherHand = "") =>
        GinRummyTable.With(phase, hand, otherHand, open: "AH", players: [1, 2]) with { PlayerTimeLimits = new SeatTable<float>([1, 2], 30) };

    private GinRummyView Lay() => Lay<GinRummyView>(GameMode.GinRummy, players: 2, pause: false).View;
}
