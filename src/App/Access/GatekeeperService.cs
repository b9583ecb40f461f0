using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.App.Access;

/// <summary>Asks, before all else, whether the backend is open and where it is.</summary>
public static class GatekeeperService
{
    private const string Platform = "android";

    /// <summary>Never fails: without an answer, the app goes on with what it knows.</summary>
    /// <param name="gatekeeper">Speaks to the gatekeeper, and for nobody.</param>
    public static async Task<ApplicationInfo> Get(ApiClient gatekeeper)
    {
        try
        {
            Log.Info($"Getting application info from gatekeeper ({gatekeeper.Configuration.BasePath})");
            var info = await gatekeeper.Call(ApplicationApi.GetApplicationInfo.With(new() { Platform = Platform, Version = AppVersion.Text }));
            return new ApplicationInfo(ParseServerState(info.ServerStatus), info.Message, info.BasePath, info.Flags) { Host = Host.Of(info.Host) };
        }
        catch (Exception error)
        {
            Log.Exception(error);
            return new ApplicationInfo(
                ServerStatus.Undetermined, "Server status json has invalid format or something else went wrong.", BasePath: null, Flags: null);
        }
    }

    /// <summary>
    /// Switches what the gatekeeper wants to be on, unless a developer does that by hand, and from now on looks for the backend where it says.
    /// </summary>
    public static void Follow(ApplicationInfo info, Configuration backend)
    {
        if (!FeatureFlags.Debug.CanOverride())
            Switch(GatekeeperFeatureFlagsProvider.Create(info.Flags).EnabledFeatureFlags);
        if (info.Status != ServerStatus.Ok)
            Log.Warning($"Final ApplicationInfo: {info}");
        // Each path begins with a slash of its own.
        var place = info.BasePath?.TrimEnd('/');
        if (string.IsNullOrEmpty(place) || place.Equals(backend.BasePath, StringComparison.OrdinalIgnoreCase))
            return;
        if (!AppManager.IsWebAddress(place, out _))
        {
            Log.Warning($"The gatekeeper sends the app to a place that is not on the web: '{place}'");
            return;
        }
        Log.Warning($"Redirecting to other base path: '{place}'");
        backend.BasePath = place;
    }

    /// <summary>Switches these features on and all others off, the log of single classes included.</summary>
    public static void Switch(IEnumerable<string> flags)
    {
        FeatureFlags.SetEnabledFlags(flags);
        TaggedEngineLogger.Enabled = DebugBuild.IsOn || FeatureFlags.Enabled(FeatureFlagsConstants.Logging);
    }

    private static ServerStatus ParseServerState(ServerStatusEnumDTO status) =>
        Enum.IsDefined((ServerStatus)status) ? (ServerStatus)status : ServerStatus.Undetermined;
}
