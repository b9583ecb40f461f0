namespace Tavorin.Nimbrel.Engine;

/// <summary>The version of the app, as it stands in Directory.Build.props.</summary>
public static class AppVersion
{
    public static string Text { get; } = typeof(AppVersion).Assembly.GetName().Version!.ToString(fieldCount: 3);
}
