using Tavorin.Nimbrel;
using Tavorin.Zorvik.App.Services;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>Where every failure of the app ends, and the few things that only the whole app can do.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<AppServices?> Reports = new(() => null);

    /// <summary>From now on the backend hears of failures, too. Start-up calls this as early as it can.</summary>
    public static void Start(AppServices reports) => Reports.Current = reports;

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

    /// <summary>Opens a page in the person's browser. Other kinds of links could start anything on the machine.</summary>
    public static void OpenUrl(string url)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || !(address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps))
            Log.Warning($"Only web pages can be opened, and this is none: {url}");
        else if (!GameLoop.Current.Machine.OpenLink(address.AbsoluteUri))
            Log.Warning($"There is no program to open {url} with.");
    }

    public static void QuitApplication() => GameLoop.Current.Quit();
}
