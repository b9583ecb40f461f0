/*
 * Describes, as static data, the requests by which an app reports its state and asks about
 * updates; a client sends them later. Those without a user id in the path pass None as
 * authorization, the others leave it to the default of Routes.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The app reports starts, exits and errors, and asks about updates.</summary>
public static class AppApi
{
    /// <summary>
    /// Stays above the operations: static fields are initialised in textual order, and their
    /// initialisers use it.
    /// </summary>
    private static readonly Routes Routes = new(nameof(AppApi));

    public static readonly Operation<List<PlannedUpdateDTO>> AppActivePlannedUpdates = Routes.Get("/app/planned-updates", None);
    public static readonly Operation<ClientOsEnumDTO, string, AppClientCompatibilityDTO> AppClientReleaseVersion =
        Routes.Get("/app/api-compatibility/{clientOs}/{clientVersion}", None);
    public static readonly Operation<AppLogMessageDTO, Nothing> AppErrorLog = Routes.Put("/app/log", None);
    /// <summary>
    /// AppApiExtended derives its short exit report from this route, so a new path or method
    /// applies there too.
    /// </summary>
    public static readonly Operation<long, AppInfoDTO, Nothing> EventAppExited = Routes.Put("/app/{userId}/exit");
    public static readonly Operation<long, EventAppFreezeParamsDTO, Nothing> EventAppFreeze = Routes.Put("/app/{userId}/freeze");
    public static readonly Operation<long, AppInfoDTO, Nothing> EventAppResumed = Routes.Put("/app/{userId}/resume");
    public static readonly Operation<long, AppInfoDTO, Nothing> EventAppStarted = Routes.Post("/app/{userId}/started");
}
