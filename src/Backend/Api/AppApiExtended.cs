using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The same reports as in <see cref="AppApi"/>, but short, for an app that is about to close.</summary>
public static class AppApiExtended
{
    private const int SecondsToWait = 2;

    public static readonly Operation<long, AppInfoDTO?, Nothing> EventAppExited = Hasty(AppApi.EventAppExited.Route);
    public static readonly Operation<long, Nothing> EventAppFreeze = Hasty(AppApi.EventAppFreeze.Route);
    public static readonly Operation<long, AppInfoDTO?, Nothing> EventAppOpened = Hasty(
        new Route(nameof(AppApi), nameof(EventAppOpened), HttpMethod.Put, "/app/{userId}/opened", None));

    /// <summary>Reports the exit while the window closes. It neither fails nor delays the end for more than two seconds.</summary>
    public static void TellExit(this ApiClient client, long userId)
    {
        Log.Info("attempting to exit app with http info");
        try
        {
            // The call blocks its own thread: others may need this one to go on.
            var call = Task.Run(() => client.CallBlocking(EventAppExited.With(userId, null)));
            Log.Info("headers and auth done, making HTTP request");
            if (call.Wait(TimeSpan.FromSeconds(SecondsToWait)))
                Log.Info("about to return ApiResponse");
            else
                Log.Warning("The backend takes too long to hear of the exit.");
        }
        catch (AggregateException error)
        {
            Log.Exception(error.InnerException ?? error);
        }
    }

    private static Route Hasty(Route route) =>
        route with { Api = nameof(AppApiExtended), BodyIsOptional = true, EmptyBody = "{}" };
}
