using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.App.Access;

/// <summary>Asks the gatekeeper whether the backend is open and where it is, and makes the app follow the answer.</summary>
public static class GatekeeperService
{
    /// <summary>The name of the app's platform. Backends know the app by this one, whatever system it runs on.</summary>
    internal const string Platform = "android";

    /// <summary>Asks the gatekeeper. It never fails: without an answer, the status is <see cref="ServerStatus.Undetermined"/>.</summary>
    /// <param name="gatekeeper">Sends requests to the gatekeeper, without a user's tokens.</param>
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
                ServerStatus.Undetermined, "Server status json has invalid format or something else went wrong.", BasePath: null, Flags: null)
            {
                Failure = error,
            };
        }
    }

    /// <summary>
    /// Uses the backend's address that the gatekeeper names, and switches
    /// features as it says, unless a developer sets them by hand.
    /// </summary>
    public static void Follow(ApplicationInfo info, Configuration backend)
    {
        if (!FeatureFlags.Debug.CanOverride())
            Switch(GatekeeperFeatureFlagsProvider.Create(info.Flags).EnabledFeatureFlags);
        if (info.Status != ServerStatus.Ok)
            Log.Warning($"Final ApplicationInfo: {info}");
        // The paths of the operations begin with a slash, so the address must not end with one.
        var place = info.BasePath?.TrimEnd('/');
        if (string.IsNullOrEmpty(place) || place.Equals(backend.BasePath, StringComparison.OrdinalIgnoreCase))
            return;
        if (!Web.IsAddress(place, out _))
        {
            Log.Warning($"The gatekeeper names an address of the backend that is not on the web: '{place}'");
            return;
        }
        Log.Warning($"Redirecting to other base path: '{place}'");
        backend.BasePath = place;
    }

    /// <summary>Switches these features on and all others off. The flag "logging" also switches the logs of single classes.</summary>
    public static void Switch(IEnumerable<string> flags)
    {
        FeatureFlags.SetEnabledFlags(flags);
        TaggedEngineLogger.Enabled = DebugBuild.IsOn || FeatureFlags.Enabled(FeatureFlagsConstants.Logging);
    }

    private static ServerStatus ParseServerState(ServerStatusEnumDTO status) =>
        Enum.IsDefined(status) ? (ServerStatus)status : ServerStatus.Undetermined;
}
