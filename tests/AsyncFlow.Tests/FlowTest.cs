namespace QorvCommons.Async.Runtime.Flow.Tests;

/// <summary>A test that steps the frames by hand and notes what happened.</summary>
public abstract class FlowTest : IDisposable
{
    private readonly HandFrames frames = new();

    protected CancellationTokenSource Caller { get; } = new();

    protected List<string> Told { get; } = [];

    public void Dispose() => frames.Dispose();

    protected void Step(int count = 1) => frames.Step(count);

    /// <summary>A selection that ends after some frames, or is cancelled before; 0 ends at once.</summary>
    protected static Select After(int frames) => async ct =>
    {
        for (var left = frames; left > 0; left--)
            await ((IFrames)SynchronizationContext.Current!).NextFrame(ct);
    };

    protected static Select<T> After<T>(int frames, T value) => async ct =>
    {
        await After(frames)(ct);
        return value;
    };

    protected static Select Failing(int frames, string message) => async ct =>
    {
        await After(frames)(ct);
        throw new InvalidOperationException(message);
    };

    /// <summary>A selection that never ends by itself, and notes when it is cancelled.</summary>
    protected Select Watched(string name) => async ct =>
    {
        try
        {
            await new TaskCompletionSource().Task.WaitAsync(ct);
        }
        finally
        {
            Told.Add($"{name} stopped");
        }
    };

    /// <summary>The result of a task that has to have ended.</summary>
    protected static T Value<T>(Task<T> task)
    {
        Assert.Equal("completed", Outcome(task));
        return task.GetAwaiter().GetResult();
    }

    protected static string Outcome(Task task) => task switch
    {
        { IsCompletedSuccessfully: true } => "completed",
        { IsCanceled: true } => "cancelled",
        { Exception.InnerException: var error and not null } => error is ArgumentException ? "argument error" : error.Message,
        _ => "pending",
    };
}
