namespace Tavorin.Nimbrel.Collections;

/// <summary>Something that happens in a scene and that any object may answer, through a <see cref="GameEventListener"/>.</summary>
public sealed class GameEvent
{
    private readonly List<GameEventListener> listeners = [];

    /// <summary>The listeners, in the order in which they registered.</summary>
    public IReadOnlyList<GameEventListener> Listeners => listeners;

    /// <summary>Calls the listeners from the last registered to the first. A listener may register and unregister any others.</summary>
    public void Raise()
    {
        foreach (var listener in Enumerable.Reverse(listeners).ToArray())
        {
            if (listeners.Contains(listener))
                listener.OnEventRaised();
        }
    }

    public void RegisterListener(GameEventListener listener)
    {
        if (!listeners.Contains(listener))
            listeners.Add(listener);
    }

    public void UnregisterListener(GameEventListener listener) => listeners.Remove(listener);
}
