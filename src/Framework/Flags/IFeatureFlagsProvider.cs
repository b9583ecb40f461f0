namespace Tavorin.Nimbrel.Flags;

/// <summary>Decides which flags are on when the app starts.</summary>
public interface IFeatureFlagsProvider
{
    /// <summary>What can be chosen from by hand.</summary>
    List<string> AllFeatureFlags { get; }

    List<string> EnabledFeatureFlags { get; }
}
