using System.Diagnostics.CodeAnalysis;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.App.Reports;

namespace Tavorin.Zorvik.App;

/// <summary>Where every failure of the app ends, and the few things that only the whole app can do.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<AppServices?> Reports = new(() => null);

    /// <summary>From now on the backend hears of failures, too. Start-up calls this as early as it can.</summary>
    public static void Start(AppServices reports)
    {
        Reports.Current = reports;
        Failures.ReportTo(LogException);
    }

    /// <summary>Never fails itself, and never waits.</summary>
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

    /// <summary>Does something and reports its failure, which is also the result.</summary>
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

    /// <summary>Reads the whole address of something on the web.</summary>
    public static bool IsWebAddress(string text, [NotNullWhen(true)] out Uri? address) =>
        Uri.TryCreate(text, UriKind.Absolute, out address) && address.Scheme is "http" or "https";

    /// <summary>Opens a page in the person's browser. Other kinds of links could start anything on the machine.</summary>
    public static void OpenUrl(string url)
    {
        if (!IsWebAddress(url, out var address))
            Log.Warning($"Only web pages can be opened, and this is none: {url}");
        else if (!GameLoop.Current.Machine.OpenLink(address.AbsoluteUri))
            Log.Warning($"There is no program to open {url} with.");
    }

    /// <summary>Where the app can be reviewed and updated.</summary>
    public static void OpenStorePage() => OpenUrl(AppConstants.PLAYSTORE_URL);

    public static void QuitApplication() => GameLoop.Current.Quit();
}
