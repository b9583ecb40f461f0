
namespace Tavorin.Zorvik.Game.Core;

/// <summary>The pauses of a game that can stand still: nobody thinks and nothing is dealt meanwhile.</summary>
public sealed class PausableDelay : IDelay, IPausable
{
    private readonly PauseMoveTimer timer = new();

    public void OnPaused(bool isPaused) => timer.OnPaused(isPaused);

    public Task Delay(double seconds, CancellationToken ct) => timer.WaitForTimer((float)seconds, ct);
}
