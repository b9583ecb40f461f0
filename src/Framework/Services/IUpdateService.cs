namespace Tavorin.Nimbrel.Services;

/// <summary>Knows of planned updates of the backend, and whether this version of the app may still be used.</summary>
public interface IUpdateService
{
    /// <summary>Raised when an update is announced, postponed or cancelled.</summary>
    event Action<PlannedUpdateData> OnNewPlannedUpdate;

    event Action<PlannedUpdateData> OnUpdateStarted;

    bool IsUpdateInProgress { get; }

    PlannedUpdateData PlannedUpdateInfo { get; }

    Task<bool> CheckUpdatedNeeded(CancellationToken ct);
}

/// <summary>The time from which the backend can't be reached because of an update. It means nothing if no update is planned.</summary>
public sealed record PlannedUpdateData(bool IsUpdatePlanned, DateTime UpdateStartUtcTime, string? Info)
{
    public static readonly PlannedUpdateData None = new(false, default, "");

    public string Info { get; init; } = Info ?? "";
}

/// <summary>Knows of no updates: for an app that doesn't check for any.</summary>
public sealed class EmptyUpdateService : IUpdateService
{
    public event Action<PlannedUpdateData> OnNewPlannedUpdate { add { } remove { } }

    public event Action<PlannedUpdateData> OnUpdateStarted { add { } remove { } }

    public bool IsUpdateInProgress => false;

    public PlannedUpdateData PlannedUpdateInfo { get; } = new(false, DateTime.MaxValue, "Produced by EmptyUpdateService");

    public Task<bool> CheckUpdatedNeeded(CancellationToken ct) => Task.FromResult(false);
}
