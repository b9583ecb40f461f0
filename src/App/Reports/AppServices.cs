using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Reports;

/// <summary>
/// Tells the backend when the app starts, freezes, comes back and ends, and what has failed in it. The app goes on meanwhile,
/// and a failed report doesn't disturb it.
/// </summary>
/// <param name="backend">Receives the reports.</param>
/// <param name="getUser">The signed-in user. Without one, only failures are reported.</param>
/// <param name="getPushToken">The token that names this device.</param>
public sealed class AppServices(ApiClient backend, Func<UserProfileData?> getUser, Func<string?> getPushToken)
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<AppServices>();

    private readonly Retries startTries = new("StartApp"), resumeTries = new("ResumeApp");

    /// <summary>Raised with each attempt to tell the backend, even if no user is signed in.</summary>
    public event Action<UserProfileData?>? AppStarted, AppResumed, AppFrozen, AppExited;

    /// <summary>Raised when all attempts to report the app's start or return have failed.</summary>
    public event Action<Exception>? OnAppStartedFailed, OnAppResumedFailed;

    /// <summary>Tells whether an update is needed or under way. Reports of failures mention that.</summary>
    public IUpdateService Updates { private get; set; } = new EmptyUpdateService();

    private AppInfoDTO AppInfo => new() { Build = AppVersion.Text, DeviceToken = getPushToken() };

    public void SendStartedEvent() => startTries.Run(
        () => Send(nameof(SendStartedEvent), AppStarted, userId => AppApi.EventAppStarted.With(userId, AppInfo)),
        AppManager.LogException,
        error => OnAppStartedFailed?.Invoke(error));

    /// <summary>Tells the backend that the app has come back. A failure is only logged, since devices often come back without a connection.</summary>
    public void SendResumeEvent() => resumeTries.Run(
        () => Send(nameof(SendResumeEvent), AppResumed, userId => AppApi.EventAppResumed.With(userId, AppInfo)),
        error => Log.Exception(error),
        error => OnAppResumedFailed?.Invoke(error));

    public void SendFreezeEvent() => AppManager.Try(() => Send(
        nameof(SendFreezeEvent), AppFrozen, userId => AppApi.EventAppFreeze.With(userId, new() { DeviceToken = getPushToken() }))).Forget();

    /// <summary>Tells the backend that the app ends. <see cref="GameLoop.SayingGoodbye"/> waits for the answer.</summary>
    public Task SendExitedEvent() => AppManager.Try(
        () => Send(nameof(SendExitedEvent), AppExited, userId => AppApi.EventAppExited.With(userId, AppInfo)));

    /// <summary>Reports an exception to the backend, unless it comes from a failed request or a cancellation.</summary>
    public void SendClientException(Exception e)
    {
        if (!IsExpected(e) && !IsExpected(e.InnerException))
            Report(
                $"exception to server: type '${e.GetType().FullName}', message: '{e.Message}'",
                $"{e.Message} - ${e.Source} - ${e.StackTrace}").Forget();
    }

    public void SendClientError(string errorMessage) => Report($"error to server: '${errorMessage}'", errorMessage).Forget();

    private static bool IsExpected(Exception? error) => error is ApiException or HttpRequestException or OperationCanceledException;

    /// <summary>Raises the event, and tells the backend. False if no user is signed in, so that nothing was sent.</summary>
    private async Task<bool> Send(string name, Action<UserProfileData?>? raise, Func<long, IRequest<Nothing>> makeRequest)
    {
        Logger.Info(name);
        var user = getUser();
        raise?.Invoke(user);
        if (user is not null)
            await backend.Call(makeRequest(user.UserId));
        return user is not null;
    }

    private async Task Report(string whatIsSent, string message)
    {
        var tag = Updates.IsUpdateInProgress ? "[CLIENT UPDATE IN PROGRESS] "
            : await Updates.CheckUpdatedNeeded(CancellationToken.None) ? "[CLIENT VERSION OUT OF DATE] "
            : "";
        Logger.Info($"{tag}Sending {whatIsSent}");
        if (FeatureFlags.IsInitialized && FeatureFlags.Enabled(FeatureFlagsConstants.StopBroadcastExceptions))
            return;
        var report = new AppLogMessageDTO(tag + WithoutHome(message))
        {
            Device = DeviceInformation.GetDeviceDescriptionShort(),
            Os = GatekeeperService.Platform,
            Build = AppVersion.Text,
            UserId = getUser() is { } user ? $"{user.UserId}" : null,
        };
        await backend.Call(AppApi.AppErrorLog.With(report));
    }

    /// <summary>The paths in errors tell the name of the user's home folder, which mostly is the user's own.</summary>
    private static string WithoutHome(string message)
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile, Environment.SpecialFolderOption.DoNotVerify);
        // System users may have no home, or the root folder.
        return home.Length > 1 ? message.Replace(home, "~", StringComparison.OrdinalIgnoreCase) : message;
    }

    /// <summary>Makes up to five attempts to send a report, five seconds apart. A new report replaces one that waits.</summary>
    private sealed class Retries(string tag)
    {
        private const int MaxTries = 5;
        private const double WaitTime = 5;

        private CancellationTokenSource waiting = new();

        /// <summary>The failed attempts since the last success.</summary>
        private int tries;

        public void Run(Func<Task<bool>> send, Action<Exception> report, Action<Exception> giveUp) => RunAsync(send, report, giveUp).Forget();

        private async Task RunAsync(Func<Task<bool>> send, Action<Exception> report, Action<Exception> giveUp)
        {
            try
            {
                if (!await send())
                    return;
                tries = 0;
                waiting.Cancel();
            }
            catch (Exception error)
            {
                tries++;
                report(error);
                waiting.Cancel();
                if (tries >= MaxTries)
                {
                    Logger.Warning($"[{tag}] {tag} call has failed {tries}/{MaxTries} times, giving up...");
                    giveUp(error);
                    return;
                }
                Logger.Warning($"[{tag}] {tag} call failed, will retry in {WaitTime} seconds. {tries}/{MaxTries} times tried already.");
                waiting = new CancellationTokenSource();
                await Clock.Delay(WaitTime, waiting.Token);
                await RunAsync(send, report, giveUp);
            }
        }
    }
}
