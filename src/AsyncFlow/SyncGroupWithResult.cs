namespace QorvCommons.Async.Runtime.Flow;

/// <summary>Selections that run together, of which the first to end gives the value.</summary>
public sealed class SyncGroupWithResult<T>
{
    private readonly List<Select<T>> tasks = [];

    public SyncGroupWithResult<T> Add(Select<T> task)
    {
        tasks.Add(task);
        return this;
    }

    public SyncGroupWithResult<T> Add(IEnumerable<Select<T>> taskEnumerable)
    {
        tasks.AddRange(taskEnumerable);
        return this;
    }

    /// <summary>Adds a selection without a result. If it ends first, the function gives the value.</summary>
    public SyncGroupWithResult<T> Add(Select task, Func<T> action) => Add(async ct =>
    {
        await task(ct);
        return action();
    });

    /// <summary>The value of the first selection to end; its failure or cancellation ends the wait the same way.</summary>
    public async Task<T> AwaitAny(CancellationToken ct) =>
        await (Task<T>)await tasks.Select(task => new Select(task)).FirstToEnd(ct);
}
