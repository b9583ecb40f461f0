namespace Tavorin.Zorvik.Tests;

/// <summary>Replies that wait until the test lets them go. The test's loop gets them in its next frame, in their order.</summary>
internal sealed class HeldReplies
{
    /// <summary>One for each reply. If several waited for the same task, all but one would go on in the thread pool.</summary>
    private readonly List<TaskCompletionSource> waiting = [];

    public Task Wait()
    {
        waiting.Add(new TaskCompletionSource());
        return waiting[^1].Task;
    }

    public void LetGo()
    {
        // With a synchronisation context, they would go on there, too.
        var context = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(null);
        foreach (var reply in waiting)
            reply.SetResult();
        SynchronizationContext.SetSynchronizationContext(context);
        waiting.Clear();
    }
}
