/*
 * Runs the Euchre flow with computer players or scripted answers and checks the order of
 * questions, the pauses, the scores and what each player may see. Create builds a flow with four
 * seats plus one without a player, through which the watcher collects states and actions and the
 * record writes its lines of text. Tests start the flow, step the Loop, then read flow.Data, the
 * watcher and Lines. Flows that would wait forever are cancelled at the end, followed by one more
 * step. The last tests need no flow and apply rules to a dealt state.
 */
using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Game.Tests.Euchre;

public class EuchreFlowTests : LoopTest
{
    /// <summary>
    /// The questions when nobody orders up, as phase and seat. The dealer's second question is
    /// missing, since the cases differ in whether it is "any0" or "stuck0".
    /// </summary>
    private const string AllPlayers = "up1 up2 up3 up0 any1 any2 any3";

    private static readonly EuchreDefinition Euchre = new();

    private readonly Watcher<EuchreData> watcher = new();
    private readonly StringWriter record = new(CultureInfo.InvariantCulture);

    [Fact]
    public void Four_computer_players_play_to_ten_points()
    {
        var pauses = new Pauses(watcher);
        var flow = Create(pauses, [], Computer);

        Loop.RunUntilEnd(flow.Execute(default));

        var rounds = flow.Data.PlayedRounds;
        Assert.Equal(["Start", .. Enumerable.Repeat("RoundEnded", rounds - 1), "GameEnded"], watcher.Actions);
        // A team that has not won holds at most 9 points, and a round brings at most 4, so 13 is
        // the highest end.
        Assert.InRange(flow.Data.RoundScore.Values.Max(), 10, 13);
        // Partners sit two seats apart, so the first two scores repeat in the last two.
        Assert.All(watcher.States, data => Assert.Equal(data.RoundScore.Values.Take(2), data.RoundScore.Values.Skip(2)));
        Assert.Equal(rounds, watcher.States.Count(data => data.Phase == EuchrePhase.EndPlayedRound));
        // Each round has six states in this phase, one more than its five tricks.
        Assert.Equal(5 * rounds, watcher.States.Count(data => data.Phase == EuchrePhase.AwardTrick) - rounds);

        var starts = Enumerable.Range(0, watcher.States.Count)
            .Where(state => watcher.States[state].Phase == EuchrePhase.StartingRound)
            .ToList();
        var ordinary = 0;
        // Pairs each round's first state with the start of the next; the last round ends with the
        // list.
        foreach (var (start, end) in starts.Zip(starts.Skip(1).Append(watcher.States.Count)))
        {
            var round = watcher.States[start..end];
            // Rounds with a lone player have fewer plays, so the fixed numbers below don't hold
            // for them.
            if (round.Exists(data => data.AnyGoingAlone))
                continue;
            // Only the flow's own pauses are in this sum, because the computer players get a delay
            // of their own.
            Assert.Equal(11.75, pauses.During(start, end), 6);
            if (!round.Exists(data => data.Phase == EuchrePhase.DiscardCard))
                continue;
            ordinary++;
            var asked = round.Count(data => data.InTurnId != GameData.NoPlayer && data.Phase == EuchrePhase.PickUpCardTrump);
            // Every question about the up card adds two states to a fixed 61: when the second
            // player orders up, asked is 2 and the round has 65.
            Assert.Equal(61 + (2 * asked), round.Count);
        }
        // Without this, the test would pass even if no round had reached the count above.
        Assert.NotEqual(0, ordinary);
    }

    [Fact]
    public void Every_state_survives_its_bytes()
    {
        var serializer = new EuchreSerializer(new EuchreGameConfig());
        Loop.RunUntilEnd(Create(new InstantDelay(), [], Computer).Execute(default));

        Assert.All(watcher.States, data =>
        {
            var message = serializer.Serialize(data);
            var read = serializer.Deserialize(message);
            Assert.Equal(data.ToString(), read.ToString());
            // Writing the copy again must give the same bytes, which covers what travels but
            // doesn't show in the text.
            Assert.Equal(message, serializer.Serialize(read));
        });
    }

