/*
 * Checks the binary message format through a small serializer for lists of owners and cards. It
 * compares exact bytes, reads them back, and makes sure that repeated entries, impossible counts
 * and messages of another kind are turned away.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class BinaryTests
{
    private static readonly CardsByOwner Serializer = new();

    [Fact]
    public void A_message_is_its_kind_and_then_its_fields()
    {
        var card = new Card(5) { Region = 2, IsKnown = true, Face = CardFace.Queen, Suit = CardSuit.Hearts, LastPlayedOrder = -1 };

        var message = Serializer.Serialize([KeyValuePair.Create("42", card)]);

        // In order: kind 4, the count 1 as four bytes, the text "42" after its length 2, then the
        // card: id 5 in four bytes, region 2, known 1, queen 12, hearts 3, and -1 as four times
        // 255.
        Assert.Equal([4, 1, 0, 0, 0, 2, 0x34, 0x32, 5, 0, 0, 0, 2, 1, 12, 3, 255, 255, 255, 255], message);
        // The extra byte 99 shows that whatever follows the last field is ignored.
        var (owner, read) = Assert.Single(Serializer.Deserialize([.. message, 99]));
        Assert.Equal(("42", card.ToString()), (owner, read.ToString()));
    }

    [Fact]
    public void An_entry_that_comes_twice_is_refused()
    {
        var entry = KeyValuePair.Create("42", Card.None);

        Assert.Throws<InvalidDataException>(() => Serializer.Deserialize(Serializer.Serialize([entry, entry])));
    }

    /// <summary>A list that reserved memory for as many entries as a message names would let any sender fill it.</summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(10_000_000)]
    public void A_count_that_the_message_cannot_hold_is_refused(int count)
    {
        var message = Serializer.Serialize([KeyValuePair.Create("42", Card.None)]);
        // The count starts at offset 1, right after the kind byte.
        BitConverter.TryWriteBytes(message.AsSpan(1), count);

        var before = GC.GetAllocatedBytesForCurrentThread();
        Assert.ThrowsAny<SystemException>(() => Serializer.Deserialize(message));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_000_000);
    }

    /// <summary>
    /// The first byte alone decides: a 4 further back does not help, and an empty message has no
    /// kind.
    /// </summary>
    [Theory]
    [InlineData(new byte[] { 4 }, true)]
    [InlineData(new byte[] { 3, 4 }, false)]
    [InlineData(new byte[0], false)]
    public void Receivers_take_the_messages_of_their_kind(byte[] message, bool isValid) =>
        Assert.Equal(isValid, Serializer.IsValid(message));

    private sealed class CardsByOwner() : BinarySerializer<List<KeyValuePair<string, Card>>>(SerializerId.GinRummyState)
    {
        protected override void Write(BinaryWriter writer, List<KeyValuePair<string, Card>> data) =>
            writer.List(data, (writer, entry) =>
            {
                writer.Write(entry.Key);
                writer.Write(entry.Value);
            });

        /// <summary>
        /// Table reads the layout that List writes, but refuses a key it has already read.
        /// </summary>
        protected override List<KeyValuePair<string, Card>> Read(BinaryReader reader) => reader.Table(reader.ReadString, reader.ReadCard);
    }
}
