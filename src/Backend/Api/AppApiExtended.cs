using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>As in <see cref="AppApi"/>, for an app that has no time to say more.</summary>
public static class AppApiExtended
{
    private const int SecondsToWait = 2;

    public static readonly Operation<long, AppInfoDTO?, Nothing> EventAppExited = Hasty(AppApi.EventAppExited.Route);
    public static readonly Operation<long, Nothing> EventAppFreeze = Hasty(AppApi.EventAppFreeze.Route);
    public static readonly Operation<long, AppInfoDTO?, Nothing> EventAppOpened = Hasty(
        new Route(nameof(AppApi), nameof(EventAppOpened), HttpMethod.Put, "/app/{userId}/opened", None));

    /// <summary>For a window that closes: it must not stay for the backend's sake, nor fail.</summary>
    public static void TellExit(this ApiClient client, long userId)
    {
        Log.Info("attempting to exit app with http info");
        try
        {
            // Where it blocks nobody: this thread may be the one that others have to go on with.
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
