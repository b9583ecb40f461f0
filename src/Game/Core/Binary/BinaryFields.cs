using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core.Binary;

/// <summary>
/// The fields that game messages share, each with its twin that reads it. Numbers are little-endian, and a list or a
/// table begins with the number of its entries.
/// </summary>
public static class BinaryFields
{
    /// <summary>
    /// No game has more cards, or more of anything else but moves and results of rounds. A message with thousands of cards would keep the
    /// game server busy for seconds.
    /// </summary>
    private const int MostItems = 255;

    /// <param name="writer">Takes the bytes.</param>
    /// <param name="items">The entries, in their order.</param>
    /// <param name="item">Writes an entry. A static lambda makes no garbage, of which a game server has enough.</param>
    public static void List<T>(this BinaryWriter writer, IReadOnlyList<T> items, Action<BinaryWriter, T> item)
    {
        writer.Write(items.Count);
        for (var i = 0; i < items.Count; i++)
            item(writer, items[i]);
    }

    public static List<T> List<T>(this BinaryReader reader, Func<T> item, int most = MostItems)
    {
        var count = reader.ReadInt32();
        if (count < 0 || count > most || count > reader.BaseStream.Length - reader.BaseStream.Position)
            throw new InvalidDataException($"The message cannot hold a list of {count}.");
        // The list grows only with the items that are read, so a wrong count reserves no memory.
        var items = new List<T>();
        while (items.Count < count)
            items.Add(item());
        return items;
    }

    /// <summary>The entries in the order of the message. A key that comes twice is an error.</summary>
    public static List<KeyValuePair<TKey, TValue>> Table<TKey, TValue>(this BinaryReader reader, Func<TKey> key, Func<TValue> value)
    {
        var keys = new HashSet<TKey>();
        return reader.List(() =>
        {
            var next = key();
            return keys.Add(next)
                ? KeyValuePair.Create(next, value())
                : throw new InvalidDataException($"The message has two entries for {next}.");
        });
    }

    public static void Write(this BinaryWriter writer, Card card)
    {
        writer.Write(card.ID);
        writer.Write(card.Region);
        writer.Write(card.IsKnown);
        writer.Write((byte)card.Face);
        writer.Write((byte)card.Suit);
        writer.Write(card.LastPlayedOrder);
    }

    public static Card ReadCard(this BinaryReader reader) => new(reader.ReadInt32())
    {
        Region = reader.ReadByte(),
        IsKnown = reader.ReadBoolean(),
        Face = (CardFace)reader.ReadByte(),
        Suit = (CardSuit)reader.ReadByte(),
        LastPlayedOrder = reader.ReadInt32(),
    };

    public static void Write(this BinaryWriter writer, Deck cards) => writer.List(cards, Write);

    public static Deck ReadDeck(this BinaryReader reader) => new(reader.List(reader.ReadCard));

    /// <summary>The players in seat order.</summary>
    public static void Write(this BinaryWriter writer, ImmutableArray<uint> players) =>
        writer.List(players, static (writer, player) => writer.Write(player));

    public static ImmutableArray<uint> ReadPlayers(this BinaryReader reader) => [.. reader.List(reader.ReadUInt32)];

    /// <summary>One value per player.</summary>
    public static void Write<T>(this BinaryWriter writer, SeatTable<T> table, Action<BinaryWriter, T> value)
    {
        writer.Write(table.Count);
        for (var seat = 0; seat < table.Count; seat++)
        {
            writer.Write(table.Players[seat]);
            value(writer, table.Values[seat]);
        }
    }

    public static void Write(this BinaryWriter writer, SeatTable<int> table) => writer.Write(table, static (writer, value) => writer.Write(value));

    public static void Write(this BinaryWriter writer, SeatTable<float> table) => writer.Write(table, static (writer, value) => writer.Write(value));

    public static void Write(this BinaryWriter writer, SeatTable<bool> table) => writer.Write(table, static (writer, value) => writer.Write(value));

    public static SeatTable<T> ReadSeats<T>(this BinaryReader reader, Func<T> value) => new(reader.Table(reader.ReadUInt32, value));
}
