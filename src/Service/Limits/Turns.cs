namespace Tavorin.Zorvik.Service.Limits;

/// <summary>
/// Lets only a few requests run at a time. Network addresses take turns, so that many requests from one delay only that one. Any number can
/// wait: to refuse them would take the processors longer.
/// </summary>
/// <param name="places">How many requests can run at a time.</param>
internal sealed class Turns(int places)
{
    private readonly Dictionary<string, Queue<TaskCompletionSource>> waiting = [];

    /// <summary>The network addresses with waiting requests, in the order of their turns.</summary>
    private readonly Queue<string> next = [];
    private int free = places;

    /// <summary>Waits for a turn without blocking a thread. The turn lasts until the result is disposed.</summary>
    public async Task<IDisposable> Wait(string? network, CancellationToken ct)
    {
        if (Queue(network ?? "") is { } turn)
        {
            // A request that is cancelled loses its turn.
            await using var end = ct.Register(() => turn.TrySetCanceled(ct));
            await turn.Task.ConfigureAwait(false);
        }
        return new Turn(this);
    }

    /// <summary>Null if the request can run at once.</summary>
    private TaskCompletionSource? Queue(string network)
    {
        lock (next)
        {
            if (free > 0)
            {
                free--;
                return null;
            }
            if (!waiting.TryGetValue(network, out var queue))
            {
                waiting.Add(network, queue = []);
                next.Enqueue(network);
            }
            var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            queue.Enqueue(turn);
            return turn;
        }
    }

    private void GiveToNext()
    {
        lock (next)
        {
            while (next.TryDequeue(out var network))
            {
                var queue = waiting[network];
                var turn = queue.Dequeue();
                if (queue.Count > 0)
                    next.Enqueue(network);
                else
                    waiting.Remove(network);
                if (turn.TrySetResult())
                    return;
            }
            free++;
        }
    }

    private sealed class Turn(Turns turns) : IDisposable
    {
        public void Dispose() => turns.GiveToNext();
    }
}
