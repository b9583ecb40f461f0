namespace Tavorin.Nimbrel.Engine;

/// <summary>Whether the app runs for who develops it. People who play never see what this switches on.</summary>
public static class DebugBuild
{
    public static bool IsOn { get; set; } = Environment.GetEnvironmentVariable("ZORVIK_DEBUG") == "1";
}
