namespace Tavorin.Nimbrel.Views;

/// <summary>
/// Opens and closes screens as steps of a journey. Each wait tests its token once per frame, from the next frame on, and
/// then the screen. A cancelled wait doesn't change the screen. If the screen is destroyed first, the wait is cancelled.
/// </summary>
public static class AsyncViewUtil
{
    /// <summary>Opens a screen and waits until it has loaded.</summary>
    public static async Task<T> LoadView<T>(CancellationToken ct, ViewData? viewData = null)
        where T : IView
    {
        var screen = ViewController.Instance!.OpenView<T>(viewData);
        await WaitForLoad(screen.View, ct);
        return screen;
    }

    public static Task WaitForLoad(View view, CancellationToken ct) => WaitFor(view, () => view.IsInitialized, ct);

    public static Task WaitForLoad(IView screen, CancellationToken ct) => WaitForLoad(screen.View, ct);

    public static Task WaitForShow(View view, CancellationToken ct) =>
        WaitFor(view, () => view.IsInitialized && view.State == ViewState.Shown, ct);

    public static Task WaitForShow(IView screen, CancellationToken ct) => WaitForShow(screen.View, ct);

    public static Task WaitForHide(View view, CancellationToken ct) =>
        WaitFor(view, () => view.IsInitialized && view.State == ViewState.Hidden, ct);

    public static Task WaitForHide(IView screen, CancellationToken ct) => WaitForHide(screen.View, ct);

    /// <summary>Closes a screen and waits until it has gone, or was opened again meanwhile. A cancelled wait doesn't stop the close.</summary>
    public static async Task Close(View view, CancellationToken ct)
    {
        var ended = false;
        view.OnVisualHideComplete += NoteHidden;
        view.OnVisualShow += Note;
        try
        {
            view.Close();
            await Clock.NextFrameWhen(() => ended || !view.IsAlive, ct);
        }
        finally
        {
            view.OnVisualHideComplete -= NoteHidden;
            view.OnVisualShow -= Note;
        }

        void NoteHidden(View _) => Note();

        void Note() => ended = true;
    }

    private static async Task WaitFor(View view, Func<bool> condition, CancellationToken ct)
    {
        await Clock.NextFrameWhen(() => condition() || !view.Exists(), ct);
        if (!condition())
            throw new OperationCanceledException("The screen has gone.");
    }
}
