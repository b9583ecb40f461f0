/*
 * Supplies sample costs that take PriceTag.SetData through its cases, from a coin price to an
 * unknown cost.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Lobby.Store;

internal sealed partial class PriceTag : ITestCases
{
    /// <summary>
    /// The amount of 0 makes "free" a gift, which hides the coin and shows the localised word.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<ICost>("coins", CostGenerator.CreateHardCoin(1, 1250)),
        new TestCase<ICost>("free", CostGenerator.CreateHardCoin(1, 0)),
        new TestCase<ICost>("owned", CostGenerator.CreateOwned()),
        new TestCase<ICost>("equipped", CostGenerator.CreateOwnedAndEquipped()),
        new TestCase<ICost>("expired", CostGenerator.CreateExpired()),
        new TestCase<ICost>("unknown", CostGenerator.CreateUnknown("Shells")),
    ];

    /// <summary>
    /// Samples use the default, off the green button.
    /// </summary>
    static IScenePart ITestCases.MakeSample() => Make();
}
