/*
 * Checks the byte layout of the Gin Rummy state and score records, and that a record which was
 * read is written again with the same bytes. Two tests compare with literal bytes, so a change of
 * the layout has to change them too. The third puts played states through both serializers. The
 * score has a record of its own, so the two results are joined before they are compared.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.Tests.GinRummyTable;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummySerializerTests : LoopTest
{
    private static readonly GinRummyStateSerializer States = new();
    private static readonly GinRummyScoreSerializer Scores = new();

    [Fact]
    public void An_empty_score_takes_46_bytes()
    {
        var message = Scores.Serialize(GinRummyScoreData.Empty);

        // 1 + 8 + 32 + 1 + 4 bytes make the 46.
        Assert.Equal([5, .. Enumerable.Repeat<byte>(255, 8), .. new byte[32], 3, 0, 0, 0, 0], message);
        Assert.Equal(message, Scores.Serialize(Scores.Deserialize(message)));
    }

    [Fact]
    public void A_new_game_has_no_player_and_no_card_in_its_open_fields()
    {
        // The ID 258 needs two bytes, so its 2, 1, 0, 0 below shows that the low byte comes first.
        var message = States.Serialize(new GinRummyDefinition().NewGame([258, 3], 30));

        Assert.Equal([4, 2, 0, 0, 0, 2, 1, 0, 0, 3, 0, 0, 0, 52, 0, 0, 0], message[..17]);
        Assert.Equal(
            "FFFFFFFF 00000000 00 FFFFFFFF FFFFFF7F FFFFFFFF FFFFFFFF FFFFFF7F 00 FFFFFFFF".Replace(" ", ""),
            Convert.ToHexString(message[641..675]));
        // At the end: two players without melds, two without points, no discarded card, and two tables of move times.
        Assert.Equal(675 + 20 + 20 + 4 + 20 + 20, message.Length);
        // 715 is 675 + 20 + 20, so the slice begins at the missing discarded card, int.MaxValue.
        // The table after it has 2 entries, the first with player 258 and 30 as a float,
        // 0x41F00000.
        Assert.Equal([255, 255, 255, 127, 2, 0, 0, 0, 2, 1, 0, 0, 0, 0, 0xF0, 0x41], message[715..731]);
    }

    [Fact]
    public void Both_records_are_read_as_they_were_written()
    {
        var dealt = new GinRummyDefinition().NewGame(Players, 30) with { DealerId = 3, PlayedRounds = 2 };
        var taken = dealt.Deal(new Random(4)).TakeUpCard(7) with { InTurnId = 7 };
        var knocked = With(GinRummyPhase.Knock, "AS 2S 3S 4S 8H 8D 8C JH JD JC KD", "AC 2C 3C 4C 6H 6S 6D 5S TH 8S")
            .AcceptKnock(7)
            .CalculateScore();

        foreach (var data in new[] { taken, knocked })
        {
            var (state, score) = (States.Serialize(data), Scores.Serialize(data.ScoreData));
            var read = States.Deserialize(state) with { ScoreData = Scores.Deserialize(score) };

            // Equal bytes would not reveal a field that is neither written nor read, so the lines
            // below compare the data as well.
            Assert.Equal(state, States.Serialize(read));
            Assert.Equal(score, Scores.Serialize(read.ScoreData));
            Assert.Equal(data.ToString(), read.ToString());
            Assert.Equal(data.Melds[7].Select(meld => meld.ToString()), read.Melds[7].Select(meld => meld.ToString()));
            Assert.Equal((data.UpCardDecision, data.KnockingDecision), (read.UpCardDecision, read.KnockingDecision));
            Assert.Equal((data.ScoreData.Attacker, data.ScoreData.BonusScore), (read.ScoreData.Attacker, read.ScoreData.BonusScore));
        }
    }
}
