namespace Tavorin.Nimbrel.Logging;

/// <summary>Where the parts below the app tell what went wrong at a person's device. Start-up says who else should hear of it.</summary>
public static class Failures
{
    private static readonly PerLoop<Action<Exception>> Reporter = new(() => error => Log.Exception(error));

    public static void ReportTo(Action<Exception> report) => Reporter.Current = report;

    public static void Report(Exception error) => Reporter.Current(error);
}
