/*
 * Pins down the byte layout of a saved Euchre game and checks that it can be read back. The tests
 * serialize a state, compare the length and chosen slices with fixed numbers and then deserialize
 * it, so a change of the format shows up here first.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Euchre;
using static Tavorin.Zorvik.Game.Tests.EuchreTable;

namespace Tavorin.Zorvik.Game.Tests.Euchre;

public class EuchreSerializerTests
{
    private static readonly EuchreSerializer Serializer = new(new EuchreGameConfig { PickerDrawsUpCard = true });

    [Fact]
    public void A_new_game_takes_510_bytes()
    {
        var message = Serializer.Serialize(New);

        Assert.Equal(510, message.Length);
        // Numbers take four bytes, the lowest first: after one leading byte come the 4 players and
        // then their ids, beginning with 11.
        Assert.Equal([2, 4, 0, 0, 0, 11, 0, 0, 0], message[..9]);
        // The dealer, the number of cards, and the ace of clubs, which was never moved.
        Assert.Equal([14, 0, 0, 0, 24, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 0, 0, 0, 0], message[21..41]);
        Assert.True(Serializer.Deserialize(message).Config.PickerDrawsUpCard);
    }

    [Fact]
    public void Only_what_is_decided_is_written()
    {
        var data = New with { Trump = TrumpData.Passed, Alone = new AloneData(true, false, 7), TrickWinner = 12, InTurnId = 13 };

        var message = Serializer.Serialize(data);

        // Trump adds 5 bytes, Alone 6 and TrickWinner 4 to the 510 of a new game, where each has
        // just its marker byte.
        Assert.Equal(525, message.Length);
        Assert.Equal([1, 0, 255, 255, 255, 255, 1, 1, 0, 7, 0, 0, 0, 1, 12, 0, 0, 0, 13], message[321..340]);
        var read = Serializer.Deserialize(message);
        Assert.Equal((data.Trump, data.Alone, data.TrickWinner), (read.Trump, read.Alone, read.TrickWinner));
    }

    [Fact]
    public void A_deck_that_would_take_seconds_to_sort_is_refused()
    {
        // Writing sets no limit, so the refusal has to come from the reading side.
        var message = Serializer.Serialize(New with { Cards = new Deck(Enumerable.Range(0, 20_000).Select(id => new Card(id))) });

        Assert.Throws<InvalidDataException>(() => Serializer.Deserialize(message));
    }
}
