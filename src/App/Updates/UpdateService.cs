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

/// <summary>Asks the backend at intervals for planned updates, and raises events when one is announced and when it begins.</summary>
public sealed class UpdateService : IUpdateService
{
    /// <summary>The pause between two requests for planned updates, in milliseconds.</summary>
    private const int RefreshDelay = 15000;

    private readonly ApiClient backend;
    private readonly Poller polling;
    private CancellationTokenSource updateTickCts = new();
    private DateTime initCalledTime;

    /// <param name="backend">Knows the planned updates, and whether this version of the app may still be used.</param>
    public UpdateService(ApiClient backend)
    {
        this.backend = backend;
        polling = new Poller(RefreshDelay, CheckForUpdate);
    }

    public event Action<PlannedUpdateData>? OnNewPlannedUpdate, OnUpdateStarted;

    public PlannedUpdateData PlannedUpdateInfo { get; private set; } = PlannedUpdateData.None;

    /// <summary>Can be read before the feature flags are set, since reports of early failures need it.</summary>
    public bool IsUpdateInProgress => HasStarted && !FeatureFlags.Enabled(DisablePlannedUpdate);

    private static bool AreEventsIgnored => DebugBuild.IsOn && FeatureFlags.Enabled(IgnorePlannedUpdatesOnEditor);

    private bool HasStarted => PlannedUpdateInfo.IsUpdatePlanned && PlannedUpdateInfo.UpdateStartUtcTime <= Clock.UtcNow.UtcDateTime;

    /// <summary>Asks for planned updates at intervals until the token is cancelled. If it is called again, it asks at once.</summary>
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
            // Each report to the backend calls this method first. If it reported its own failure, it would call itself.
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

    /// <summary>A made-up update, as the feature flags say, to test what the user sees.</summary>
    private async Task<PlannedUpdateData> MakeUp(CancellationToken ct)
    {
        await Clock.FrameDelay(2, ct);
        return FeatureFlags.Enabled(MockPlannedUpdateFiveMinutes) ? new(true, initCalledTime.AddMinutes(5), "Test planned update")
            : FeatureFlags.Enabled(MockUpdateInProgress) ? new(true, Clock.UtcNow.UtcDateTime.AddMinutes(-5), "Test update in progress")
            : PlannedUpdateData.None;
    }

    private async Task CheckForUpdate(CancellationToken ct)
    {
        // If the backend can't be reached, no update counts as announced.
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
        // If another update was announced meanwhile, this one is out of date.
        if (AreEventsIgnored || ct.IsCancellationRequested)
            return;
        await AppManager.Try(() =>
        {
            OnUpdateStarted?.Invoke(PlannedUpdateInfo);
            return Task.CompletedTask;
        });
    }
}
