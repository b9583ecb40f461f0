namespace Tavorin.Nimbrel.Services;

/// <summary>Knows of planned updates of the backend, and whether this version of the app may still be used.</summary>
public interface IUpdateService
{
    bool IsUpdateInProgress { get; }

    Task<bool> CheckUpdatedNeeded(CancellationToken ct);
}

/// <summary>Serves where nobody checks for updates.</summary>
public sealed class EmptyUpdateService : IUpdateService
{
    public bool IsUpdateInProgress => false;

    public Task<bool> CheckUpdatedNeeded(CancellationToken ct) => Task.FromResult(false);
}
