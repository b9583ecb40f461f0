namespace Tavorin.Nimbrel.Flags;

/// <summary>The flags that start-up switches on: the built-in defaults, changed by what the gatekeeper answered.</summary>
public sealed class GatekeeperFeatureFlagsProvider : IFeatureFlagsProvider
{
    private GatekeeperFeatureFlagsProvider(List<string> enabled) => EnabledFeatureFlags = enabled;

    public List<string> AllFeatureFlags { get; } = FeatureFlagsConstants.AllFeatureFlags;

    public List<string> EnabledFeatureFlags { get; }

    /// <summary>
    /// Changes the default flags as the gatekeeper says, and adds flags that this version doesn't know. Values other than
    /// "true" and "false", in any letter case, change nothing.
    /// </summary>
    public static GatekeeperFeatureFlagsProvider Create(IReadOnlyDictionary<string, string>? flags)
    {
        var enabled = FeatureFlagsConstants.DefaultFeatureFlags;
        foreach (var (name, value) in flags ?? new Dictionary<string, string>())
        {
            switch (value?.ToLowerInvariant())
            {
                case "true" when !enabled.Contains(name):
                    enabled.Add(name);
                    break;
                case "false":
                    enabled.Remove(name);
                    break;
            }
        }
        return new GatekeeperFeatureFlagsProvider(enabled);
    }
}
