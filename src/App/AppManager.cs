using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.App.Reports;

namespace Tavorin.Zorvik.App;

/// <summary>Reports the app's failures, opens web pages and quits the app.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<AppServices?> Reports = new(() => null);

    /// <summary>Sends failures to the backend, too, from now on. Start-up calls this as early as it can.</summary>
    public static void Start(AppServices reports)
    {
        Reports.Current = reports;
        Failures.ReportTo(LogException);
    }

    /// <summary>Logs a failure and sends it to the backend. It returns at once, and never fails itself.</summary>
    public static void LogException(Exception e)
    {
        Log.Exception(e);
        Reports.Current?.SendClientException(e);
    }

    public static void LogErrorAndNotifyServer(string errorMessage)
    {
        Log.Error(errorMessage);
        Reports.Current?.SendClientError(errorMessage);
    }

    /// <summary>Runs the work. A failure is reported, and is the result.</summary>
    public static async Task<Exception?> Try(Func<Task> work)
    {
        try
        {
            await work();
            return null;
        }
        catch (Exception error)
        {
            LogException(error);
            return error;
        }
    }

    /// <summary>Opens a page in the user's browser. Other kinds of links are refused, since they could start any program.</summary>
    public static void OpenUrl(string url)
    {
        if (!Web.IsAddress(url, out var address))
            Log.Warning($"Only web pages can be opened, and this is none: {url}");
        else if (!GameLoop.Current.Machine.OpenLink(address.AbsoluteUri))
            Log.Warning($"There is no program to open {url} with.");
    }

    /// <summary>Opens the app's page in its store, where the user can review and update it.</summary>
    public static void OpenStorePage() => OpenUrl(AppConstants.PLAYSTORE_URL);

    public static void QuitApplication() => GameLoop.Current.Quit();
}
