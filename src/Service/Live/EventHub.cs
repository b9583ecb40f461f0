namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices that are connected for events at the moment.</summary>
internal sealed class EventHub
{
    private readonly Lock access = new();
    private readonly List<Listener> listeners = [];

    public bool IsListening(string device)
    {
        lock (access)
            return listeners.Exists(listener => listener.Device == device);
    }

    /// <summary>Sends a device the events that it has missed, and then every new one.</summary>
    public IDisposable Listen(string device, Func<IEnumerable<ServiceEvent>> findMissed, Action<ServiceEvent> tell)
    {
        var listener = new Listener(this, device, tell);
        // Events that happen meanwhile wait until the missed ones are sent. Some of them may be sent twice.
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
