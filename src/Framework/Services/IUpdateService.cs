namespace Tavorin.Nimbrel.Services;

/// <summary>Knows of planned updates of the backend, and whether this version of the app may still be used.</summary>
public interface IUpdateService
{
    /// <summary>Raised when an update is announced, put off or called off.</summary>
    event Action<PlannedUpdateData> OnNewPlannedUpdate;

    event Action<PlannedUpdateData> OnUpdateStarted;

    bool IsUpdateInProgress { get; }

    PlannedUpdateData PlannedUpdateInfo { get; }

    Task<bool> CheckUpdatedNeeded(CancellationToken ct);
}

/// <summary>When the backend will be away. Without a plan the time means nothing.</summary>
public sealed record PlannedUpdateData(bool IsUpdatePlanned, DateTime UpdateStartUtcTime, string? Info)
{
    public static readonly PlannedUpdateData None = new(false, default, "");

    public string Info { get; init; } = Info ?? "";
}

/// <summary>Serves where nobody checks for updates.</summary>
public sealed class EmptyUpdateService : IUpdateService
{
    public event Action<PlannedUpdateData> OnNewPlannedUpdate { add { } remove { } }

    public event Action<PlannedUpdateData> OnUpdateStarted { add { } remove { } }

    public bool IsUpdateInProgress => false;

    public PlannedUpdateData PlannedUpdateInfo { get; } = new(false, DateTime.MaxValue, "Produced by EmptyUpdateService");

    public Task<bool> CheckUpdatedNeeded(CancellationToken ct) => Task.FromResult(false);
}