    /// <summary>
    /// Each answer word serves one question, except that a discard uses none. So "pass up no"
    /// reads: seat 1 passes, seat 2 orders up and declines to go alone, and the dealer in seat 0
    /// discards. In the last case the stuck dealer's pass is refused, and the same question comes
    /// again.
    /// </summary>
    [Theory]
    [InlineData("the second player orders up", "", "pass up no", "up1 up2 alone2 discard0")]
    [InlineData("the dealer may name", "no stick_the_dealer", "pass pass pass pass pass pass pass name no", AllPlayers + " any0 alone0")]
    [InlineData("or has to", "", "pass pass pass pass pass pass pass name no", AllPlayers + " stuck0 alone0")]
    [InlineData("the dealer is stuck at once", "stick_dealer_one_round", "pass pass pass name no", "up1 up2 up3 stuck0 alone0 discard0")]
    [InlineData("who orders up takes the card", "picker_draws_up_card", "pass up no", "up1 up2 alone2 discard2")]
    [InlineData("the up card goes to no player", "erase_up_card", "up no", "up1 alone1")]
    [InlineData("a player goes alone", "", "up yes", "up1 alone1 discard0")]
    [InlineData("the dealer's partner goes alone", "", "pass up yes", "up1 up2 alone2")]
    [InlineData("the partner agrees", "confirm_alone", "pass up yes yes", "up1 up2 alone2 partner0")]
    [InlineData("the partner does not agree", "confirm_alone", "pass up yes no", "up1 up2 alone2 partner0 discard0")]
    [InlineData("he may not pass", "stick_dealer_one_round", "pass pass pass pass name no", "up1 up2 up3 stuck0 stuck0 alone0 discard0")]
    public void Players_are_asked_in_turn(string story, string rule, string answers, string questions)
    {
        var (words, asked) = (new Queue<string>(answers.Split(' ')), new List<string>());
        // The last word names the rule, and a leading "no " switches it off: "no stick_the_dealer"
        // becomes stick_the_dealer with False.
        var setting = new GameRuleSetting(rule.Split(' ')[^1], rule.StartsWith("no ", StringComparison.Ordinal) ? "False" : "True");
        using var end = new CancellationTokenSource();
        var flow = Create(new InstantDelay(), [setting], _ => new Input<EuchreData>(Answer));

        flow.Execute(end.Token).Forget();
        Loop.Step(1);

        Assert.True(questions == string.Join(' ', asked), $"{story}: {string.Join(' ', asked)}");
        Assert.Equal(EuchrePhase.PlayCard, flow.Data.Phase);
        // All answers must be used up; a question too many would already have failed in Dequeue.
        Assert.Empty(words);
        var sitsOut = flow.Data.PlayerIds.FirstOrDefault(flow.Data.SitsOut, GameData.NoPlayer);
        // A dealer who sits out never discards and so keeps the up card as a sixth card.
        Assert.All(flow.Data.PlayerIds, player =>
            Assert.Equal(player == sitsOut && player == flow.Data.DealerId ? 6 : 5, flow.Data.GetPlayerHand(player).Count));
        end.Cancel();
        Loop.Step();

        Task<EuchreData> Answer(EuchreData data, uint player, CancellationToken ct)
        {
            // Playing never gets an answer, which holds the flow right after the bidding.
            if (data.Phase == EuchrePhase.PlayCard)
                return new TaskCompletionSource<EuchreData>().Task.WaitAsync(ct);
            asked.Add(data.Phase switch
            {
                EuchrePhase.PickUpCardTrump => "up",
                EuchrePhase.PickAnyTrump => "any",
                EuchrePhase.StickTheDealer => "stuck",
                EuchrePhase.AskPlayAlone => "alone",
                EuchrePhase.AskPartnerPlayAlone => "partner",
                _ => "discard",
            } + data.SeatOf(player));
            return Task.FromResult(data.Phase == EuchrePhase.DiscardCard
                ? EuchreRules.DiscardCard.Apply(data, player, data.GetPlayerHand(player)[0].ID)
                : words.Dequeue() switch
                {
                    "pass" => EuchreRules.MakeTrump.Apply(data, player, CardSuit.DEFAULT),
                    "up" or "name" => EuchreRules.MakeTrump.Apply(data, player, data.GetValidTrumpSuits()[0]),
                    var word => EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, word == "yes")),
                });
        }
    }

    [Fact]
    public void A_deal_in_which_all_pass_stays_in_sight_goes_to_the_next_dealer_and_counts_nothing()
    {
        var (passes, pauses) = (0, new Pauses(watcher));
        using var end = new CancellationTokenSource();
        // Eight passes are two rounds of four. The ninth question, in the next deal, is left open
        // so that the flow stops there.
        var input = new Input<EuchreData>((data, player, ct) => passes++ < 8
            ? Task.FromResult(EuchreRules.MakeTrump.Apply(data, player, CardSuit.DEFAULT))
            : new TaskCompletionSource<EuchreData>().Task.WaitAsync(ct));
        var flow = Create(pauses, [new("stick_the_dealer", "False")], _ => input);

        flow.Execute(end.Token).Forget();
        Loop.Step(1);

        // Player 1 dealt first, so the deal moves to 2, and 3 is the first to be asked.
        Assert.Equal((2u, 3u, 0), (flow.Data.DealerId, flow.Data.InTurnId, flow.Data.PlayedRounds));
        Assert.Equal(["Start"], watcher.Actions);
        Assert.Equal("1 2 3 0 1 2 3 0", string.Join(' ', Lines("trump").Select(line => line.Split(' ')[1])));
        Assert.Equal(2, Lines("up").Length);
        Assert.Single(Lines("passed"));
        var passed = watcher.States.FindIndex(data => data.Phase == EuchrePhase.EndRound);
        // All twenty cards are still in the hands while the flow pauses 2.5 seconds on this state.
        Assert.Equal((20, 2.5), (watcher.States[passed].PlayerIds.Sum(player => watcher.States[passed].GetPlayerHand(player).Count), pauses.During(passed, passed + 1)));
        Assert.Empty(Lines("trick"));
        end.Cancel();
        Loop.Step();
    }

    [Fact]
    public void A_player_who_plays_alone_has_two_opponents()
    {
        using var end = new CancellationTokenSource();
        var flow = Create(new InstantDelay(), [], _ => new Input<EuchreData>((data, player, _) => Task.FromResult(data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => EuchreRules.MakeTrump.Apply(data, player, data.GetValidTrumpSuits()[0]),
            EuchrePhase.AskPlayAlone => EuchreRules.PlayAlone.Apply(data, player, data.AnswerAlone(player, isYes: true)),
            EuchrePhase.DiscardCard => EuchreRules.DiscardCard.Apply(data, player, data.GetPlayerHand(player)[^1].ID),
            _ => EuchreRules.PlayCard.Apply(data, player, data.GetPlayableCards(player)[0].ID),
        })));

        flow.Execute(end.Token).Forget();
        Loop.Step(1);

        // The player after the dealer orders up, and the dealer puts the same card away again.
        Assert.Equal(["Start", "RoundEnded"], watcher.Actions);
        // Cuts off "up " and leaves the card's name, whose second character is its suit.
        var upCard = Lines("up")[0][3..];
        Assert.Equal([$"trump 1 {upCard[1]} alone", $"discard 0 {upCard}"], [.. Lines("trump"), .. Lines("discard")]);
        // Five tricks with three cards each make 15 plays, and each team gets a score line.
        Assert.Equal((5, 15, 2), (Lines("trick").Length, Lines("play").Length, Lines("score").Length));
        Assert.DoesNotContain(Lines("play"), line => line.StartsWith("play 3", StringComparison.Ordinal));
        // Player 4 is the lone player's partner in seat 3 and still holds the whole hand.
        Assert.Equal(5, flow.Data.GetPlayerHand(4).Count);
        end.Cancel();
        Loop.Step();
    }

    [Fact]
    public void A_player_sees_only_the_own_hand_and_the_up_card()
    {
        var dealt = Euchre.NewGame([1, 2, 3, 4], Clock.NoLimit).Deal(new Random(3));

        Assert.Equal(dealt.GetPlayerHand(2).Append(dealt.TopPlayPileCard).Select(card => card.ID).Order(), Euchre.KnownTo(2, dealt));
    }

    [Fact]
    public void Only_the_taker_of_the_up_card_knows_whether_it_was_put_away()
    {
        var dealt = (Euchre.NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = 1 }).Deal(new Random(3));
        var upCard = dealt.TopPlayPileCard;
        // Puts the up card into the dealer's hand as its sixth and last card, as if trump had just
        // been made.
        var taken = dealt with { Cards = dealt.Cards.Move(upCard, Regions.Hand(0)) };
        var hand = taken.GetPlayerHand(1);
        Assert.Equal(upCard, hand[^1]);

        // Tries each of the six possible discards. Player 2 must get the same view every time, or
        // the view would tell whether the up card was kept.
        var views = hand.Select(card => Euchre.SeenBy(2, EuchreRules.DiscardCard.Apply(taken, 1, card.ID))).ToList();
        Assert.All(views, view => Assert.Equal(Described(views[0]), Described(view)));

        var kept = EuchreRules.DiscardCard.Apply(taken, 1, hand[1].ID);
        // For its owner, the up card moves into the place of the card that was put away.
        Assert.Equal([hand[0], upCard, .. hand[2..^1]], Euchre.SeenBy(1, kept).GetPlayerHand(1));
        // When the up card is played, it looks like a card that was dealt to this hand.
        var played = EuchreRules.PlayCard.Apply(kept, 1, upCard.ID);
        var seen = Euchre.SeenBy(2, played);
        // To player 2 the played card has the id of the discarded one but the face and suit of the
        // up card. The owner sees its real id.
        Assert.Equal((hand[1].ID, upCard.Face, upCard.Suit), (seen.PlayedCards[1], seen.Cards.GetCard(hand[1].ID).Face, seen.Cards.GetCard(hand[1].ID).Suit));
        Assert.Equal(upCard.ID, Euchre.SeenBy(1, played).PlayedCards[1]);

        static string Described(EuchreData data) => string.Join(' ', data.Cards);
    }

    /// <summary>
    /// The seed is the player's id, so a game runs the same way each time.
    /// </summary>
    private static ComputerPlayer<EuchreData> Computer(uint player) =>
        Euchre.CreateComputerPlayer(new InstantDelay(), new Random((int)player));

    /// <summary>
    /// Finds the record's lines by their first word, the kind of fact; Trim also removes a carriage
    /// return.
    /// </summary>
    private string[] Lines(string fact) =>
        [.. record.ToString().Split('\n').Select(line => line.Trim()).Where(line => line.Split(' ')[0] == fact)];

    /// <summary>
    /// The play function gives each player's input, either a computer player or scripted answers.
    /// The seats need the flow's start state and are connected to the flow before it is returned,
    /// so callers only have to execute it.
    /// </summary>
    private GameFlow<EuchreData> Create(IDelay delay, GameRuleSetting[] rules, Func<uint, object> play)
    {
        var start = Euchre.NewGame([1, 2, 3, 4], Clock.NoLimit);
        var flow = Euchre.CreateFlow(start, rules, isCapped: false, new GameHost { Delay = delay, Random = new Random(5) });
        flow.Seats = new(start.PlayerIds
            .Select((player, seat) => new Seat<EuchreData>(
                new GameClient<EuchreData>(player, Euchre.MustAct, [play(player)], default), Euchre.GetHiddenRegions(seat)))
            .Append(new(
                new GameClient<EuchreData>(GameData.NoPlayer, (_, _) => false, [watcher, Euchre.CreateRecord(record)], default), [])));
        flow.Seats.Connect(flow);
        return flow;
    }

    /// <summary>Adds up the pauses of a flow, by the number of the latest state.</summary>
    private sealed class Pauses(Watcher<EuchreData> watcher) : IDelay
    {
        private readonly List<(int State, double Seconds)> all = [];

        public Task Delay(double seconds, CancellationToken ct)
        {
            // Files the pause under the index of the latest state. A pause before the first state
            // gets -1 and is in no range that starts at 0.
            all.Add((watcher.States.Count - 1, seconds));
            return Task.CompletedTask;
        }

        /// <summary>
        /// The end is exclusive, so neighbouring rounds don't count a pause twice.
        /// </summary>
        public double During(int first, int end) =>
            all.Where(pause => pause.State >= first && pause.State < end).Sum(pause => pause.Seconds);
    }
}
