namespace QorvCommons.Async.Runtime.Flow;

/// <summary>The small waits that selections are made of.</summary>
public static class AsyncUtil
{
    /// <summary>
    /// Waits until a condition holds, testing it at once and then in every frame.
    /// A condition that holds wins over a cancelled token.
    /// </summary>
    public static async Task WaitUntil(CancellationToken ct, Func<bool> condition)
    {
        while (!condition())
        {
            ct.ThrowIfCancellationRequested();
            await Frames.Next();
        }
    }

    /// <summary>
    /// Waits for the next click. The wait is cancelled when the button is destroyed. If the button is missing or was
    /// destroyed before, the call itself throws.
    /// </summary>
    public static Task<TButton> SelectButton<TButton>(TButton button, CancellationToken ct)
        where TButton : IButton
    {
        if (button is not { IsAlive: true })
            throw new NullReferenceException("The button to wait for is missing or was destroyed.");
        return NextClick(button, ct);
    }

    /// <summary>The next click, as a selection: <c>.On(page.Share.Select, Share)</c>.</summary>
    public static Task Select(this IButton button, CancellationToken ct) => SelectButton(button, ct);

    /// <summary>Runs a step again and again. It ends quietly when the token is cancelled between two runs.</summary>
    public static async Task Repeat(Select task, CancellationToken ct)
    {
        while (!ct.IsCancellationRequested)
        {
            var run = task(ct);
            var endedAtOnce = run.IsCompleted;
            await run;
            // Steps that never wait would otherwise hold this frame for ever.
            if (endedAtOnce)
                await Frames.Next();
        }
    }

    /// <summary>A selection that never ends by itself. When its token is cancelled, it ends without an exception.</summary>
    public static async Task Infinite(CancellationToken ct)
    {
        var cancelled = new Signal();
        using var registration = ct.Register(cancelled.Set);
        await cancelled.Wait(CancellationToken.None);
    }

    private static async Task<TButton> NextClick<TButton>(TButton button, CancellationToken ct)
        where TButton : IButton
    {
        using var gone = CancellationTokenSource.CreateLinkedTokenSource(ct, button.Lifetime);
        var click = new Signal();
        button.Clicked += click.Set;
        try
        {
            await click.Wait(gone.Token);
            return button;
        }
        finally
        {
            button.Clicked -= click.Set;
        }
    }
}
