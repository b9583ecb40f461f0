namespace Tavorin.Nimbrel.Collections;

/// <summary>Random picks and orders for lists, such as decks.</summary>
public static class GenericExtensions
{
    [ThreadStatic]
    private static Random? chosen;

    /// <summary>The random numbers for decks and picks. A trial that has to be repeatable sets its own, which hold for its thread.</summary>
    public static Random Random
    {
        get => chosen ?? Random.Shared;
        set => chosen = value;
    }

    /// <summary>Shuffles in place, every order being equally likely, and returns the same list.</summary>
    public static IList<T> Shuffle<T>(this IList<T> list)
    {
        list.Shuffle(Random);
        return list;
    }

    public static void Shuffle<T>(this IList<T> list, Random random)
    {
        for (var last = list.Count - 1; last > 0; last--)
        {
            var drawn = random.Next(last + 1);
            (list[drawn], list[last]) = (list[last], list[drawn]);
        }
    }

    /// <summary>One of the items, each with the same chance, in a single walk: the i-th one replaces the pick with a chance of 1 in i.</summary>
    public static T GetRandom<T>(this IEnumerable<T> sequence)
    {
        var (pick, count) = (default(T), 0);
        foreach (var item in sequence)
        {
            if (Random.Next(++count) == 0)
                pick = item;
        }
        return count > 0 ? pick! : throw new InvalidOperationException("Sequence was empty");
    }

    public static T PushBack<T>(this IList<T> list, T item)
    {
        list.Add(item);
        return item;
    }

    public static T PushFront<T>(this IList<T> list, T item)
    {
        list.Insert(0, item);
        return item;
    }

    /// <summary>Takes the first item out of the list; the default value if the list is empty.</summary>
    public static T? PopFront<T>(this IList<T> list) => list.Count > 0 ? list.Take(0) : default;

    /// <summary>
    /// Takes a random item out of the list; the default value if the list is empty.
    /// Use it for decoration only: it leaves <see cref="Random"/> alone, so that a trial deals the same cards whatever the screen shows.
    /// </summary>
    public static T? PopRandom<T>(this IList<T> list) => list.Count > 0 ? list.Take(Random.Shared.Next(list.Count)) : default;

    private static T Take<T>(this IList<T> list, int index)
    {
        var item = list[index];
        list.RemoveAt(index);
        return item;
    }
}
