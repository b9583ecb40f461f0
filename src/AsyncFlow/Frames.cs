namespace QorvCommons.Async.Runtime.Flow;

internal static class Frames
{
    /// <summary>The frames of the loop that runs on this thread.</summary>
    public static IFrames Current => SynchronizationContext.Current as IFrames ?? throw new InvalidOperationException(
        "This thread has no frames to wait for. Wait on the main thread, inside a running game loop.");

    /// <summary>Waits for the next frame without a token: callers test their own token after their condition.</summary>
    public static Task Next() => Current.NextFrame(CancellationToken.None);
}
