namespace Tavorin.Nimbrel.Flags;

/// <summary>Decides which flags are on when the app starts.</summary>
public interface IFeatureFlagsProvider
{
    /// <summary>The flags that a developer can switch by hand.</summary>
    List<string> AllFeatureFlags { get; }

    List<string> EnabledFeatureFlags { get; }
}
