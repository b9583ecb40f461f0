/*
 * Makes a test case for each listed id, named in lower case, such as "hardcoin" for "HardCoin".
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.Gallery;

namespace Tavorin.Zorvik.Lobby.Store;

public sealed partial class StoreCard : ITestCases
{
    /// <summary>
    /// Single throws unless exactly one item of StorePages has the id.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. new[] { "Front", "Back", "Table", "Avatar", "Pack", "HardCoin", "Taken", "Owned", "Worn", "Offer", "Ended" }.Select(id =>
            new TextTestCase<Data>(id.ToLowerInvariant(), () => new(StorePages.Items.Single(item => item.Id == id), StorePages.Owned))),
    ];

    static IScenePart ITestCases.MakeSample() => Make();
}
