using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Nimbrel.Views;

/// <summary>
/// Runs the work behind a press on a form, a row or a button. That part can't be pressed again meanwhile, and
/// shows a spinner if the work takes a while. The rest of the page can still be used.
/// </summary>
public static class Busy
{
    /// <summary>Runs some work, shows its failure in a dialog, and enables the part again. Answers whether the work succeeded.</summary>
    /// <param name="part">The element that the user has pressed, or the form or row around it.</param>
    /// <param name="work">Fails with an exception, or returns one, as the managers do.</param>
    public static async Task<bool> DoAndTell(this IScenePart part, Func<Task> work)
    {
        var sign = part.Object.GetOrAdd<WorkSign>();
        sign.Begin();
        Exception? failure;
        try
        {
            var task = work();
            await task;
            failure = task is Task<Exception?> told ? told.Result : null;
        }
        catch (Exception error)
        {
            failure = error;
        }
        sign.End();
        // If the user has left the page meanwhile, the failure isn't shown.
        if (failure is not (null or OperationCanceledException) && sign.IsAlive)
            await Dialog.ShowException(failure, sign.Lifetime);
        return failure is null;
    }

    /// <inheritdoc cref="DoAndTell(IScenePart, Func{Task})"/>
    /// <remarks>This overload is for <c>async () => await …</c>, which would drop the result otherwise.</remarks>
    public static Task<bool> DoAndTell(this IScenePart part, Func<Task<Exception?>> work) => part.DoAndTell((Func<Task>)work);

    /// <summary>Covers the whole screen with a loader while the app fetches something that the next page can't do without.</summary>
    /// <param name="work">The work. If it fails, so does this method.</param>
    /// <param name="ct">Cancels the work.</param>
    /// <param name="patience">The seconds until the loader is shown.</param>
    /// <param name="canCancel">Whether the loader has a button that does the same as the back key.</param>
    public static async Task<T> Cover<T>(
        Func<CancellationToken, Task<T>> work, CancellationToken ct, double patience = 0.25, bool canCancel = false)
    {
        using var done = CancellationTokenSource.CreateLinkedTokenSource(ct);
        ShowLater(patience, canCancel, done.Token).Forget();
        try
        {
            return await work(ct);
        }
        finally
        {
            done.Cancel();
        }
    }

    /// <inheritdoc cref="Cover{T}"/>
    public static Task Cover(Func<CancellationToken, Task> work, CancellationToken ct, double patience = 0.25) => Cover(
        async token =>
        {
            await work(token);
            return true;
        },
        ct,
        patience);

    /// <summary>Like <see cref="Cover{T}"/>, for work that may take long: the back key ends the wait with a result of its own.</summary>
    public static Task<T> CoverUntilBack<T>(Select<T> work, T back, CancellationToken ct, double patience = 1, bool canCancel = false) => Cover(
        end => AsyncFlow.Together<T>().Add(work).Add(BackHandler.SelectBack, () => back).AwaitAny(end), ct, patience, canCancel);

    private static async Task ShowLater(double patience, bool canCancel, CancellationToken done)
    {
        await Clock.Delay(patience, done);
        await using var loader = await ViewController.Instance!.Open(() => new LoaderView(), done);
        loader.Show();
        if (canCancel)
            loader.OfferCancel();
        await AsyncUtil.Infinite(done);
        await loader.Hide(CancellationToken.None);
    }

    /// <summary>A spinner over the part that works, which is faded meanwhile.</summary>
    private sealed class WorkSign : Component
    {
        /// <summary>The seconds until the spinner is shown. Most work ends before that.</summary>
        private const float Patience = 0.25f;

        private const float Largest = 36;

        private readonly List<(SceneObject Part, float Opacity)> pale = [];
        private SceneObject? spinner;
        private int running;

        public void Begin()
        {
            Object.Interactive = false;
            if (running++ == 0)
                After(Patience, Show);
        }

        public void End()
        {
            if (--running > 0 || !IsAlive)
                return;
            Object.Interactive = true;
            spinner?.Destroy();
            spinner = null;
            foreach (var (part, opacity) in pale)
                part.Opacity = opacity;
            pale.Clear();
        }

        private void Show()
        {
            if (running == 0 || spinner is not null)
                return;
            foreach (var part in Object.Children)
            {
                pale.Add((part, part.Opacity));
                part.Opacity *= 0.3f;
            }
            var size = MathF.Min(Largest, Object.Height * 0.6f);
            spinner = new SceneObject("working", Object) { Size = new(size) }.Floating().Centred();
            spinner.Add(new Spinner { Color = Theme.Accent });
        }
    }
}
