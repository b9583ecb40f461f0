/*
 * Checks what the computer player for spades bids and plays from seat 12, with seat 14 as its
 * partner and 11 and 13 as opponents. Ask hands it a state and returns the state with its answer,
 * while PushGame and PushAction let it watch the table and learn between questions. Most plays
 * follow from the state alone, but leads also depend on what it remembers of the round.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Spades;

public class SpadesComputerPlayerTests
{
    /// <summary>
    /// xUnit creates the class anew for each test case, so nothing the player remembers leaks into
    /// the next one.
    /// </summary>
    private readonly SpadesComputerPlayer player = new(new InstantDelay(), new Random(1));

    /// <summary>
    /// A bid lies one or two above what the hand is worth, but not above 13 minus the partner's
    /// bid. Four high spades give 5 or 6; eleven sure tricks would give 12 or 13, and a partner's
    /// bid of 1 cuts that to 12.
    /// </summary>
    [Theory]
    [InlineData("no high card and no spade is a nil, whatever the partner bid", "2H 3H 4H 5H 6H 7H 8H 9H TH 2C 3C 4C 5C", 0, 0, 0)]
    [InlineData("a single spade is none", "2H 3H 4H 5H 6H 7H 8H 9H TH 2C 3C 4C 2S", 4, 1, 2)]
    [InlineData("the partner takes them all", "AS KS QS JS AH KH", 13, 0, 0)]
    [InlineData("one is left", "2H 3H 4H 5H 6H 7H 8H 9H TH 2C 3C 4C 2S", 12, 1, 1)]
    [InlineData("eleven sure tricks", "AS KS QS JS AH KH AC KC AD KD 2S 3S 4S", 1, 12, 12)]
    [InlineData("all high spades are worth four", "AS KS QS JS 2H 3H", 0, 5, 6)]
    [InlineData("ace and king of hearts are worth one", "AH KH 2S", 0, 2, 3)]
    [InlineData("king and queen of spades are worth two", "KS QS 2H", 0, 3, 4)]
    [InlineData("the ace of spades alone is worth one", "AS QS 2H", 0, 2, 3)]
    public void It_bids(string why, string hand, int partnerBid, int least, int most)
    {
        var data = (SpadesTable.New with { Phase = SpadesPhase.Bid }).WithHand(12, hand);
        data = data with { Bids = data.Bids.With(14, partnerBid) };

        Assert.True(Ask(data).Bids[12] is var bid && bid >= least && bid <= most, $"{why}: {bid}");
    }

    /// <summary>
    /// The trick lists its cards from the leader on, and seat 11 follows 14: with leader 13 and
    /// three cards, seat 12 plays last. Bids and tricks are listed for seats 11 to 14, so the
    /// player's own number is the second and its partner's the fourth.
    /// </summary>
    [Theory]
    // Its own nil.
    [InlineData("the highest heart below the discarded king", "7H KD", 14, "QH 5H", "0 0 3 4", "0 0 0 0", "QH")]
    [InlineData("leads the two of spades like any other two", "", 12, "3H 2S", "4 0 3 4", "0 0 0 0", "2S")]
    [InlineData("throws its highest card away", "7H", 11, "2D KC AS", "3 0 3 4", "0 0 0 0", "KC")]
    // Its partner's nil.
    [InlineData("covers a partner who has yet to play", "7H", 11, "2H KH", "3 3 3 0", "0 0 0 0", "KH")]
    [InlineData("trumps for a partner who would win", "3H AH", 14, "2D 5S 9S", "3 3 3 0", "0 0 0 0", "9S")]
    [InlineData("keeps out when an opponent wins anyway and the bid is made", "AH 3H 4H", 13, "2S 5D 9D", "3 1 3 0", "0 1 0 0", "5D")]
    // Its own bid.
    [InlineData("takes the trick as the last one", "3H 4H 5H", 13, "6H KH", "3 3 3 1", "0 0 0 0", "KH")]
    [InlineData("leaves the trick to its partner", "3H AH 4H", 13, "6H KH", "3 3 3 3", "0 0 0 0", "6H")]
    [InlineData("cannot win, so it saves its cards", "AH", 11, "6H KH", "3 3 3 1", "0 0 0 0", "6H")]
    [InlineData("has what it bid", "3H 4H 5H", 13, "6H KH", "3 1 3 1", "0 1 0 0", "6H")]
    [InlineData("breaks no nil of an opponent while that holds", "3H 4H 5H", 13, "6H KH", "0 3 3 1", "0 0 0 0", "6H")]
    [InlineData("leads an ace", "", 12, "2C KH AD", "3 3 3 3", "0 0 0 0", "AD")]
    [InlineData("leads low without one", "", 12, "4C KH QD", "3 3 3 3", "0 0 0 0", "4C")]
    public void It_plays(string why, string trick, uint leader, string hand, string bids, string tricks, string card)
    {
        // Spades count as broken so that a row may expect a spade to be led.
        var data = SpadesTable.New
            .WithHand(12, hand)
            .WithBids([.. bids.Split(' ').Select(int.Parse)], [.. tricks.Split(' ').Select(int.Parse)])
            .WithTrick(trick, leader) with
        { IsSpadesBroken = true };

        Assert.True(card == PlayedCard(data), $"{why}: {PlayedCard(data)}");
    }

    [Fact]
    public void It_remembers_the_ace_until_the_round_is_over()
    {
        // The same data is used for all four questions, so a different answer can only come from
        // the player's memory. Once the ace has been seen the king is the highest heart left and
        // worth leading; the end of a round forgets this, the end of a game alone does not.
        var data = SpadesTable.New.WithHand(12, "2C KH").WithBids([3, 3, 3, 3], [0, 0, 0, 0]);
        Assert.Equal("2C", PlayedCard(data));

        player.PushGame(SpadesTable.New.WithTrick("AH 3H 4H 5H"));
        Assert.Equal("KH", PlayedCard(data));

        player.PushAction("GameEnded");
        Assert.Equal("KH", PlayedCard(data));
        player.PushAction("RoundEnded");
        Assert.Equal("2C", PlayedCard(data));
    }

    [Fact]
    public void It_leads_no_suit_that_another_player_has_trumped()
    {
        var data = SpadesTable.New.WithHand(12, "2C AH").WithBids([3, 3, 3, 3], [0, 0, 0, 0]);
        Assert.Equal("AH", PlayedCard(data));

        // A spade fell on a heart lead, so even the ace of hearts could now be trumped and the low
        // club is led instead.
        player.PushGame(SpadesTable.New.WithTrick("3H 4H 5S 5H"));

        Assert.Equal("2C", PlayedCard(data));
    }

    [Fact]
    public void It_confirms_every_score_at_once()
    {
        var answers = new List<string>();
        player.OnAction += answers.Add;

        player.PushAction("Start");
        player.PushAction("RoundEnded");
        player.PushAction("GameEnded");

        // Start needs no answer, and the end of the game is confirmed with the same word as the
        // end of a round.
        Assert.Equal(["RoundEnded", "RoundEnded"], answers);
    }

    private string PlayedCard(SpadesData data)
    {
        var next = Ask(data);
        return CardNames.Name(next.Cards.GetCard(next.PlayedCards[12]));
    }

    /// <summary>
    /// Blocking is fine here because the delay is instant, and GetResult throws the player's own
    /// exception instead of an AggregateException.
    /// </summary>
    private SpadesData Ask(SpadesData data) => player.Ask(data, 12, default).GetAwaiter().GetResult();
}
