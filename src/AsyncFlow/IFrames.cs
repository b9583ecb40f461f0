namespace QorvCommons.Async.Runtime.Flow;

/// <summary>
/// The frames that waits are counted in. The synchronisation context of the main thread implements it,
/// so a wait finds the frames of the loop it runs on: <c>SynchronizationContext.Current as IFrames</c>.
/// </summary>
public interface IFrames
{
    /// <summary>Ends in the next frame; a cancelled token ends it cancelled in the frame that sees it.</summary>
    Task NextFrame(CancellationToken ct = default);
}
