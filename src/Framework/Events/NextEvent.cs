using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Events;

/// <summary>Waits until an event is raised. However the wait ends, it removes its handler.</summary>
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

    /// <summary>Waits for the next value of an element's event. The wait is cancelled when the element is destroyed.</summary>
    public static async Task<T> Value<T>(
        Component element, Action<Action<T>> subscribe, Action<Action<T>> unsubscribe, CancellationToken ct, Func<T, bool>? wanted = null)
    {
        using var gone = CancellationTokenSource.CreateLinkedTokenSource(ct, element.Lifetime);
        return await Value(subscribe, unsubscribe, gone.Token, wanted);
    }

    /// <summary>
    /// Waits for the next value of an event that <paramref name="wanted"/> accepts. Of several within one frame, it takes the last.
    /// </summary>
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
