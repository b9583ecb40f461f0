/*
 * Shows the loading screen in the gallery, once while it loads and twice with an error, each time
 * in a newly opened view.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Gallery;

internal sealed class LoadingPages : IGalleryPages
{
    static LoadingPages() => GameContent.Register();

    public IEnumerable<GalleryPage> Pages =>
    [
        new("loading/loading", _ => Open().BeginLoading()) { Seconds = 1.2 },
        new("loading/fatal-error", _ => Fail("server_full", "server_full_body", isNonFatal: false)),
        new("loading/error-with-retry", _ => Fail("connection_lost", "connection_lost_body", isNonFatal: true)),
    ];

    private static LoadingScreenView Open() => ViewController.Create().OpenView<LoadingScreenView>();

    /// <summary>
    /// The names become text keys, so each needs an entry under "errors.". The flag separates the
    /// error with a retry from the fatal one.
    /// </summary>
    private static Task Fail(string title, string body, bool isNonFatal) => Open().BeginErrorMessage(
        $"view.maingame.errors.{title}".Localise(), $"view.maingame.errors.{body}".Localise(), isNonFatal);
}
