namespace Tavorin.Zorvik.Game.Core;

/// <summary>The pauses of flows and computer players.</summary>
public interface IDelay
{
    Task Delay(double seconds, CancellationToken ct);
}

/// <summary>Pauses on the wall clock.</summary>
public sealed class EngineDelay : IDelay
{
    public Task Delay(double seconds, CancellationToken ct) => Clock.Delay(seconds, ct);
}

/// <summary>Never pauses, not even to be cancelled.</summary>
public sealed class InstantDelay : IDelay
{
    public Task Delay(double seconds, CancellationToken ct) => Task.CompletedTask;
}
