/*
 * Checks the random and the end-of-list helpers for collections. Draws replaces chance with zeros
 * to fix the exact sequence of draws, and a seeded Random checks fairness.
 */
using Tavorin.Nimbrel.Collections;

namespace Tavorin.Nimbrel.Tests.Collections;

public sealed class ListTests
{
    [Fact]
    public void The_same_draws_give_the_same_order_and_pick()
    {
        var draws = new Draws();
        var deck = new List<char>("abcd");
        deck.Shuffle(draws);
        // Each draw swaps the last open place with place 0: abcd becomes dbca, then cbda, then
        // bcda.
        Assert.Equal("bcda", string.Concat(deck));
        Assert.Equal([4, 3, 2], draws.Limits);

        GenericExtensions.Random = draws = new Draws();
        try
        {
            // An item replaces the choice whenever its draw is zero, with limits growing by one,
            // so constant zeros leave the last item.
            Assert.Equal('c', "abc".GetRandom());
            Assert.Equal([1, 2, 3], draws.Limits);
        }
        finally
        {
            // The source of chance is static and would otherwise stay replaced for later tests.
            GenericExtensions.Random = Random.Shared;
        }
    }

    [Fact]
    public void Every_order_of_a_deck_is_equally_likely()
    {
        var random = new Random(7);
        var orders = new Dictionary<string, int>();
        for (var deal = 0; deal < 24_000; deal++)
        {
            var deck = new List<char>("abcd");
            deck.Shuffle(random);
            var order = string.Concat(deck);
            orders[order] = orders.GetValueOrDefault(order) + 1;
        }
        Assert.Equal(24, orders.Count);
        // Four cards have 24 orders, so 24,000 deals give about 1000 of each; the fixed seed makes
        // the counts repeatable.
        Assert.All(orders.Values, times => Assert.InRange(times, 850, 1150));
    }

    [Fact]
    public void Items_are_taken_out_until_none_is_left()
    {
        var list = new List<string> { "b" };
        Assert.Equal("a", list.PushFront("a"));
        Assert.Equal("c", list.PushBack("c"));
        Assert.Equal("a", list.PopFront());
        Assert.Equal(["b", "c"], new[] { list.PopRandom(), list.PopRandom() }.Order());
        Assert.Null(list.PopRandom());
        Assert.Null(list.PopFront());
        // Popping from an empty list gives null, but GetRandom throws.
        Assert.Equal("Sequence was empty", Assert.Throws<InvalidOperationException>(() => list.GetRandom()).Message);
    }

    /// <summary>Always draws zero, and notes each limit that it is given.</summary>
    private sealed class Draws : Random
    {
        public List<int> Limits { get; } = [];

        public override int Next(int maxValue)
        {
            Limits.Add(maxValue);
            return 0;
        }
    }
}
