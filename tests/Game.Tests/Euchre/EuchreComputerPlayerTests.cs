/*
 * Checks the decisions of the Euchre computer player: ordering up, naming trump, going alone,
 * discarding and playing a card. Most tests build a state with EuchreTable, pass it through Ask
 * and look at the state that comes back. The class is itself the player's IDelay, so pauses end at
 * once and their length is left in thought. PushGame and PushAction feed the player's memory of
 * earlier cards, which xUnit starts afresh for each case by creating a new instance.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using static Tavorin.Zorvik.Game.Tests.EuchreTable;

namespace Tavorin.Zorvik.Game.Tests.Euchre;

public class EuchreComputerPlayerTests : IDelay
{
    private readonly EuchreComputerPlayer computer;
    /// <summary>
    /// Seconds of the latest pause the computer asked for; each new pause overwrites it.
    /// </summary>
    private double thought;

    public EuchreComputerPlayerTests() => computer = new EuchreComputerPlayer(this, new Random(1));

    [Theory]
    [InlineData("10 of 11 points", 12, "", "QH TH 9H JD AC", CardSuit.DEFAULT)]
    [InlineData("15 of 11 points", 12, "", "QH TH AH JD AC", CardSuit.Hearts)]
    [InlineData("the dealer counts the up card, too", 14, "", "QH TH 9H JD AC", CardSuit.Hearts)]
    [InlineData("so does the player who takes it", 12, "picker_draws_up_card", "QH TH 9H JD AC", CardSuit.Hearts)]
    [InlineData("but not when it goes to no player", 14, "erase_up_card", "QH TH 9H JD AC", CardSuit.DEFAULT)]
    [InlineData("two trumps are worth nothing", 12, "", "AH JD AC KC QC", CardSuit.DEFAULT)]
    public async Task Orders_up_with_a_good_hand(string story, uint player, string rule, string hand, CardSuit trump)
    {
        var data = With(EuchrePhase.PickUpCardTrump).WithHand(player, hand).WithUpCard("KH") with
        {
            Config = EuchreGameConfig.Read([new(rule, "True")]),
        };

        Assert.True(trump == (await Ask(data, player)).Trump.Suit, story);
        // The pause has the same range whether the computer orders up or passes.
        Assert.InRange(thought, 0.5, 0.75);
    }

    /// <summary>
    /// DEFAULT means a pass. The weak hand 9S TS QS 9C TC passes while it may, but as a stuck
    /// dealer the player has to name a suit and takes spades.
    /// </summary>
    [Theory]
    [InlineData(EuchrePhase.PickAnyTrump, "AS KS JC AC KC", CardSuit.Spades)]
    [InlineData(EuchrePhase.PickAnyTrump, "9S TS QS 9C TC", CardSuit.DEFAULT)]
    [InlineData(EuchrePhase.StickTheDealer, "9S TS QS 9C TC", CardSuit.Spades)]
    [InlineData(EuchrePhase.StickTheDealer, "9S TD AC KD QC", CardSuit.Spades)]
    public async Task Names_the_best_suit_and_of_equal_ones_the_first(EuchrePhase phase, string hand, CardSuit trump) =>
        Assert.Equal(trump, (await Ask(With(phase).WithHand(14, hand).WithUpCard("9H"), 14)).Trump.Suit);

    [Theory]
    [InlineData("JH AH KH 9C TC", 14)]
    [InlineData("JH QH KH 9C TC", GameData.NoPlayer)]
    public async Task Plays_alone_with_a_very_good_hand(string hand, uint alone)
    {
        var data = await Ask(With(EuchrePhase.AskPlayAlone, CardSuit.Hearts, maker: 14).WithHand(14, hand), 14);

        Assert.Equal(new AloneData(true, false, alone), data.Alone);
        // The partner's answer sets the second flag, leaves the lone player as decided and takes
        // no pause.
        data = await Ask(data with { Phase = EuchrePhase.AskPartnerPlayAlone }, 12);
        Assert.Equal((new AloneData(true, true, alone), 0), (data.Alone, thought));
    }

    [Fact]
    public async Task Puts_the_lowest_card_away_that_is_no_trump()
    {
        // With spades as trump, JC is the left bower and counts as a trump too. That leaves AC and
        // 9D, and the nine goes.
        var data = With(EuchrePhase.DiscardCard, CardSuit.Spades, maker: 14).WithHand(14, "9S TS QS JC AC 9D");

        Assert.Equal("9S TS QS JC AC", CardNames.Names((await Ask(data, 14)).GetPlayerHand(14)));
        Assert.InRange(thought, 0.75, 1.25);
    }

    [Theory]
    // Hearts are trump, and the computer player is 13.
    [InlineData("leads the right bower", "", 13, "JH 9H AC", "JH")]
    [InlineData("leads no trump that can be beaten, but an ace", "", 13, "AH 9H AC", "AC")]
    [InlineData("leads low without either", "", 13, "AH KC 9S", "9S")]
    [InlineData("leads a trump when it holds nothing else", "", 13, "AH 9H", "AH")]
    [InlineData("leaves the trick to its partner", "AC 9C", 11, "KC TC", "TC")]
    [InlineData("an ace that does not follow wins nothing", "9C AD QC", 14, "KC TC", "KC")]
    [InlineData("wins with the lowest card that will do", "9S TS QS", 14, "AS KS JS", "KS")]
    [InlineData("trumps as low as it can", "AS 9S KS", 14, "JH 9H", "9H")]
    [InlineData("trumps higher with the left bower", "AS QS KH", 14, "JD QH 9C", "JD")]
    [InlineData("expects the players after it to play well", "9S", 12, "KS TS", "TS")]
    [InlineData("wins early with a card that can't be beaten", "9H", 12, "JH TH", "JH")]
    public async Task Plays(string why, string trick, uint leader, string hand, string card)
    {
        // The trick is laid out from the leader on, in seat order 11, 12, 13, 14. With leader 14,
        // "AS QS KH" means that 12 played KH, which QH can't beat but the left bower JD can. With
        // leader 12, two players still follow, so KS could lose to the ace.
        var data = With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 13).WithHand(13, hand).WithTrick(trick, leader);

        Assert.True(card == await PlayedCard(data), why);
    }

    [Fact]
    public async Task Remembers_what_was_played_until_the_round_is_over()
    {
        var data = With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 13).WithHand(13, "KC 9S");
        // AC is still out and could beat the king, so the computer leads low.
        Assert.Equal("9S", await PlayedCard(data));

        // Now the ace has been seen, and KC is the highest club left.
        computer.PushGame(With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 13).WithTrick("AC 9C TC 9D"));
        Assert.Equal("KC", await PlayedCard(data));

        // Only the end of the round clears the memory, not this action.
        computer.PushAction("GameEnded");
        Assert.Equal("KC", await PlayedCard(data));
        computer.PushAction("RoundEnded");
        Assert.Equal("9S", await PlayedCard(data));
    }

    [Fact]
    public async Task Leads_trump_once_the_opponents_have_none()
    {
        var data = With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 13).WithHand(13, "QH 9S");
        Assert.Equal("9S", await PlayedCard(data));

        // The left bower is led: hearts have to be followed, and a diamond does not.
        computer.PushGame(With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 13).WithTrick("JD 9D 9H TD", leader: 13));

        // Opponents 14 and 12 both put diamonds on a trump lead, so they hold no trump. Only
        // partner 11 followed, and QH is good to lead although higher hearts haven't been seen.
        Assert.Equal("QH", await PlayedCard(data));
    }

    Task IDelay.Delay(double seconds, CancellationToken ct)
    {
        thought = seconds;
        return Task.CompletedTask;
    }

    private Task<EuchreData> Ask(EuchreData data, uint player) => computer.Ask(data, player, default);

    private async Task<string> PlayedCard(EuchreData data)
    {
        // The answer is a whole state; the card is found through the id it now has under player
        // 13.
        var next = await Ask(data, 13);
        return CardNames.Name(next.Cards.GetCard(next.PlayedCards[13]));
    }
}
