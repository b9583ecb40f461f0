namespace Tavorin.Nimbrel.Engine;

/// <summary>Whether the app runs as a development build. Players never see what this switches on.</summary>
public static class DebugBuild
{
    public static bool IsOn { get; set; } = Environment.GetEnvironmentVariable("ZORVIK_DEBUG") == "1";
}
