using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>What apps are told before a user signs in, and what they report.</summary>
internal static class ApplicationHandlers
{
    private const int LongestReport = 4000;

    /// <summary>After a restart of the service, all apps are connected again within so many seconds.</summary>
    private const int SecondsToReturn = 120;

    public static void AddTo(HandlerTable table)
    {
        // Whether the service is open, and which features apps should switch on.
        table.Add(ApplicationApi.GetApplicationInfo, (call, _) => Describe(call), Access.Everybody);
        table.Add(AppApi.AppClientReleaseVersion, Compare, Access.Everybody);
        table.Add(AppApi.AppActivePlannedUpdates, call => call.Updates.Announce(call), Access.Everybody);
        table.Add(MessageApi.ListActiveStartupMessages, ActiveMessages, Access.Everybody);
        table.Add(AppApi.AppErrorLog, Note, Access.Everybody);

        table.Add(AppApi.EventAppStarted, (call, userId, app) => Run(call, userId, app.DeviceToken, away: false));
        table.Add(AppApi.EventAppResumed, (call, userId, app) => Run(call, userId, app.DeviceToken, away: false));
        table.Add(AppApi.EventAppFreeze, (call, userId, app) => Run(call, userId, app.DeviceToken, away: true));
        table.Add(AppApi.EventAppExited, (call, userId, _) => call.Presence.Left(userId, call.Token));
        table.Add(PushApi.SaveClientDeviceToken, (call, device) => Devices.Add(call, device.Token));

        table.Add(LegalApi.LegalCheck, Agreements.Of);
        table.Add(LegalApi.LegalSignEula, Agreements.SignEula);
        table.Add(LegalApi.LegalSignPrivacy, Agreements.SignPrivacy);
        table.Add(DeepLinkingApi.ConstructDeepLink, SharedLinks.Make);
    }

    private static ApplicationInfoDTO Describe(Call call)
    {
        var info = call.Notices.Get<ApplicationInfoDTO>("application");
        foreach (var flag in call.Settings.Flags)
            (info.Flags ??= []).TryAdd(flag, "true");
        if (call.Settings.Cameras)
            (info.Flags ??= []).TryAdd("voice_always_disable_video_surface", "false");
        info.Host = call.Notices.Get<HostDTO>("host");
        info.Host.SendsLetters = call.Settings.Mail is not null;
        return info;
    }

    private static AppClientCompatibilityDTO Compare(Call call, ClientOsEnumDTO system, string version)
    {
        var known = call.Notices.Get<AppClientCompatibilityDTO>("app");
        return new AppClientCompatibilityDTO
        {
            // A version that is no number is a developer's own build.
            ApiRequiresClientUpdate = Version.TryParse(version, out var given)
                && Version.TryParse(known.ApiRequiresClientUpdateToVersionMinimum, out var lowest) && given < lowest,
            ClientAppOs = system,
            ClientAppVersion = version,
            ApiRequiresClientUpdateToVersionMinimum = known.ApiRequiresClientUpdateToVersionMinimum,
            ApiRecommendsClientUpdateToVersionLatest = known.ApiRecommendsClientUpdateToVersionLatest,
        };
    }

    private static List<StartupMessageDTO> ActiveMessages(Call call)
    {
        var now = Call.Date(call.Now);
        var messages = call.Notices.Get<List<StartupMessageDTO>>("startupMessages");
        foreach (var message in messages)
        {
            // The app remembers until this date that the user has seen the message.
            if (message.End == default)
                message.End = DateTime.SpecifyKind(DateTime.MaxValue, DateTimeKind.Utc);
            if (message.ImageUrl is { Length: > 0 } image && !Uri.IsWellFormedUriString(image, UriKind.Absolute))
                message.ImageUrl = Files.AddressOf(call, image);
        }
        return messages.FindAll(message => message.Start.InUtc() <= now && now < message.End.InUtc());
    }

    /// <summary>Logs an app's report on one line, so that it can't look like other lines of the log.</summary>
    private static void Note(Call call, AppLogMessageDTO report)
    {
        call.Count(Limit.Reports);
        var text = $"{report.Build} {report.Device}: {report.Msg}".ReplaceLineEndings(" | ");
        var line = $"[App] {text[..Math.Min(text.Length, LongestReport)]}";
        // While the service was away, no message could arrive in time.
        if (text.Contains("it was sent more than 5 seconds ago") && call.Now - call.StartedAt < SecondsToReturn)
            Log.Info(line);
        else
            Log.Warning(line);
    }

    private static void Run(Call call, long userId, string? pushToken, bool away)
    {
        // Before the database, for which the app's goodbye doesn't have to wait.
        call.Presence.SetAway(userId, away);
        Devices.Add(call, pushToken);
    }
}
