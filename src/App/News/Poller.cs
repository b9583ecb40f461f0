namespace Tavorin.Zorvik.App.News;

/// <summary>Does something at once, and again after each pause. It never runs twice at a time.</summary>
/// <param name="delay">From the end of one step to the next, in milliseconds.</param>
/// <param name="step">
/// Its failure is reported and ends nothing. What comes in once the token is cancelled is no longer wanted, and to end then is no failure.
/// </param>
public sealed class Poller(int delay, Func<CancellationToken, Task> step)
{
    private CancellationTokenSource? running;

    public bool IsRunning => running is not null;

    /// <summary>Begins anew if it runs already.</summary>
    public void Start()
    {
        Stop();
        running = new CancellationTokenSource();
        Run(running.Token).Forget();
    }

    public void Stop()
    {
        running?.Cancel();
        running = null;
    }

    private async Task Run(CancellationToken ct)
    {
        while (!ct.IsCancellationRequested)
        {
            await AppManager.Try(() => Step(ct));
            if (!ct.IsCancellationRequested)
                await Clock.Delay(delay / 1000.0, ct);
        }
    }

    private async Task Step(CancellationToken ct)
    {
        try
        {
            await step(ct);
        }
        catch (OperationCanceledException) when (ct.IsCancellationRequested)
        {
            // Whoever stopped this knows.
        }
    }
}
