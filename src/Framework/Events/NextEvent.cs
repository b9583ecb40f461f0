using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Events;

/// <summary>Waits until an event is raised. However the wait ends, its handler is gone.</summary>
public static class NextEvent
{
    public static async Task Raised(Action<Action> subscribe, Action<Action> unsubscribe, CancellationToken ct)
    {
        var raised = new Signal();
        subscribe(raised.Set);
        try
        {
            await raised.Wait(ct);
        }
        finally
        {
            unsubscribe(raised.Set);
        }
    }

    /// <summary>What an element tells next. When it goes, the wait ends cancelled.</summary>
    public static async Task<T> Value<T>(
        Component element, Action<Action<T>> subscribe, Action<Action<T>> unsubscribe, CancellationToken ct, Func<T, bool>? wanted = null)
    {
        using var gone = CancellationTokenSource.CreateLinkedTokenSource(ct, element.Lifetime);
        return await Value(subscribe, unsubscribe, gone.Token, wanted);
    }

    /// <summary>What the event told, if it was wanted; of several values within one frame the last.</summary>
    public static async Task<T> Value<T>(
        Action<Action<T>> subscribe, Action<Action<T>> unsubscribe, CancellationToken ct, Func<T, bool>? wanted = null)
    {
        var told = default(T)!;
        Action<T>? note = null;
        await Raised(
            raised => subscribe(note = value =>
            {
                if (wanted?.Invoke(value) == false)
                    return;
                told = value;
                raised();
            }),
            _ => unsubscribe(note!),
            ct);
        return told;
    }
}
