
namespace Tavorin.Zorvik.Game.Core;

/// <summary>The pauses between the steps of a game. They stand still while a player has paused it.</summary>
public sealed class PausableDelay : IDelay, IPausable
{
    private readonly PauseMoveTimer timer = new();

    public void OnPaused(bool isPaused) => timer.OnPaused(isPaused);

    public Task Delay(double seconds, CancellationToken ct) => timer.WaitForTimer((float)seconds, ct);
}
