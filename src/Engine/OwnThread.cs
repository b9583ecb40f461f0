using System.Collections.Concurrent;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// Runs a component on a thread and in a loop of its own, so that nothing the app does holds it up. Disposing it ends both. In a loop
/// moved by hand the component lives in that loop: there nothing is ever held up, and the same steps give the same result.
/// </summary>
public sealed class OwnThread<T> : IDisposable
    where T : Component
{
    private readonly GameLoop app = GameLoop.Current;
    private readonly ConcurrentQueue<Action<T>> steps = new();
    private readonly T? inApp;
    private volatile bool ended;

    /// <param name="name">That of the thread.</param>
    /// <param name="create">Makes the component, on its thread, and gets <see cref="Tell"/>.</param>
    public OwnThread(string name, Func<Action<Action>, T> create)
    {
        if (app.IsMovedByHand)
            inApp = new SceneObject(name, app.Scene.Root).Add(create(Tell));
        else
            new Thread(() => GameLoop.Guard(() => Run(name, create))) { Name = name, IsBackground = true }.Start();
    }

    /// <summary>Does something with the component, on its thread. It may fail there, which is logged.</summary>
    public void Do(Action<T> step)
    {
        if (inApp is null)
            steps.Enqueue(step);
        else
            step(inApp);
    }

    /// <summary>Tells the app something, on the app's thread. Nothing is told any more once this is disposed.</summary>
    public void Tell(Action step)
    {
        if (inApp is null)
            app.Thread.Post(_ => TellNow(), null);
        else
            TellNow();

        void TellNow()
        {
            if (!ended)
                step();
        }
    }

    public void Dispose()
    {
        ended = true;
        inApp?.Object.DestroyNow();
    }

    private void Run(string name, Func<Action<Action>, T> create)
    {
        using var loop = new GameLoop();
        var component = new SceneObject(name, loop.Scene.Root).Add(create(Tell));
        loop.Receiving += () =>
        {
            // What was asked for before the end is still done.
            var isLast = ended;
            while (steps.TryDequeue(out var step))
                GameLoop.Guard(() => step(component));
            if (isLast)
                loop.Quit();
        };
        loop.Run();
    }
}
