/*
 * Checks the Euchre table as the local player, number 1, sees it. Most tests lay a view without a
 * running game, push hand-made states into it with PushGame, step the loop and compare cards, seat
 * marks and texts. Tests of a decision call Ask, tap a button or card, and read the state in the
 * task's result. Two tests play a whole game instead, one with the pointer at the table and one
 * through the links of the text view.
 */
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Euchre;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class EuchreAtTheTableTests : PlayedGameTest
{
    /// <summary>
    /// The starting point of the hand-made states: player 2 deals, so player 3 is first in turn.
    /// Tests change it through with expressions, which make copies, so they can share it.
    /// </summary>
    private static readonly EuchreData New = new EuchreDefinition().NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 2 };

    [Fact]
    public void A_person_plays_a_whole_game_with_the_pointer()
    {
        Start<EuchreView>(GameMode.Euchre, players: 4, new GameRuleSetting(GameRules.QuickGames, "True"));
        var questions = new HashSet<string>();

        PlayToTheEnd(() =>
        {
            // Without an open question there is no button to offer, and the callback returns null.
            if (Seen<QuestionPanel>().FirstOrDefault() is not { } question)
                return null;
            questions.Add(TextsOf(question));
            return question.Object.FindAll<Button>().First(button => button.IsActive).Object;
        });

        Assert.StartsWith("EUCHRE finished", Assert.Single(Results));
        // Shows that the game really asked something, so that the buttons were tried and not only
        // the cards.
        Assert.NotEmpty(questions);
    }

    [Fact]
    public void Three_cards_go_round_the_table_then_two_and_the_last_one_is_turned_up()
    {
        var view = Lay();
        view.PushGame(New.StartRound());
        // The whole pack moves to the draw pile by way of the middle of the table.
        Loop.Step(1);
        // After one second the whole pack lies on a single point. Positions are rounded because
        // they are floats.
        Assert.Single(Seen<CardVisual>().Select(card => Vector2.Round(card.Object.WorldPosition)).Distinct(), new Vector2(640, 428));
        Loop.Step(1);
        Assert.All(Seen<CardVisual>(), card => Assert.Equal(card.Place!.Value.Position, card.Object.Position));

        var dealt = New.StartRound().Deal(new Random(1));
        view.PushGame(dealt);
        // The positions are taken after the push but before any step, so they are still those of
        // the draw pile. Cards that stay in the draw pile are left out, as they never depart.
        var cards = Seen<CardVisual>().Where(card => card.Region != Regions.DrawPile).ToDictionary(card => card, card => card.Object.Position);
        var (departures, arrivals) = (new Dictionary<CardVisual, double>(), new Dictionary<CardVisual, double>());
        // The last card leaves at about 1.66 and travels for 0.5, so 2.5 seconds cover the whole
        // deal. Both checks come before the step, and TryAdd keeps the first time of each event.
        for (var time = 0.0; time < 2.5; time += 0.01)
        {
            foreach (var (card, start) in cards)
            {
                if (card.Object.Position != start)
                    departures.TryAdd(card, time);
                if (card.Object.Position == card.Place!.Value.Position)
                    arrivals.TryAdd(card, time);
            }
            Loop.Step(0.01, frame: 0.01);
        }

        // Four hands of five cards and the up card.
        Assert.Equal(21, departures.Count);
        foreach (var (turn, player) in dealt.PlayersFrom(3).Index())
        {
            foreach (var (i, card) in dealt.GetPlayerHand(player).Index())
            {
                var departure = departures.Single(other => other.Key.Card.ID == card.ID).Value;
                // Seats follow each other by 0.2, and the packet of two comes 1.0625 after the
                // packet of three. For example, the fourth card of the second player in turn is
                // due at 0.2 + 1.0625 = 1.2625, and may be up to 0.07 late.
                Assert.InRange(departure, (turn * 0.2) + (i < 3 ? 0 : 1.0625), (turn * 0.2) + (i < 3 ? 0 : 1.0625) + 0.05 + 0.02);
            }
        }
        // This is also when the last packet leaves: turn 3 gives 0.6, and 0.6 + 1.0625 = 1.6625.
        // The up card goes with it.
        Assert.Equal(1.6625, departures.Single(card => card.Key.Region == Regions.PlayPile).Value, tolerance: 0.02);
        Assert.All(arrivals, card => Assert.Equal(0.5, card.Value - departures[card.Key], tolerance: 0.03));
    }

    /// <summary>
    /// The wording depends on where the dealer sits: player 1 is the local player, 3 the partner
    /// and 4 an opponent. The two rules change the answer although the dealer is still player 4,
    /// because the up card then goes to the picker or to nobody.
    /// </summary>
    [Theory]
    [InlineData(1, "Pick it up")]
    [InlineData(3, "Order up my partner")]
    [InlineData(4, "Order up the dealer")]
    [InlineData(4, "Pick it up", EuchreGameConfig.PickerDrawsUpCardKey)]
    [InlineData(4, "Make it trump", EuchreGameConfig.EraseUpCardKey)]
    public void The_question_about_the_up_card_tells_who_gets_it(uint dealer, string answer, string rule = "")
    {
        var view = Lay();
        var data = (New with
        {
            Config = EuchreGameConfig.Read([new(rule, "True")]),
            DealerId = dealer,
            Phase = EuchrePhase.PickUpCardTrump,
            InTurnId = 1,
        }).WithUpCard("9H");
        view.PushGame(data);
        var next = view.Ask(data, 1, default);
        Loop.Step(1);

        Loop.Pointer.Tap(FindButton(answer)!);
        Loop.Step(0.5);

        // Accepting takes the suit of the up card, so 9H makes hearts trump with player 1 as the
        // maker.
        Assert.Equal(new TrumpData(CardSuit.Hearts, 1), next.Result.Trump);
        Assert.Equal(CardSuit.Hearts, RolesOf(1).Trump);
        // The trump sign has to come right after the name of the makers' team, not just anywhere
        // in the corner.
        Assert.Contains("trump_hearts", Corner.SkipWhile(text => text != "You & Marlowe").ElementAt(1));
    }

    [Fact]
    public void Suits_are_offered_with_a_way_to_pass_unless_the_dealer_is_stuck()
    {
        var view = Lay();
        var data = (New with { Phase = EuchrePhase.PickAnyTrump, InTurnId = 1 }).WithUpCard("9H");
        var next = view.Ask(data, 1, default);
        Loop.Step(1);
        Loop.Pointer.Tap(FindButton("Pass")!);
        Loop.Step(0.5);
        Assert.Equal(TrumpData.Passed, next.Result.Trump);

        next = view.Ask(data with { Phase = EuchrePhase.StickTheDealer, DealerId = 1 }, 1, default);
        Loop.Step(1);
        Assert.Null(FindButton("Pass"));
        // Hearts is missing because the 9H was turned up, and its suit can't be named after it was
        // refused.
        Assert.Equal([CardSuit.Spades, CardSuit.Diamonds, CardSuit.Clubs], Seen<SuitButton>().Select(button => button.Suit));
        Loop.Pointer.Tap(Seen<SuitButton>().Last());
        Loop.Step(0.5);
        Assert.Equal(new TrumpData(CardSuit.Clubs, 1), next.Result.Trump);
    }

    /// <summary>
    /// Before trump is made, each suit is sorted from high to low. With hearts as trump, JH leads
    /// as the right bower and JD follows as the left one, because it has the same colour. JD
    /// therefore leaves the diamonds and stands before AH.
    /// </summary>
    [Fact]
    public void Trumps_come_first_with_both_bowers_and_can_be_put_away()
    {
        var view = Lay();
        var data = New.WithHand(1, "AH 9S KC JD JH AD") with { Phase = EuchrePhase.PickUpCardTrump };
        view.PushGame(data);
        Assert.Equal("9S AD JD KC AH JH", CardNames.Names(Hand.Select(card => card.Card)));

        data = data with { Phase = EuchrePhase.DiscardCard, Trump = new(CardSuit.Hearts, 3), InTurnId = 1, DealerId = 1 };
        view.PushGame(data);
        Loop.Step(1);
        Assert.Equal("JH JD AH 9S AD KC", CardNames.Names(Hand.Select(card => card.Card)));

        var next = view.Ask(data, 1, default);
        // Index 3 is 9S, the first card after the three trumps.
        Loop.Pointer.Tap(InSight(Hand.ElementAt(3)));
        Loop.Step(2);
        Assert.Equal("JH JD AH AD KC", CardNames.Names(Hand.Select(card => card.Card)));
        Assert.DoesNotContain(next.Result.GetPlayerHand(1), card => CardNames.Name(card) == "9S");
    }

    [Fact]
    public void The_table_tells_who_made_trump_who_plays_alone_and_who_sits_out()
    {
        var view = Lay();
        var data = New.StartRound().Deal(new Random(1)) with { Phase = EuchrePhase.PlayCard, Trump = new(CardSuit.Spades, 2) };
        view.PushGame(data);
        Loop.Step(1);
        // Five different places mean an open fan, and one place means that the hand has been laid
        // down as a pile.
        Assert.Equal(5, PlacesOfHand(4));

        view.PushGame(data.WithLoneHand(2));
        Loop.Step(1);

        // Player 2 plays alone, so the partner, player 4, lays down the hand while the lone player
        // keeps the fan.
        Assert.Equal(1, PlacesOfHand(4));
        Assert.Equal(5, PlacesOfHand(2));
        Assert.Equal([2u], New.PlayerIds.Where(player => RolesOf(player).IsDealer));
        Assert.Equal([2u], New.PlayerIds.Where(player => RolesOf(player).Trump == CardSuit.Spades));
        Assert.Contains("0 tricks, alone", SeatOf(2));
        // The local player still plays here, so no text about sitting out may appear.
        Assert.DoesNotContain(Texts, text => text.Contains("sit out"));

        // A player who sits out is told why, also between two tricks.
        view.PushGame(data.WithLoneHand(3) with
        {
            InTurnId = GameData.NoPlayer,
            Cards = data.Cards.Move(data.TopPlayPileCard, Regions.Hand(0)),
        });
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("Marlowe") && text.EndsWith(" plays alone: you sit out this round"));
        // The up card came to the hand, and was laid down with it.
        Assert.Equal(1, PlacesOfHand(1));

        // Cards of one pile share exactly the same position, so counting the distinct positions
        // tells a pile from a fan.
        int PlacesOfHand(uint player) => Seen<CardVisual>()
            .Where(card => card.Region == Regions.Hand(data.SeatOf(player))).DistinctBy(card => card.Object.Position).Count();
    }

    [Fact]
    public void A_pass_stays_at_its_seat_until_trump_is_made()
    {
        var view = Lay();
        var data = (New with { Phase = EuchrePhase.PickUpCardTrump, InTurnId = 1 }).WithUpCard("9H");
        view.PushGame(data);
        // The bidding starts at player 3, left of dealer 2. With player 1 in turn, 3 and 4 have
        // passed already.
        Assert.Equal([3, 4], WhoPassed());
        view.PushGame(data with { InTurnId = GameData.NoPlayer, Trump = TrumpData.Passed });
        // Between two turns nobody is in turn, and the marks have to stay as they were.
        Assert.Equal([3, 4], WhoPassed());
        view.PushGame(data with { Phase = EuchrePhase.PickAnyTrump, InTurnId = 3 });
        // In the second round of bidding the others keep their pass from the first, and only the
        // player in turn loses it.
        Assert.Equal([1, 2, 4], WhoPassed());
        view.PushGame(data with { Phase = EuchrePhase.PickAnyTrump, InTurnId = GameData.NoPlayer, Trump = new(CardSuit.Spades, 3) });
        Assert.Empty(WhoPassed());

        // Without trump, the last pass is the dealer's. It stays visible until new cards are dealt.
        view.PushGame(data with { Phase = EuchrePhase.PickAnyTrump, InTurnId = 2 });
        view.PushGame(data with { Phase = EuchrePhase.PickAnyTrump, InTurnId = GameData.NoPlayer, Trump = TrumpData.Passed });
        // The state already names the next dealer, player 3, while the table still shows the round
        // that has just ended. The mark of the dealer therefore has to stay with player 2, and all
        // four passes stay visible.
        view.PushGame(data with { Phase = EuchrePhase.EndRound, InTurnId = GameData.NoPlayer, DealerId = 3 });
        Assert.Equal([1, 2, 3, 4], WhoPassed());
        Assert.True(RolesOf(2).IsDealer);
        Assert.Contains("Nobody wanted trump: new cards", Texts);
        // The start of a new round clears the passes.
        view.PushGame(data.StartRound());
        Assert.Empty(WhoPassed());

        IEnumerable<uint> WhoPassed() => New.PlayerIds.Where(player => SeatOf(player).Contains("Pass"));
    }

    /// <summary>
    /// A value of 3 for tricks stands for a euchre: the makers then get 2 tricks, one short of the
    /// 3 they need. Other values are the tricks the makers took. A null for words means that
    /// nothing is called out, and the flags choose plainer words or none. The non-breaking space
    /// keeps a score on the line of the word before it.
    /// </summary>
    [Theory]
    [InlineData(1, 3, "", "They euchred you!", "Odette & Ingrid scored 2:\nthe makers of trump needed 3 tricks and took 2")]
    [InlineData(2, 3, "", "You euchred them!", "You & Marlowe scored 2:\nthe makers of trump needed 3 tricks and took 2")]
    [InlineData(2, 5, "", "They took all five tricks!", "Odette & Ingrid made trump, took all 5 tricks and scored\u00a02")]
    [InlineData(1, 4, "", null, "You & Marlowe made trump, took 4 of 5 tricks and scored\u00a01")]
    [InlineData(2, 4, "", "Odette won alone!", "Odette played alone, took 4 of 5 tricks and scored\u00a01", true)]
    [InlineData(1, 5, "", "You took all five tricks alone!", "You played alone, took all 5 tricks and scored\u00a04", true)]
    [InlineData(1, 3, FeatureFlagsConstants.EuchreMinimalFlair, "They euchred you!", "scored 2")]
    [InlineData(2, 3, FeatureFlagsConstants.EuchreMinimalFlair, null, "scored 2")]
    [InlineData(2, 5, FeatureFlagsConstants.EuchreGenericFlair, "This one goes to them", "scored\u00a02")]
    public void A_round_is_called_out_and_explained(uint maker, int tricks, string flag, string? words, string story, bool isAlone = false)
    {
        // The flag is set before the view is laid, so that the view is built with it.
        Flags.Add(flag);
        var view = Lay();
        var euchred = tricks == 3;
        var end = (New with { Trump = new(CardSuit.Spades, maker) }) with
        {
            TrickScore = new(New.PlayerIds.Select(player => KeyValuePair.Create(player, player == maker ? (euchred ? 2 : tricks) : 0))),
        };
        if (isAlone)
            end = end.WithLoneHand(maker);
        view.PushGame(end.AwardRound().EndRound() with { Phase = EuchrePhase.EndPlayedRound });
        view.PushAction(GameActions.EndRound);

        Loop.Step(1);
        // SingleOrDefault gives null when nothing is called out, and it throws if two texts show
        // at once.
        Assert.Equal(words, Seen<ExclamationText>().Where(text => text.IsShowing).Select(text => Plain(TextsOf(text))).SingleOrDefault());
        // The board comes after the exclamation, so it takes more time before it can be read.
        Loop.Step(3);
        Assert.Contains("After round 1", TextsOf(Board!));
        Assert.Contains("(+", TextsOf(Board!));
        Assert.Contains(story, Plain(TextsOf(Board!)));
    }

    [Fact]
    public void A_game_without_a_winner_is_called_a_tie()
    {
        var view = Lay();
        view.PushGame(New with { Phase = EuchrePhase.EndPlayedRound, PlayedRounds = 4, Config = new() { AlwaysTie = true } });
        view.PushAction(GameActions.EndGame);
        Loop.Step(2);

        Assert.Contains("It’s a tie!", TextsOf(Board!));
    }

    [Fact]
    public void A_seat_can_be_played_in_the_text_view()
    {
        var game = new EuchreDefinition();
        var host = new GameHost { Delay = new InstantDelay(), Random = new Random(4) };
        // One text view serves as the seat of player 1, and the three others are played by the
        // computer. The fixed seed and the delay that doesn't wait make the run repeatable and
        // quick.
        var seat = new EuchreTextView(ViewController.Instance!, localPlayerId: 1);
        var flow = Loop.RunUntilEnd(GameAssembly.Assemble(
            New.PlayerIds.Select(player => new Select<Seat<EuchreData>>(ct => Task.FromResult(player != 1
                ? game.CreateComputerSeat(New, player, host, ct)
                : new Seat<EuchreData>(new GameClient<EuchreData>(1, game.MustAct, [seat], ct, seat.Dispose), game.GetHiddenRegions(0))))),
            () => game.CreateFlow(New, [new(GameRules.QuickGames, "True")], isCapped: false, host),
            default));
        var play = flow.Execute(default);

        for (Loop.Step(1); !play.IsCompleted; Loop.Step(0.5))
        {
            // Passes, answers no, or chooses the last answer.
            var text = Seen<TextView>().Single().Object.Find<Label>()!;
            // The last link must be an answer, because tapping "quit" would leave the game instead
            // of playing it.
            Assert.NotEqual("quit", text.Links.Last().Id);
            Loop.Pointer.Tap(text.Object.ToWorld(text.Links.Last().Place.Centre));
        }

        // The loop also stops when the play fails, so the state itself has to show that the game
        // came to its end.
        Assert.True(((EuchreFlow)flow).Data.HasEnded());
        seat.Dispose();
    }

    /// <summary>
    /// Lays the table without a pause, so that the pushed states are shown while the loop is
    /// stepped.
    /// </summary>
    private EuchreView Lay() => Lay<EuchreView>(GameMode.Euchre, players: 4, pause: false).View;

    /// <summary>
    /// Single also checks that the player has exactly one seat on the table.
    /// </summary>
    private RoleMarks RolesOf(uint player) => Seen<PlayerUI>().Single(seat => seat.PlayerID == player).Object.Find<RoleMarks>()!;

    private string SeatOf(uint player) => TextsOf(Seen<PlayerUI>().Single(seat => seat.PlayerID == player));
}
