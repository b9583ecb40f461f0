using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.Flags.FeatureFlagsConstants;

namespace Tavorin.Zorvik.App.Services;

/// <summary>Keeps asking for the next update that is planned, and tells when it comes.</summary>
/// <param name="backend">Also knows whether this version of the app may still be used.</param>
/// <param name="fetch">What is planned.</param>
public sealed class UpdateService(ApiClient backend, Func<CancellationToken, Task<PlannedUpdateData>> fetch) : IUpdateService
{
    private const double RefreshDelay = 15;

    private CancellationTokenSource updateTickCts = new();

    /// <summary>Tells what the backend has announced.</summary>
    public UpdateService(ApiClient backend)
        : this(backend, _ => AskBackend(backend))
    {
    }

    public event Action<PlannedUpdateData>? OnNewPlannedUpdate, OnUpdateStarted;

    public PlannedUpdateData PlannedUpdateInfo { get; private set; } = PlannedUpdateData.None;

    public bool IsUpdateInProgress => !FeatureFlags.Enabled(DisablePlannedUpdate) && HasStarted;

    private static bool AreEventsIgnored => DebugBuild.IsOn && FeatureFlags.Enabled(IgnorePlannedUpdatesOnEditor);

    private bool HasStarted => PlannedUpdateInfo.IsUpdatePlanned && PlannedUpdateInfo.UpdateStartUtcTime <= Clock.UtcNow.UtcDateTime;

    /// <summary>Announces what the feature flags say, to try out what people see then.</summary>
    public static UpdateService Mock(ApiClient backend)
    {
        var start = Clock.UtcNow.UtcDateTime;
        return new UpdateService(backend, async ct =>
        {
            await Clock.FrameDelay(2, ct);
            return FeatureFlags.Enabled(MockPlannedUpdateFiveMinutes) ? new(true, start.AddMinutes(5), "Test planned update")
                : FeatureFlags.Enabled(MockUpdateInProgress) ? new(true, Clock.UtcNow.UtcDateTime.AddMinutes(-5), "Test update in progress")
                : PlannedUpdateData.None;
        });
    }

    /// <summary>Begins to ask, until the token is cancelled.</summary>
    public void Initialize(CancellationToken ct)
    {
        if (FeatureFlags.Enabled(DisablePlannedUpdate))
            return;
        AsyncUtil.Repeat(
            async token =>
            {
                await AppManager.Try(() => CheckForUpdate(token));
                await Clock.FrameDelay(RefreshDelay, token);
            },
            ct).Forget();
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

    private static async Task<PlannedUpdateData> AskBackend(ApiClient backend)
    {
        var next = (await backend.Call(AppApi.AppActivePlannedUpdates)).MinBy(update => update.UpdateStartDateUtc);
        return next is null ? PlannedUpdateData.None : new(true, next.UpdateStartDateUtc, next.Info);
    }

    private async Task CheckForUpdate(CancellationToken ct)
    {
        // Whoever can't be asked has announced nothing.
        var announced = PlannedUpdateData.None;
        await AppManager.Try(async () => announced = await fetch(ct));
        if (announced with { Info = "" } == PlannedUpdateInfo with { Info = "" })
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
