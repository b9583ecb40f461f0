using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Nimbrel.Views;

/// <summary>
/// What a press on a form, a row or a button sets to work. That part can't be pressed again meanwhile, and shows that it works if it takes
/// a while; everything around it stays open to the person.
/// </summary>
public static class Busy
{
    /// <summary>Does something, shows its failure, and gives the part back. Answers whether it worked.</summary>
    /// <param name="part">What the person has pressed, or all that belongs to it.</param>
    /// <param name="work">Its failure is that of the task, or its result, as managers tell theirs.</param>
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
        // Whoever has left the page hears no more of it.
        if (failure is not (null or OperationCanceledException) && sign.IsAlive)
            await Dialog.ShowException(failure, sign.Lifetime);
        return failure is null;
    }

    /// <inheritdoc cref="DoAndTell(IScenePart, Func{Task})"/>
    /// <remarks>Also for <c>async () => await …</c>, which would drop the result otherwise.</remarks>
    public static Task<bool> DoAndTell(this IScenePart part, Func<Task<Exception?>> work) => part.DoAndTell((Func<Task>)work);

    /// <summary>Covers the whole screen while something is fetched without which there is nothing to show, if it takes a while.</summary>
    /// <param name="work">Its failure is that of the task.</param>
    /// <param name="ct">Ends the work.</param>
    /// <param name="patience">After so many seconds people see that they have to wait.</param>
    public static async Task<T> Cover<T>(Func<CancellationToken, Task<T>> work, CancellationToken ct, double patience = 0.25)
    {
        using var done = CancellationTokenSource.CreateLinkedTokenSource(ct);
        ShowLater(patience, done.Token).Forget();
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

    private static async Task ShowLater(double patience, CancellationToken done)
    {
        await Clock.Delay(patience, done);
        await using var loader = await ViewController.Instance!.Open(() => new LoaderView(), done);
        loader.Show();
        await AsyncUtil.Infinite(done);
        await loader.Hide(CancellationToken.None);
    }

    /// <summary>A spinner in front of what has paled.</summary>
    private sealed class WorkSign : Component
    {
        /// <summary>Most answers come before anybody would see it.</summary>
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
