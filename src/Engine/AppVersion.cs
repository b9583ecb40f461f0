namespace Tavorin.Nimbrel.Engine;

/// <summary>The version of the app, as it stands in Directory.Build.props.</summary>
public static class AppVersion
{
    private static readonly Version Whole = typeof(AppVersion).Assembly.GetName().Version!;

    public static string Text { get; } = Whole.ToString(fieldCount: 3);

    /// <summary>Tells the builds of a version apart: <c>-p:BuildNumber=318</c>.</summary>
    public static int Build => Whole.Revision;
}
