/*
 * Fills the header with sample badges, user and wallet for the test cases. SetData then goes as
 * deep as the sample does: a null title leaves the tabs, and a null subtitle leaves the title with
 * the close button.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Gallery;

namespace Tavorin.Zorvik.Lobby.Landing;

public sealed partial class LandingView : IDataView<LandingView.Sample>, ITestCases
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Sample>("tabs", new(null)),
        new TestCase<Sample>("title", new("Friends")),
        new TestCase<Sample>("title-and-subtitle", new("Card backs", "Choose what the others see")),
    ];

    void IDataView<Sample>.SetData(Sample data)
    {
        Tabs.SetBadge(new Link.Social(), 3);
        Tabs.SetBadge(new Link.Store(), 12);
        Tabs.Select(new Link.Games());
        UpdateProfilePicture(Samples.Me);
        ShowWallet(isStore: false);
        Expand();
        if (data.Title is null)
            return;
        Collapse();
        SetNewTitle(data.Title, default).Forget();
        // The wait is started for its side effect: the button is visible until a press ends it.
        SelectClose(default).Forget();
        if (data.Subtitle is null)
            return;
        ShowSubtitle(data.Subtitle, default).Forget();
        SelectBack(default).Forget();
    }

    public sealed record Sample(string? Title, string? Subtitle = null);
}
