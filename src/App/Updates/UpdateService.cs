using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.Flags.FeatureFlagsConstants;

namespace Tavorin.Zorvik.App.Updates;

/// <summary>Keeps asking for the next update that is planned, and tells when it comes.</summary>
public sealed class UpdateService : IUpdateService
{
    /// <summary>In milliseconds.</summary>
    private const int RefreshDelay = 15000;

    private readonly ApiClient backend;
    private readonly Poller polling;
    private CancellationTokenSource updateTickCts = new();
    private DateTime initCalledTime;

    /// <param name="backend">Knows what is planned, and whether this version of the app may still be used.</param>
    public UpdateService(ApiClient backend)
    {
        this.backend = backend;
        polling = new Poller(RefreshDelay, CheckForUpdate);
    }

    public event Action<PlannedUpdateData>? OnNewPlannedUpdate, OnUpdateStarted;

    public PlannedUpdateData PlannedUpdateInfo { get; private set; } = PlannedUpdateData.None;

    /// <summary>May be asked before any feature is switched: a report of what went wrong until then asks for it.</summary>
    public bool IsUpdateInProgress => HasStarted && !FeatureFlags.Enabled(DisablePlannedUpdate);

    private static bool AreEventsIgnored => DebugBuild.IsOn && FeatureFlags.Enabled(IgnorePlannedUpdatesOnEditor);

    private bool HasStarted => PlannedUpdateInfo.IsUpdatePlanned && PlannedUpdateInfo.UpdateStartUtcTime <= Clock.UtcNow.UtcDateTime;

    /// <summary>Begins to ask, until the token is cancelled. If it has begun already, it asks at once.</summary>
    public void Initialize(CancellationToken ct)
    {
        if (FeatureFlags.Enabled(DisablePlannedUpdate))
            return;
        initCalledTime = Clock.UtcNow.UtcDateTime;
        polling.Start();
        ct.Register(polling.Stop);
    }

    public async Task<bool> CheckUpdatedNeeded(CancellationToken ct)
    {
        if (DebugBuild.IsOn && FeatureFlags.Enabled(IgnoreUpdatesOnEditor))
            return false;
        try
        {
            return (await backend.Call(AppApi.AppClientReleaseVersion.With(ClientOsEnumDTO.ANDROID, AppVersion.Text))).ApiRequiresClientUpdate;
        }
        catch (Exception error)
        {
            // Every report to the backend asks this first. One about this would ask again.
            Log.Exception(error);
            return false;
        }
    }

    private async Task<PlannedUpdateData> FetchPlannedUpdateData(CancellationToken ct)
    {
        if (FeatureFlags.Enabled(MockPlannedUpdateApi))
            return await MakeUp(ct);
        var next = (await backend.Call(AppApi.AppActivePlannedUpdates)).MinBy(update => update.UpdateStartDateUtc.InUtc());
        return next is null ? PlannedUpdateData.None : new(true, next.UpdateStartDateUtc.InUtc(), next.Info);
    }

    /// <summary>What the feature flags say, to try out what people see then.</summary>
    private async Task<PlannedUpdateData> MakeUp(CancellationToken ct)
    {
        await Clock.FrameDelay(2, ct);
        return FeatureFlags.Enabled(MockPlannedUpdateFiveMinutes) ? new(true, initCalledTime.AddMinutes(5), "Test planned update")
            : FeatureFlags.Enabled(MockUpdateInProgress) ? new(true, Clock.UtcNow.UtcDateTime.AddMinutes(-5), "Test update in progress")
            : PlannedUpdateData.None;
    }

    private async Task CheckForUpdate(CancellationToken ct)
    {
        // Whoever can't be asked has announced nothing.
        var announced = PlannedUpdateData.None;
        await AppManager.Try(async () => announced = await FetchPlannedUpdateData(ct));
        if (ct.IsCancellationRequested || announced with { Info = "" } == PlannedUpdateInfo with { Info = "" })
            return;

        PlannedUpdateInfo = announced;
        updateTickCts.Cancel();
        updateTickCts = CancellationTokenSource.CreateLinkedTokenSource(ct);
        if (announced.IsUpdatePlanned)
            StartUpdateTick(updateTickCts.Token).Forget();
        if (!AreEventsIgnored)
            OnNewPlannedUpdate?.Invoke(announced);
    }

    private async Task StartUpdateTick(CancellationToken ct)
    {
        await AsyncUtil.WaitUntil(ct, () => HasStarted);
        // The time that has come may be that of another announcement.
        if (AreEventsIgnored || ct.IsCancellationRequested)
            return;
        await AppManager.Try(() =>
        {
            OnUpdateStarted?.Invoke(PlannedUpdateInfo);
            return Task.CompletedTask;
        });
    }
}
