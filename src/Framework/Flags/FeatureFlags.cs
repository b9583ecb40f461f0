using System.Diagnostics;

namespace Tavorin.Nimbrel.Flags;

/// <summary>The names of all optional behaviour that is switched on. Start-up fills the set, anybody may ask.</summary>
public static class FeatureFlags
{
    private static readonly PerLoop<FlagSet> Features = new(() => new FlagSet());

    public static bool IsInitialized => Features.Current.Names is not null;

    public static void SetEnabledFlags(IEnumerable<string> names) => Features.Current.Names = [.. names];

    /// <summary>Whether a flag of <see cref="FeatureFlagsConstants"/> is on. Upper and lower case count.</summary>
    public static bool Enabled(string name) =>
        (Features.Current.Names ?? throw new InvalidOperationException("FeatureFlags was not initialised")).Contains(name);

    /// <summary>Whether start-up offers the developer screen that sets flags by hand. A release build never does.</summary>
    public static class Debug
    {
        private static bool canOverride;

        public static bool CanOverride() => canOverride;

        [Conditional("DEBUG")]
        public static void SetOverride(bool allowed) => canOverride = allowed;
    }

    private sealed class FlagSet
    {
        public HashSet<string>? Names { get; set; }
    }
}
