namespace Tavorin.Zorvik.Tests;

/// <summary>Replies that wait until the test lets them go. The loop of the test gets them in its next frame, in the order in which they wait.</summary>
internal sealed class HeldReplies
{
    /// <summary>One for each: if several wait for the same task, all but one take a way over the thread pool.</summary>
    private readonly List<TaskCompletionSource> waiting = [];

    public Task Wait()
    {
        waiting.Add(new TaskCompletionSource());
        return waiting[^1].Task;
    }

    public void LetGo()
    {
        // With a context they would take that way, too.
        var context = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(null);
        foreach (var reply in waiting)
            reply.SetResult();
        SynchronizationContext.SetSynchronizationContext(context);
        waiting.Clear();
    }
}
