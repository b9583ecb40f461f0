namespace QorvCommons.Async.Runtime.Flow;

/// <summary>
/// Selections that race each other, each with the action to run when it wins.
/// Of selections that have ended at the same time, the one added first wins.
/// </summary>
public sealed class BranchGroup
{
    private readonly List<Branch> branches = [];

    public BranchGroup AddBranch(Select selector, Execute? action = null) => Add(selector, _ =>
    {
        action?.Invoke();
        return Task.CompletedTask;
    });

    public BranchGroup AddBranch(Select selector, ExecuteAsync action) => Add(async ct => await selector(ct), action);

    public BranchGroup AddBranch<T>(Select<T> selector, Execute<T>? action) => AddBranch(selector, (chosen, _) =>
    {
        action?.Invoke(chosen);
        return Task.CompletedTask;
    });

    public BranchGroup AddBranch<T>(Select<T> selector, ExecuteAsync<T> action)
    {
        T chosen = default!;
        return Add(async ct => chosen = await selector(ct), ct => action(chosen, ct));
    }

    /// <summary>
    /// Starts an action for each selection while the race goes on, also while earlier actions run: a "close" button keeps working
    /// meanwhile. The end of the race cancels the actions but doesn't wait for them, so an action that has to be finished must
    /// not use their token. An action that fails ends the race with its error. Errors after the end of the race are ignored.
    /// </summary>
    public BranchGroup On<T>(Select<T> selector, ExecuteAsync<T> action) => AddBranch(ct => Serve(selector, action, ct));

    /// <inheritdoc cref="On{T}"/>
    public BranchGroup On(Select selector, ExecuteAsync action) => On(
        async ct =>
        {
            await selector(ct);
            return true;
        },
        (_, ct) => action(ct));

    /// <summary>Adds branches only under a condition, without breaking the chain.</summary>
    public BranchGroup If(bool condition, Func<BranchGroup, BranchGroup> extend) => condition ? extend(this) : this;

    /// <summary>
    /// Starts all selections, takes the first to end, tells the others to stop and runs the winner's action.
    /// A selection that fails or is cancelled ends the wait the same way. When the caller's token was cancelled
    /// and the winner nevertheless ended normally, the wait ends normally too, without an action: test your own token
    /// afterwards where a cancellation must stop you.
    /// </summary>
    public async Task Await(CancellationToken ct)
    {
        var choices = new List<Task>(branches.Count);
        var winner = await branches.Select(Started).FirstToEnd(ct);
        await winner;
        if (!ct.IsCancellationRequested)
            await branches[choices.IndexOf(winner)].Act(ct);

        Select Started(Branch branch) => token =>
        {
            var choice = branch.Select(token);
            // The runtime shares one completed task between many methods. So only a pending task in two branches is a mistake.
            if (choice is { IsCompleted: false } && choices.Contains(choice))
                throw new ArgumentException("Two branches of a group wait for the same task; each needs one of its own.");
            choices.Add(choice);
            return choice;
        };
    }

    private static async Task Serve<T>(Select<T> selector, ExecuteAsync<T> action, CancellationToken ct)
    {
        var failure = new TaskCompletionSource();
        while (true)
        {
            var choice = selector(ct);
            if (await Task.WhenAny(choice, failure.Task) != choice)
                await failure.Task;
            var chosen = await choice;
            // A choice that was made after the end of the race doesn't count.
            ct.ThrowIfCancellationRequested();
            Run(chosen);
        }

        async void Run(T chosen)
        {
            try
            {
                await action(chosen, ct);
            }
            catch (OperationCanceledException)
            {
                // The action cancelled itself, or the race has ended.
            }
            catch (Exception error)
            {
                // After the end of the race, errors are ignored.
                if (!ct.IsCancellationRequested)
                    failure.TrySetException(error);
            }
        }
    }

    private BranchGroup Add(Select select, ExecuteAsync act)
    {
        branches.Add(new Branch(select, act));
        return this;
    }

    private readonly record struct Branch(Select Select, ExecuteAsync Act);
}
