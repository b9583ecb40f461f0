/*
 * Lets the computer player of Gin Rummy take single turns and checks the state it answers with.
 * Each test lays out a hand for the first player in one phase and hands it to Answer, which runs
 * the asynchronous request to its end. The delay is instant and the random source is seeded, so a
 * run can be repeated.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.Tests.GinRummyTable;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummyComputerPlayerTests : LoopTest
{
    private readonly GinRummyComputerPlayer computer = new(new InstantDelay(), new Random(1));

    /// <summary>
    /// Taking a card means throwing another. JC for KS saves nothing, as both count ten, while 9C
    /// for KS saves one point.
    /// </summary>
    [Theory]
    [InlineData("a lower card than the highest", "KS QH 9D 8C 6S 5H 3D 2C AS 7H", "JC", false)]
    [InlineData("one point less", "KS QH 9D 8C 6S 5H 3D 2C AS 7H", "9C", true)]
    [InlineData("a third card for a set", "KS KH 9D 8C 6S 5H 3D 2C AS 7H", "KC", true)]
    [InlineData("the last card that was missing", "2S 3S 4S 8H 8D 8C JH JD JC 5D", "5S", true)]
    [InlineData("nothing is missing", "AS 2S 3S 4S 8H 8D 8C JH JD JC", "AD", false)]
    public void Takes_an_open_card_that_leaves_less_deadwood(string story, string hand, string open, bool takes)
    {
        var offered = Answer(With(GinRummyPhase.TakeUpCard, hand, open: open));
        var drawn = Answer(With(GinRummyPhase.DrawCard, hand, open: open));

        Assert.True(takes == offered.UpCardDecision.HasAccepted, story);
        Assert.True(takes == offered.GetPlayerHand(Players[0]).Contains(offered.Cards.GetCard(CardNames.Id(open))), story);
        // A card from the stock is not noted as the last drawn one; the eleven cards below prove
        // that a card was drawn.
        Assert.Equal(takes ? CardNames.Id(open) : GameData.Nothing, drawn.LastDrawnCardId);
        Assert.Equal(11, drawn.GetPlayerHand(Players[0]).Count);
    }

    /// <summary>
    /// TC, KD and the two jacks all count ten, so the first two cases also fix the choice among
    /// equals. In the last two the run is worth 10, the eights 24 and the jacks 40, so the run
    /// gives its highest card, or the next one if that was just taken.
    /// </summary>
    [Theory]
    [InlineData("2S 3S 4S 8H 8D 8C JH JD 5D KD TC", "", "TC")]
    [InlineData("2S 3S 4S 8H 8D 8C JH JD 5D KD TC", "TC", "KD")]
    // All cards are melded, so the cheapest meld has to give one.
    [InlineData("AS 2S 3S 4S 8H 8D 8C JH JD JC JS", "", "4S")]
    [InlineData("AS 2S 3S 4S 8H 8D 8C JH JD JC JS", "4S", "3S")]
    public void Throws_the_most_expensive_card_that_it_can_spare(string hand, string justTaken, string thrown)
    {
        var data = With(GinRummyPhase.DiscardCard, hand) with
        {
            LastDrawnCardId = justTaken.Length > 0 ? CardNames.Id(justTaken) : GameData.Nothing,
        };

        Assert.Equal(CardNames.Id(thrown), Answer(data).LastDiscardedCard);
    }

    /// <summary>
    /// KD is thrown, which leaves the last card as deadwood. Six points are enough with 21 cards or
    /// more in the stock and again with 3, but not with 20 or 4; five are still enough at 20.
    /// </summary>
    [Theory]
    [InlineData("5D", 20, true)]
    [InlineData("6D", 21, true)]
    [InlineData("6D", 20, false)]
    [InlineData("6D", 4, false)]
    [InlineData("6D", 3, true)]
    public void Knocks_in_the_middle_of_a_round_only_with_very_little_deadwood(string deadwood, int stock, bool knocks)
    {
        var answer = Answer(With(GinRummyPhase.Knock, $"2S 3S 4S 8H 8D 8C JH JD JC KD {deadwood}", stock: stock));

        Assert.Equal(knocks, answer.KnockingDecision.HasAccepted);
        // The same card is thrown whether the player knocks or declines.
        Assert.Equal("KD", CardNames.Name(answer.GetTopPlayPileCard()));
    }

    private GinRummyData Answer(GinRummyData data) => Loop.RunUntilEnd(computer.Ask(data, Players[0], default));
}
