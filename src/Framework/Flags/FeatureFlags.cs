using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel.Flags;

/// <summary>The features that are switched on, by name. Start-up sets them.</summary>
public static class FeatureFlags
{
    private static readonly PerLoop<HashSet<string>?> Features = new(() => null);

    public static bool IsInitialized => Features.Current is not null;

    public static void SetEnabledFlags(IEnumerable<string> names) => Features.Current = [.. names];

    /// <summary>Whether a flag of <see cref="FeatureFlagsConstants"/> is on. Names in other letter case are other flags.</summary>
    public static bool Enabled(string name) =>
        (Features.Current ?? throw new InvalidOperationException("FeatureFlags was not initialised")).Contains(name);

    /// <summary>Whether start-up offers the developer screen that sets flags by hand. A release build never does.</summary>
    public static class Debug
    {
        private static readonly PerLoop<StrongBox<bool>> IsAllowed = new(() => new());

        public static bool CanOverride() => IsAllowed.Current.Value;

        [Conditional("DEBUG")]
        public static void SetOverride(bool allowed) => IsAllowed.Current.Value = allowed;
    }
}
