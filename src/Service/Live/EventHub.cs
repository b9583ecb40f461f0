namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices that listen, and the last events for those whose connection was lost. A device is known by its push token.</summary>
internal sealed class EventHub
{
    private const int Kept = 1000;

    private readonly Lock access = new();
    private readonly List<Listener> listeners = [];
    private readonly Queue<(string Device, ServiceEvent Event)> recent = new();

    public bool IsListening(string device)
    {
        lock (access)
            return listeners.Exists(listener => listener.Device == device);
    }

    /// <summary>Tells a device of every event from now on, and of those that it has missed since the last it knows of.</summary>
    public IDisposable Listen(string device, string? lastUuid, Action<ServiceEvent> tell)
    {
        var listener = new Listener(this, device, tell);
        List<ServiceEvent> missed;
        lock (access)
        {
            listeners.Add(listener);
            missed = [.. recent.Where(sent => sent.Device == device).Select(sent => sent.Event)];
        }
        if (!string.IsNullOrEmpty(lastUuid))
        {
            // One that is no longer kept was before all of them.
            foreach (var one in missed.Skip(missed.FindIndex(one => one.Uuid == lastUuid) + 1))
                tell(one);
        }
        return listener;
    }

    public void Send(IReadOnlyList<string> devices, ServiceEvent one)
    {
        List<Listener> told;
        lock (access)
        {
            foreach (var device in devices)
                recent.Enqueue((device, one));
            while (recent.Count > Kept)
                recent.Dequeue();
            told = listeners.FindAll(listener => devices.Contains(listener.Device));
        }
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
