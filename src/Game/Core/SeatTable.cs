/*
 * Pairs players with values in two parallel arrays, where the value at an index belongs to the
 * player at that index. Lookups go through a linear search for the player's index, which suits the
 * few seats of a table. Setting values builds a new table that shares the players array and gets
 * its own values array, so tables held by earlier states keep what they said.
 */
using System.Collections;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// One value per player, in seat order. A table never changes: setting a value makes the next one.
/// </summary>
public sealed class SeatTable<T> : IReadOnlyCollection<KeyValuePair<uint, T>>
{
    private readonly uint[] players;
    private readonly T[] values;

    public SeatTable(IEnumerable<uint> players, T value)
        : this(players, _ => value)
    {
    }

    public SeatTable(IEnumerable<uint> players, Func<uint, T> valueOf)
    {
        // Copied first, because the values are then made from this copy, one call of valueOf per
        // player in seat order.
        this.players = [.. players];
        values = [.. this.players.Select(valueOf)];
    }

    public SeatTable(IEnumerable<KeyValuePair<uint, T>> entries)
    {
        var list = entries.ToList();
        players = [.. list.Select(entry => entry.Key)];
        values = [.. list.Select(entry => entry.Value)];
    }

    /// <summary>
    /// Takes both arrays as they are, without a copy, so a caller must hand over values that
    /// nothing else will write to.
    /// </summary>
    private SeatTable(uint[] players, T[] values) => (this.players, this.values) = (players, values);

    public int Count => players.Length;

    public IReadOnlyList<uint> Players => players;

    public IReadOnlyList<T> Values => values;

    public T this[uint player] => values[IndexOf(player)];

    public SeatTable<T> With(uint player, T value)
    {
        var next = (T[])values.Clone();
        next[IndexOf(player)] = value;
        return new SeatTable<T>(players, next);
    }

    public SeatTable<T> WithAll(T value) => new(players, [.. Enumerable.Repeat(value, players.Length)]);

    public T GetValueOrDefault(uint player, T missing) =>
        players.AsSpan().IndexOf(player) is >= 0 and var index ? values[index] : missing;

    /// <summary>Two states are the same if all their tables say the same.</summary>
    public override bool Equals(object? other) =>
        other is SeatTable<T> table && players.AsSpan().SequenceEqual(table.players) && values.SequenceEqual(table.values);

    /// <summary>
    /// Uses just the count and the first value. Equal tables hash alike, but so do two-player
    /// tables with the values 0, 3 and 0, 5, which Equals then tells apart.
    /// </summary>
    public override int GetHashCode() => HashCode.Combine(players.Length, values.FirstOrDefault());

    public IEnumerator<KeyValuePair<uint, T>> GetEnumerator()
    {
        for (var i = 0; i < players.Length; i++)
            yield return KeyValuePair.Create(players[i], values[i]);
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private int IndexOf(uint player) => players.AsSpan().IndexOf(player) is >= 0 and var index
        ? index
        : throw new KeyNotFoundException($"Player {player} has no seat at this table.");
}
