/*
 * Checks which cards the Hearts computer player passes and plays from the first seat. Hands and
 * tricks are given as text, Ask returns the state after the choice, and the result is read back as
 * card names. The test class is also the computer's IDelay, so it notes the thinking time and
 * nobody waits for it. Cards from earlier tricks have to be shown with PushGame before Ask.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using static Tavorin.Zorvik.Game.Tests.HeartsTable;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

public class HeartsComputerPlayerTests : IDelay
{
    private readonly HeartsComputerPlayer computer;
    private double thought;

    /// <summary>
    /// xUnit makes a new instance for each case, so no computer remembers cards from another case.
    /// </summary>
    public HeartsComputerPlayerTests() => computer = new HeartsComputerPlayer(this);

    [Theory]
    [InlineData("AS KH 2C QS AH", "QS AH KH")]
    [InlineData("AC 3H JS KS TS", "3H KS JS")]
    [InlineData("KD 2C 9S TD TC", "KD TC TD")]
    public async Task Passes_what_is_dangerous_and_then_what_is_high(string hand, string passed)
    {
        var data = await computer.Ask(With(HeartsPhase.PassCards, hand), Players[0], CancellationToken.None);

        Assert.Equal(passed, CardNames.Names(data.GetPlayerPassCards(Players[0])));
        Assert.True(data.HasLockedIn(Players[0]));
        // thought keeps only the last delay, so the last wait has to be 2.25 seconds and not 0.75
        // for a single card.
        Assert.Equal(3 * 0.75, thought);
    }

    /// <summary>
    /// To lose a trick the highest card below the winning one goes: 7C under 9C, not 3C. The last
    /// player takes a trick without points with KC, and when a trick with points can't be lost, KC
    /// goes rather than TC.
    /// </summary>
    [Theory]
    // Leading, in the middle of a trick, and last.
    [InlineData("2D 5C 2S", "", "2S")]
    [InlineData("3C 7C KC", "9C AD", "7C")]
    [InlineData("KC TC", "9C", "TC")]
    [InlineData("3C KC", "9C 4C 5C", "KC")]
    [InlineData("3C 7C KC", "9C 4C 5H", "7C")]
    [InlineData("TC KC", "9C 4C 5H", "KC")]
    // With the queen of spades: she is kept, unless another player takes her.
    [InlineData("QS KD", "", "KD")]
    [InlineData("QS", "", "QS")]
    [InlineData("KS QS", "4S 5S", "KS")]
    [InlineData("3S QS", "4S KS", "QS")]
    [InlineData("3S 7S QS", "2S 8S 4S", "7S")]
    [InlineData("9S QS", "2S 8S 3H", "9S")]
    [InlineData("QS", "2S 8S 4S", "QS")]
    [InlineData("3S QS AS", "2S KS 4S", "QS")]
    // Without the led suit.
    [InlineData("KS QS AH", "4C", "QS")]
    [InlineData("5H 9H AD", "4C", "9H")]
    [InlineData("2D AD", "4C", "AD")]
    public async Task Avoids_points(string hand, string trick, string played) => Assert.Equal(played, await Play(hand, trick));

    /// <summary>
    /// Six points with one player and none elsewhere are enough, whether they are the computer's
    /// own or another's. Five are too few, and in "0 1 0 7" two players have points.
    /// </summary>
    [Theory]
    [InlineData("0 0 0 6", "KC")]
    [InlineData("6 0 0 0", "KC")]
    [InlineData("0 1 0 7", "3C")]
    [InlineData("0 0 0 5", "3C")]
    public async Task Takes_points_when_one_player_seems_to_get_them_all(string trickScores, string played) =>
        Assert.Equal(played, await Play("3C KC", "9C 4C 5H", trickScores));

    [Theory]
    [InlineData("AH 2D", "", "", "AH")]
    [InlineData("KH 2D", "", "", "2D")]
    [InlineData("KH 2D", "", "AH", "KH")]
    [InlineData("QH 2D", "", "AH", "2D")]
    [InlineData("3C KC", "9C", "AC", "KC")]
    [InlineData("3C QC", "9C", "AC", "3C")]
    [InlineData("3D KD", "9C", "AD", "3D")]
    public async Task Takes_points_early_only_with_a_card_that_can_not_be_beaten(string hand, string trick, string seen, string played)
    {
        // The state given to Ask doesn't show these cards as played, so the computer has to
        // remember them. With AH seen, KH can't be beaten, but QH still can.
        computer.PushGame(With(HeartsPhase.Play).WithTrick(seen));

        Assert.Equal(played, await Play(hand, trick, "0 0 0 6"));
    }

    Task IDelay.Delay(double seconds, CancellationToken ct)
    {
        thought = seconds;
        return Task.CompletedTask;
    }

    private async Task<string> Play(string hand, string trick, string trickScores = "0 0 0 0")
    {
        // Hearts count as broken, so that a heart may be led.
        var data = With(HeartsPhase.Play, hand).WithTrick(trick) with { IsHeartsBroken = true, TrickScore = Numbers(trickScores) };
        var next = await computer.Ask(data, Players[0], CancellationToken.None);
        return CardNames.Name(next.Cards.GetCard(next.PlayedCards[Players[0]]));
    }
}
