using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.App.Services.ApplicationInfo;

namespace Tavorin.Zorvik.App.Services;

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
            return new ApplicationInfo(ParseServerState(info.ServerStatus), info.Message, info.BasePath, info.Flags);
        }
        catch (Exception error)
        {
            Log.Exception(error);
            return new ApplicationInfo(
                ServerStatus.Undetermined, "Server status json has invalid format or something else went wrong.", BasePath: null, Flags: null);
        }
    }

    private static ServerStatus ParseServerState(ServerStatusEnumDTO status) =>
        Enum.IsDefined((ServerStatus)status) ? (ServerStatus)status : ServerStatus.Undetermined;
}
