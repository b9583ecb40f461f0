/*
 * Supplies sample texts for the bubble and a way to show it without a running tour.
 */
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Tour;

public sealed partial class TutorialArrow : ITestCases
{
    /// <summary>
    /// "plain" leaves EnableChapterCount off, so its 2/6 is set but hidden. "long-texts" repeats a
    /// sentence four times to make the bubble tall.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("plain", new("Your menu", "This is your id. Give it to your friends, and they can find you.", new(2, 6))),
        new TestCase<Data>("chapter", new("The store", "Spend your coins here.", new(5, 6), EnableChapterCount: true)),
        new TestCase<Data>("long-texts", new(
            "Everything that you can put on the table",
            string.Concat(Enumerable.Repeat("Choose the cards that you like best, and all your friends see them, too. ", 4)),
            new(6, 6),
            EnableChapterCount: true)),
    ];

    /// <summary>The bubble alone, without an element to point at.</summary>
    static IScenePart ITestCases.MakeSample()
    {
        var bubble = Make();
        // Created hides the bubble, and Show, which would reveal it, needs a target. Without one,
        // Place returns at once and leaves the position alone.
        bubble.item.SetInstantVisibility(true);
        return bubble;
    }
}
