/*
 * Gives the tag samples by the time left rather than by a fixed end, so that they look alike
 * whenever they are shown.
 */
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Store;

internal sealed partial class TimerTag : IDataView<TimeSpan>, ITestCases
{
    /// <summary>
    /// Only "days", with 3 whole days, avoids the warning colour; the others have 0.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<TimeSpan>("days", new(3, 4, 0, 0)),
        new TestCase<TimeSpan>("last-day", new(23, 59, 0)),
        new TestCase<TimeSpan>("last-minutes", new(0, 12, 30)),
        new TestCase<TimeSpan>("over", TimeSpan.Zero),
    ];

    /// <summary>Shows the time that is left, in place of the clock.</summary>
    void IDataView<TimeSpan>.SetData(TimeSpan left)
    {
        SetData(Clock.UtcNow.UtcDateTime + left);
        // SetData does not change which part is visible, and Created leaves the clock showing.
        icon.Hidden();
        time.Shown();
    }

    static IScenePart ITestCases.MakeSample() => Make();
}
