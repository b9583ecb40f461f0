using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Links;

/// <summary>Starts to report links: first the one that started the app, which may be empty, then each that comes in.</summary>
/// <param name="tell">Called on the main thread with a link, or with the reason why links don't work.</param>
public delegate void DeepLinkService(Action<DeepLinkData, string?> tell);

/// <summary>A link that opens a page of the app.</summary>
/// <param name="CanonicalUrl">The link's address in readable form; null if there is none.</param>
/// <param name="AppLink">The page that the link opens; null if the address has to tell.</param>
public readonly record struct DeepLinkData(string? CanonicalUrl, Link? AppLink)
{
    public bool IsEmpty => this == default;

    public static DeepLinkData Create(string? canonicalUrl, string? appLink) =>
        new(string.IsNullOrEmpty(canonicalUrl) ? null : Uri.UnescapeDataString(canonicalUrl), Link.Read(appLink));
}

/// <summary>
/// Keeps the link that started the app, and the latest one until it is followed or refused. The feature flags are read at
/// each use, since the gatekeeper may change them after the start.
/// </summary>
public sealed class DeepLinkingManager
{
    /// <summary>The seconds that the service has to report the first link.</summary>
    private const double LongestStart = 10;

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<DeepLinkingManager>();

    private bool isInitialised, hasFirst, isOff;
    private string? latestError;

    private DeepLinkingManager()
    {
    }

    /// <summary>Raised when a link comes in while the app runs.</summary>
    public event Action? OnNewLatestDeepLink;

    public bool WasAppStartedFromDeeplink => !First.IsEmpty;

    public bool HasLatestDeepLink => !Latest.IsEmpty;

    private static bool IsDisabled => FeatureFlags.Enabled(FeatureFlagsConstants.DeepLinkingDisabled);

    /// <summary>Whether a tester types the links. All others are ignored then.</summary>
    private static bool IsTest => !IsDisabled && FeatureFlags.Enabled(FeatureFlagsConstants.DeepLinkingInputTest);

    private DeepLinkData First { get => IsDisabled ? default : field; set; }

    private DeepLinkData Latest { get => IsDisabled ? default : field; set; }

    /// <summary>Start-up calls this once. Without a working service, the app gets no links until it starts again.</summary>
    public static async Task<DeepLinkingManager> Create(DeepLinkService service, CancellationToken ct)
    {
        var manager = new DeepLinkingManager();
        await manager.Init(service, ct);
        manager.WatchInput(ct).Forget();
        return manager;
    }

    /// <summary>Asks the backend for an address that brings this data into the app of each person who opens it.</summary>
    public static async Task<string?> ConstructDeepLink(ApiClient backend, CancellationToken ct, params (string Key, string Value)[] data)
    {
        ct.ThrowIfCancellationRequested();
        var all = data.Select(one => new DeepLinkAppendableDataDTO { DataKey = one.Key, DataValue = one.Value });
        return (await backend.Call(DeepLinkingApi.ConstructDeepLink.With(new() { DeepLinkAppendableDataList = [.. all] }))).DeepLinkUrl;
    }

    public DeepLinkData GetFirstDeepLink() => First;

    public DeepLinkData GetLatestDeepLink() => Latest;

    public StartAppLink GetValidStartAppLink() => new(First.AppLink, First.CanonicalUrl);

    public StartAppLink GetValidLatestAppLink() => new(Latest.AppLink, Latest.CanonicalUrl);

    /// <summary>Removes the latest link after it was followed or refused.</summary>
    public void ConsumeLatestDeepLink() => Latest = default;

    /// <summary>Keeps a link that can't be followed yet. If a newer one has come in, this one is dropped.</summary>
    public void KeepForLater(Link? link)
    {
        if (!HasLatestDeepLink)
            Latest = new DeepLinkData(CanonicalUrl: null, link);
    }

    private async Task Init(DeepLinkService service, CancellationToken ct)
    {
        if (IsDisabled)
        {
            Logger.Info("Feature disabled by feature flag.");
            return;
        }
        if (IsTest)
        {
            First = Latest = await AskForLink(ct);
            Logger.Info("Feature in test mode. Deep linking will be mocked.");
            return;
        }
        try
        {
            service(Take);
            await AsyncFlow.Branch()
                .AddBranch(cancelled => AsyncUtil.WaitUntil(cancelled, () => isInitialised))
                .AddBranch(cancelled => Clock.FrameDelay(LongestStart, cancelled))
                .Await(ct);
            if (!isInitialised)
                throw new TimeoutException($"The initialisation took longer than {LongestStart} seconds and was cancelled.");
            if (!string.IsNullOrEmpty(latestError))
                throw new InvalidOperationException(latestError);
            Logger.Info("The service was initialised correctly.");
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            isOff = true;
            First = Latest = default;
            AppManager.LogException(new InvalidOperationException($"Failed due to \"{error.Message}\"... deep linking feature disabled", error));
        }
    }

    private void Take(DeepLinkData link, string? error)
    {
        if (isOff)
            return;
        isInitialised = true;
        latestError = error;
        if (IsDisabled || IsTest)
            return;
        if (!string.IsNullOrEmpty(error))
        {
            AppManager.LogErrorAndNotifyServer(error);
            return;
        }
        if (!link.IsEmpty)
        {
            Logger.Info($"AppLink : {link.AppLink}");
            Logger.Info($"CanonicalUrl : {Link.Referral.HideSecret(link.CanonicalUrl ?? "")}");
        }
        if (!hasFirst)
            (hasFirst, First, Latest) = (true, link, link);
        else if (!link.IsEmpty && link != Latest)
        {
            Latest = link;
            OnNewLatestDeepLink?.Invoke();
        }
    }

    private static async Task<DeepLinkData> AskForLink(CancellationToken ct) =>
        DeepLinkData.Create(null, await TestFlow.GetAppLinkFromInput(ct));

    /// <summary>Lets a tester type a link after each press on L.</summary>
    private async Task WatchInput(CancellationToken ct)
    {
        while (true)
        {
            await Clock.NextFrameWhen(() => GameLoop.Current.Keys.WasPressed(Key.L) && IsTest, ct);
            Latest = await AskForLink(ct);
            if (HasLatestDeepLink)
                OnNewLatestDeepLink?.Invoke();
        }
    }

    /// <summary>A link into the app. If it wasn't read from the link's data, its address may still contain it.</summary>
    public readonly record struct StartAppLink(Link? AppLink, string? AppLinkFallback)
    {
        /// <summary>The link to follow; null if there is none.</summary>
        public Link? Link => AppLink ?? Link.Read(AppLinkFallback);
    }
}
