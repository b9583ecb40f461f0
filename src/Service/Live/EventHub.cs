namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices that listen, and the last events for those whose connection was lost. A device is known by its push token.</summary>
internal sealed class EventHub
{
    private const int Kept = 1000;

    private readonly Lock access = new();
    private readonly List<Listener> listeners = [];
    private readonly List<(string Device, ServiceEvent Event)> recent = [];

    /// <summary>For a device that hears of nothing before it loses its connection.</summary>
    public string LastUuid
    {
        get
        {
            lock (access)
                return recent is [.., var last] ? last.Event.Uuid : "none";
        }
    }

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
            // One that is no longer kept was before all of them.
            var heard = recent.FindLastIndex(sent => sent.Event.Uuid == lastUuid);
            missed = [.. recent.Skip(heard + 1).Where(sent => sent.Device == device).Select(sent => sent.Event)];
        }
        if (!string.IsNullOrEmpty(lastUuid))
        {
            foreach (var one in missed)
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
                recent.Add((device, one));
            recent.RemoveRange(0, Math.Max(0, recent.Count - Kept));
            told = listeners.FindAll(listener => devices.Contains(listener.Device));
        }
        foreach (var listener in told)
            listener.Tell(one);
    }

    /// <summary>Whoever has missed these events so far will not hear of them any more.</summary>
    public void Forget(IReadOnlyList<string> devices, IReadOnlyList<string> events)
    {
        lock (access)
        {
            foreach (var (i, sent) in recent.ToArray().Index())
            {
                // It keeps its place, from which somebody may go on.
                if (devices.Contains(sent.Device) && events.Contains(sent.Event.Event))
                    recent[i] = ("", sent.Event);
            }
        }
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
