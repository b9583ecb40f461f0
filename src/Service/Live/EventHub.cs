namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices that listen at the moment.</summary>
internal sealed class EventHub
{
    private readonly Lock access = new();
    private readonly List<Listener> listeners = [];

    public bool IsListening(string device)
    {
        lock (access)
            return listeners.Exists(listener => listener.Device == device);
    }

    /// <summary>Tells a device of every event from now on, and first of those that it has missed.</summary>
    public IDisposable Listen(string device, Func<IEnumerable<ServiceEvent>> findMissed, Action<ServiceEvent> tell)
    {
        var listener = new Listener(this, device, tell);
        // Whatever happens meanwhile is told afterwards, if need be for a second time.
        lock (access)
        {
            foreach (var one in findMissed())
                tell(one);
            listeners.Add(listener);
        }
        return listener;
    }

    public void Send(string device, ServiceEvent one)
    {
        List<Listener> told;
        lock (access)
            told = listeners.FindAll(listener => listener.Device == device);
        foreach (var listener in told)
            listener.Tell(one);
    }

    private sealed record Listener(EventHub Hub, string Device, Action<ServiceEvent> Tell) : IDisposable
    {
        public void Dispose()
        {
            lock (Hub.access)
                Hub.listeners.RemoveAll(listener => ReferenceEquals(listener, this));
        }
    }
}
