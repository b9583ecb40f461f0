namespace Tavorin.Zorvik.Service.Limits;

/// <summary>Lets a few requests at a time go on. Network addresses take turns: one that sends many requests only waits longer itself.</summary>
/// <param name="places">How many can go on at a time.</param>
/// <param name="mostWaiting">How many can wait from one network address.</param>
internal sealed class Turns(int places, int mostWaiting)
{
    private readonly Dictionary<string, Queue<TaskCompletionSource>> waiting = [];

    /// <summary>The network addresses from which somebody waits, in the order of their turns.</summary>
    private readonly Queue<string> next = [];
    private int free = places;

    /// <summary>Waits without a thread. The turn lasts until the result is disposed.</summary>
    public async Task<IDisposable> Wait(string? network, CancellationToken ct)
    {
        if (Queue(network ?? "") is { } turn)
        {
            // One that nobody waits for any more is left out.
            await using var end = ct.Register(() => turn.TrySetCanceled(ct));
            await turn.Task.ConfigureAwait(false);
        }
        return new Turn(this);
    }

    /// <summary>Null if there is a place at once.</summary>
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
            if (queue.Count >= mostWaiting)
                throw new Refusal("BUSY", "Too many requests wait for their turn.");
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
