using System.Collections.Concurrent;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// Runs a component on its own thread, in its own loop, so that a busy app doesn't delay it. Disposing this ends both. In
/// a loop moved by hand, the component lives in the app's loop, so that the same steps always give the same result.
/// </summary>
public sealed class OwnThread<T> : IDisposable
    where T : Component
{
    private readonly GameLoop app = GameLoop.Current;
    private readonly ConcurrentQueue<Action<T>> steps = new();
    private readonly T? inApp;
    private volatile bool ended;

    /// <param name="name">The thread's name.</param>
    /// <param name="create">Makes the component on its thread. Its argument is <see cref="Tell"/>.</param>
    public OwnThread(string name, Func<Action<Action>, T> create)
    {
        if (app.IsMovedByHand)
            inApp = new SceneObject(name, app.Scene.Root).Add(create(Tell));
        else
            new Thread(() => GameLoop.Guard(() => Run(name, create))) { Name = name, IsBackground = true }.Start();
    }

    /// <summary>Runs a step with the component, on its thread. An error there is logged.</summary>
    public void Do(Action<T> step)
    {
        if (inApp is null)
            steps.Enqueue(step);
        else
            step(inApp);
    }

    /// <summary>Runs a step on the app's thread, unless this was disposed before.</summary>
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
            // Steps that were queued before the end still run.
            var isLast = ended;
            while (steps.TryDequeue(out var step))
                GameLoop.Guard(() => step(component));
            if (isLast)
                loop.Quit();
        };
        loop.Run();
    }
}
