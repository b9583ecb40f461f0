namespace Tavorin.Zorvik.App.Reports;

/// <summary>The hooks for a social network's statistics of apps. The app isn't connected to such a network, so nothing is sent.</summary>
public static class AppEventsManager
{
    /// <summary>Makes the network ready. It never fails, also if it is cancelled.</summary>
    public static Task Initialize(CancellationToken ct)
    {
        if (ct.IsCancellationRequested)
            Log.Info("[AppEvents] The activation was cancelled.");
        Log.Info("[AppEvents] The initialisation is complete, without a network.");
        return Task.CompletedTask;
    }

    /// <summary>Called when the app is minimised, and when it is shown again.</summary>
    public static void OnAppPaused(bool paused)
    {
    }
}
