using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>A page that shows some of the app's inner life, and lets a developer cause what else only happens by itself.</summary>
/// <param name="Title">What stands on its button.</param>
/// <param name="Show">Ends when the page is closed.</param>
internal sealed record DeveloperPage(string Title, ExecuteAsync Show)
{
    /// <summary>In the order of their buttons.</summary>
    public static readonly IReadOnlyList<DeveloperPage> All =
    [
        new("Rooms and friends", CompanyView.Show),
        new("Content", DevelopmentPage.Show<RemoteContentTest>),
        new("Games", DevelopmentPage.Show<GamesPage>),
        new("Legal texts", DevelopmentPage.Show<LegalPage>),
        new("Notices", Notices.Show),
    ];
}
