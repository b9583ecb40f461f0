namespace Tavorin.Zorvik.App.News;

/// <summary>Runs a step at once, and again after each pause.</summary>
/// <param name="delay">The pause from the end of a step to the next one, in milliseconds.</param>
/// <param name="step">
/// The step. A failure is reported, and the next step comes all the same.
/// If the token is cancelled, the step's result is no longer wanted.
/// </param>
public sealed class Poller(int delay, Func<CancellationToken, Task> step)
{
    private CancellationTokenSource? running;

    public bool IsRunning => running is not null;

    /// <summary>Runs the first step now. If the poller is running, it starts again.</summary>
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
            // The steps were stopped, so this is no failure.
        }
    }
}
