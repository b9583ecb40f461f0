using System.Net;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>The memory for connections is shared among network addresses, and only the greediest lose theirs.</summary>
public sealed class BudgetTests
{
    /// <summary>In bytes. A server that may open few files counts that much, since it can have few connections.</summary>
    private const int Connection = 1_000_000;

    private readonly List<string> closed = [];
    private readonly Budget budget = new(100 * Connection, new ManualTime());

    [Fact]
    public void The_newest_connections_of_the_address_with_the_most_are_closed()
    {
        OpenMany("home", 10);
        OpenMany("crowd", 95);
        Assert.Equal(["crowd 90", "crowd 91", "crowd 92", "crowd 93", "crowd 94"], closed);

        var later = OpenMany("friend", 1);
        Assert.Equal("crowd 89", closed[^1]);
        later[0].Add(30 * Connection);
        Assert.DoesNotContain("friend 0", closed);
        later[0].Add(60 * Connection);
        Assert.Equal("friend 0", closed[^1]);
        Assert.DoesNotContain(closed, one => one.StartsWith("home"));
    }

    [Fact]
    public void A_closed_connection_is_counted_no_more_whatever_it_still_does()
    {
        var open = OpenMany("crowd", 101);
        Assert.Equal(["crowd 100"], closed);
        open[100].Add(-Connection);
        open[100].GiveTo("home", 7);
        open[100].Dispose();
        open[0].Dispose();
        open[0].Dispose();
        Assert.Equal(99 * Connection, budget.Taken);
    }

    /// <summary>The pupils of a school use one network address. Strangers at other addresses don't keep them out.</summary>
    [Theory]
    [InlineData(true, "stranger")]
    [InlineData(false, "school")]
    public void Signed_in_users_may_have_the_connections_of_an_app_each(bool areSignedIn, string loser)
    {
        for (var i = 0; i < 70; i++)
            OpenMany("school", 1)[0].GiveTo("school", areSignedIn ? 1 + i / 7 : 0);
        OpenMany("stranger", 31);
        Assert.Equal([$"{loser} {(areSignedIn ? 30 : 0)}"], closed);
    }

    [Fact]
    public void One_user_with_hundreds_of_connections_counts_as_greedy()
    {
        for (var i = 0; i < 70; i++)
            OpenMany("greedy", 1)[0].GiveTo("greedy", 5);
        OpenMany("home", 31);
        Assert.Equal(["greedy 0"], closed);
    }

    /// <summary>Some homes can choose all but 48 bits of their IPv6 address, and others share these with their neighbours.</summary>
    [Theory]
    [InlineData(1, 80)]
    [InlineData(40, 2)]
    public void A_home_with_many_networks_counts_as_one_and_neighbours_do_not_pay_for_each_other(int networks, int connections)
    {
        OpenMany("school", 15);
        OpenMany(Network(0), 1);
        for (var i = 1; i <= networks; i++)
            OpenMany(Network(i), connections);
        OpenMany("friend", 10);
        Assert.Equal(6, closed.Count);
        Assert.All(closed, one => Assert.StartsWith(Network(1)[..12], one));
        Assert.DoesNotContain($"{Network(0)} 0", closed);

        static string Network(int home) => NetworkAddress.Of(IPAddress.Parse($"2001:db8:1:{home:x2}00::1"));
    }

    private List<Budget.Share> OpenMany(string network, int count) =>
        [.. Enumerable.Range(0, count).Select(i => budget.Open(network, Connection, () => closed.Add($"{network} {i}")))];
}
