namespace QorvCommons.Async.Runtime.Flow;

/// <summary>Starts the selections of all kinds of groups.</summary>
internal static class Selections
{
    /// <summary>
    /// Starts the selections in order. When one of them cannot even be started, those before it are told to stop.
    /// </summary>
    public static List<Task> StartAll(this IEnumerable<Select> selections, CancellationTokenSource group)
    {
        var running = new List<Task>();
        try
        {
            foreach (var select in selections)
                running.Add(select(group.Token) ?? throw new ArgumentException("A selection gave no task to wait for."));
            return running;
        }
        catch
        {
            group.Cancel();
            running.ForEach(IgnoreFailure);
            throw;
        }
    }

    /// <summary>Starts the selections and returns the first that ends. All others are cancelled before.</summary>
    public static async Task<Task> FirstToEnd(this IEnumerable<Select> selections, CancellationToken ct)
    {
        using var race = CancellationTokenSource.CreateLinkedTokenSource(ct);
        var running = selections.StartAll(race);
        var winner = await Task.WhenAny(running);
        race.Cancel();
        running.ForEach(IgnoreFailure);
        return winner;
    }

    /// <summary>The losers of a race are never awaited. Reading their errors here keeps them from being reported as unobserved.</summary>
    private static void IgnoreFailure(Task task) => task.ContinueWith(
        ended => ended.Exception,
        CancellationToken.None,
        TaskContinuationOptions.OnlyOnFaulted | TaskContinuationOptions.ExecuteSynchronously,
        TaskScheduler.Default);
}
