namespace Tavorin.Zorvik.Service.Live;

/// <summary>The devices that are connected for events at the moment.</summary>
internal sealed class EventHub
{
    /// <summary>
    /// A device has several connections for a while after it has lost one and made a new one. Only its latest are told of events: to tell
    /// thousands would delay all changes by other users.
    /// </summary>
    private const int MostOfDevice = 5;

    private readonly Lock access = new();

    /// <summary>By device, the oldest first.</summary>
    private readonly Dictionary<string, List<Listener>> listeners = [];

    public bool IsListening(string device)
    {
        lock (access)
            return listeners.ContainsKey(device);
    }

    /// <summary>Sends a device the events that it has missed, and every new one.</summary>
    public IDisposable Listen(string device, Func<IEnumerable<ServiceEvent>> findMissed, Action<ServiceEvent> tell)
    {
        var listener = new Listener(this, device, tell);
        lock (access)
        {
            if (!listeners.TryGetValue(device, out var all))
                listeners.Add(device, all = []);
            if (all.Count == MostOfDevice)
                all.RemoveAt(0);
            all.Add(listener);
        }
        // Events that happen meanwhile may be sent before the missed ones, or twice. Nobody else waits for the database.
        try
        {
            foreach (var one in findMissed())
                tell(one);
            return listener;
        }
        catch
        {
            listener.Dispose();
            throw;
        }
    }

    public void Send(string device, ServiceEvent one)
    {
        Listener[] told;
        lock (access)
            told = [.. listeners.GetValueOrDefault(device) ?? []];
        foreach (var listener in told)
            listener.Tell(one);
    }

    private void Remove(Listener listener)
    {
        lock (access)
        {
            if (listeners.TryGetValue(listener.Device, out var all) && all.RemoveAll(one => ReferenceEquals(one, listener)) > 0 && all.Count == 0)
                listeners.Remove(listener.Device);
        }
    }

    private sealed record Listener(EventHub Hub, string Device, Action<ServiceEvent> Tell) : IDisposable
    {
        public void Dispose() => Hub.Remove(this);
    }
}
