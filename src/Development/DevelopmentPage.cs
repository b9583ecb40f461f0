using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>A page for developers, with a heading and a button to close it. Players never see it, so its texts aren't translated.</summary>
internal abstract class DevelopmentPage(string title, string about) : Screen
{
    private const float Margin = 40;

    private readonly Button close = Button(Icons.Close);

    /// <summary>Shows a page and does its work until the page is closed.</summary>
    public static async Task Show<T>(AppPass app, Func<AppPass, T> make, CancellationToken ct)
        where T : DevelopmentPage
    {
        await using var page = await app.Screens.Open(() => make(app), ct);
        await AsyncFlow.Branch()
            .AddBranch(page.close.Select)
            .AddBranch(BackHandler.SelectBack)
            .AddBranch(page.Work)
            .Await(ct);
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>What the page does while it is open.</summary>
    protected virtual Task Work(CancellationToken ct) => AsyncUtil.Infinite(ct);

    protected abstract SceneObject BuildContent();

    protected sealed override SceneObject Build() => Column(spacing: 24, padding: Margin).Filling().With(
        Row().GrowWidth().With(
            Column(spacing: 2).GrowWidth().With(Label(TextStyle.Page, title).OnOneLine(), Label(TextStyle.Small, about).OnOneLine()),
            close),
        BuildContent());
}
