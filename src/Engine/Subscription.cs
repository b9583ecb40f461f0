namespace Tavorin.Nimbrel.Engine;

/// <summary>Runs an action once when it is disposed, to end a subscription or a pause.</summary>
public sealed class Subscription(Action end) : IDisposable
{
    private Action? end = end;

    public void Dispose() => Interlocked.Exchange(ref end, null)?.Invoke();
}
