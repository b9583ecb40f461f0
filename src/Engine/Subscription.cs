namespace Tavorin.Nimbrel.Engine;

/// <summary>Something to be undone once: the other half of a subscription, a scope or a hold.</summary>
public sealed class Subscription(Action end) : IDisposable
{
    private Action? end = end;

    public void Dispose() => Interlocked.Exchange(ref end, null)?.Invoke();
}
