/*
 * Pins down the packaged choice: the order of the first three backs, the number of fronts, tables
 * and avatars, and 52 cards in each set of fronts.
 */
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Cards.Tests.Content;

public sealed class PackagedContentTests
{
    [Fact]
    public void There_is_a_choice_from_the_start()
    {
        Assert.Equal(["Back_Halcot", "Back_Ruby", "Back_Evergreen"], PackagedContent.Backs.Keys.Take(3));
        Assert.Equal((4, 6, 24), (PackagedContent.Fronts.Count, PackagedContent.Tables.Count, PackagedContent.Avatars.Count));
        Assert.All(PackagedContent.Fronts.Values, fronts => Assert.Equal(52, fronts.Count));
    }
}
