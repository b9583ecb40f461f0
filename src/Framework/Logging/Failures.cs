namespace Tavorin.Nimbrel.Logging;

/// <summary>Takes failures from projects that don't know the app. They are logged, until start-up sets the app's own report.</summary>
public static class Failures
{
    private static readonly PerLoop<Action<Exception>> Reporter = new(() => error => Log.Exception(error));

    public static void ReportTo(Action<Exception> report) => Reporter.Current = report;

    public static void Report(Exception error) => Reporter.Current(error);
}
