namespace QorvCommons.Async.Runtime.Flow;

/// <summary>Selections that run together on one token of their own.</summary>
public sealed class SyncGroup
{
    private readonly List<Select> tasks = [];

    public SyncGroup Add(Select task)
    {
        tasks.Add(task);
        return this;
    }

    public SyncGroup Add(IEnumerable<Select> taskEnumerable)
    {
        tasks.AddRange(taskEnumerable);
        return this;
    }

    /// <summary>Adds a selection whose action runs as soon as the selection has ended, without waiting for the others.</summary>
    public SyncGroup Add<T>(Select<T> select, Execute<T> action) => Add(async ct => action(await select(ct)));

    /// <summary>
    /// Ends when every selection has ended. If one has failed, it then ends with the first failure in the order of adding.
    /// After a success, it cancels work that still runs on the selections' token.
    /// </summary>
    public async Task AwaitAll(CancellationToken ct)
    {
        using var group = CancellationTokenSource.CreateLinkedTokenSource(ct);
        await Task.WhenAll(tasks.StartAll(group));
        group.Cancel();
    }

    /// <summary>
    /// Ends with the first selection and never fails: the winner's error waits in the task that it yields,
    /// and a cancelled winner counts as ended. Test your own token afterwards where a cancellation must stop you.
    /// </summary>
    public async Task<Task> AwaitAny(CancellationToken ct)
    {
        try
        {
            var winner = await tasks.FirstToEnd(ct);
            await winner;
            return winner;
        }
        catch (OperationCanceledException)
        {
            return Task.CompletedTask;
        }
        catch (Exception error)
        {
            return Task.FromException(error);
        }
    }
}
