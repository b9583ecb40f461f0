/*
 * Checks when DealPattern lets cards leave, which side they show on the way, and how long the game
 * has to wait for the deal. The class is its own behaviour provider: a test that moves cards sets
 * the pattern field first, because AnimateCard passes the transitions on to it without a null
 * check. Stepping the loop then moves the cards.
 */
namespace Tavorin.Zorvik.Table.Tests;

public sealed class DealPatternTests : TableTest, IVisualBehaviourProvider
{
    private readonly Dictionary<int, double> departures = [];
    private DealPattern? pattern;

    void IVisualBehaviourProvider.AnimateCard(CardTransition transition) => pattern!.AnimateHandDeal(transition);

    [Fact]
    public void Packets_go_round_the_table()
    {
        var time = 0.0;
        pattern = new DealPattern(Table, cardsToDeal: 9, pattern: [5, 4], () => Pile) { RegionDealCount = 2 };
        Show(Enumerable.Range(0, 18).Select(id => Card(id, Pile)));
        var start = Enumerable.Range(0, 18).Select(PlaceOf).ToArray();

        Table.VisualiseCards(Enumerable.Range(0, 18).Select(id => Card(id, id % 2 == 0 ? Corner : Hand)));
        // The time noted is the one before the step, and TryAdd keeps the first step at which a
        // card has left its start.
        for (; time < 2; time += 1 / 60.0)
        {
            Loop.Step();
            foreach (var id in Enumerable.Range(0, 18).Where(id => PlaceOf(id) != start[id]))
                departures.TryAdd(id, time);
        }

        // Cards with even ids go to the region that is laid out first. The second round begins 0.1 + 0.2 s after the first.
        Assert.All(Enumerable.Range(0, 18), id =>
            Assert.InRange(departures[id], Expected(id) - 0.001, Expected(id) + 0.1 + (2 / 60.0)));

        // For example, card 13 goes to the second region (0.2) and is the seventh card there,
        // beyond the first packet of 5 (0.3), so it is due at 0.5.
        static double Expected(int id) => (id % 2 * 0.2) + (id / 2 >= 5 ? 0.3 : 0);
    }

    [Fact]
    public void A_card_comes_from_its_dealer_face_down_and_turns_over_on_its_way()
    {
        pattern = new DealPattern(Table, cardsToDeal: 1, pattern: [1], () => Pile);
        Show(Card(0, Corner));
        var face = Visual(0).Object.Find<Sprite>()!.Artwork;

        Table.VisualiseCards([Card(0, Hand)]);
        Loop.Step();
        Assert.NotEqual(face, Visual(0).Object.Find<Sprite>()!.Artwork);
        Loop.Step(1);
        Assert.Equal(face, Visual(0).Object.Find<Sprite>()!.Artwork);
    }

    /// <summary>
    /// Ten cards go through the packets of 3 and 2 twice, while four cards don't even fill the one
    /// packet of 5.
    /// </summary>
    [Theory]
    [InlineData(10, new[] { 3, 2 }, 1.4)]
    [InlineData(4, new[] { 5 }, 0.9)]
    public void The_game_goes_on_only_after_the_deal(int cards, int[] packets, double seconds)
    {
        pattern = new DealPattern(Table, cards, packets, () => Pile)
        {
            RegionDuration = 0.3,
            PatternDuration = 0.2,
            RegionDealCount = 2,
        };

        Assert.Equal(seconds, pattern.AfterPatternDelay, 1e-6);
    }
}
