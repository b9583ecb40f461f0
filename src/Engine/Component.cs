namespace Tavorin.Nimbrel.Engine;

/// <summary>Implemented by components that are updated in every frame.</summary>
public interface IUpdated
{
    void Update();
}

/// <summary>Implemented by components that are updated after all updates and tweens of the frame.</summary>
public interface ILateUpdated
{
    void LateUpdate();
}

/// <summary>A piece of behaviour or looks on a scene object.</summary>
public abstract class Component : IScenePart
{
    private CancellationTokenSource? lifetime;
    private bool enabled = true;
    private bool started;

    /// <summary>The object this component was added to.</summary>
    public SceneObject Object { get; private set; } = null!;

    public bool IsAlive { get; private set; } = true;

    /// <summary>Whether the component is switched on. On an inactive object it does nothing all the same.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            enabled = value;
            if (Object is not null)
                Refresh();
        }
    }

    /// <summary>Whether the component is enabled and its object is active in the hierarchy.</summary>
    public bool IsActive { get; private set; }

    /// <summary>Cancelled when the component is destroyed: no wait outlives its element.</summary>
    public CancellationToken Lifetime
    {
        get
        {
            // Late work may ask for the token after the component or its object was destroyed.
            if (!IsAlive || (lifetime is null && Object?.IsWithinDestroyed == true))
                return new CancellationToken(canceled: true);
            return (lifetime ??= new CancellationTokenSource()).Token;
        }
    }

    public static implicit operator SceneObject(Component component) => component.Object;

    public void Destroy() => Object.Remove(this);

    /// <summary>Calls a step of this component some seconds of frame time ahead.</summary>
    public ScheduledCall After(double seconds, Action step) => GameLoop.Current.Timers.Schedule(this, step, seconds, null);

    /// <summary>Calls a step of this component again and again.</summary>
    public ScheduledCall Every(double seconds, Action step) => GameLoop.Current.Timers.Schedule(this, step, seconds, seconds);

    /// <summary>Runs inside the call that adds the component to its object, before the caller's next line.</summary>
    protected virtual void Created()
    {
    }

    /// <summary>Runs once, before the first frame in which the component is active.</summary>
    protected virtual void Started()
    {
    }

    protected virtual void Activated()
    {
    }

    protected virtual void Deactivated()
    {
    }

    protected virtual void Destroyed()
    {
    }

    /// <summary>The window was minimised, or shown again.</summary>
    protected internal virtual void AppPaused(bool paused)
    {
    }

    protected internal virtual void AppQuitting()
    {
    }

    internal void AddTo(SceneObject owner)
    {
        if (Object is not null)
            throw new InvalidOperationException($"This {GetType().Name} is already part of \"{Object.Name}\".");
        Object = owner;
        Created();
        Refresh();
    }

    /// <summary>Brings <see cref="IsActive"/> up to date with the object and tells the component about a change.</summary>
    internal void Refresh()
    {
        var active = IsAlive && enabled && Object.IsActive;
        if (active == IsActive)
            return;
        IsActive = active;
        GameLoop.Current.Scene.Track(this, active);
        GameLoop.Guard(active ? Activated : Deactivated);
        GameLoop.Current.NeedsDrawing = true;
    }

    internal void Start()
    {
        if (started || !IsActive)
            return;
        started = true;
        GameLoop.Guard(Started);
    }

    internal void End()
    {
        if (!IsAlive)
            return;
        IsAlive = false;
        Refresh();
        GameLoop.Guard(Destroyed);
        lifetime?.Cancel();
        lifetime?.Dispose();
    }
}
