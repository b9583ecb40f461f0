using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Game;

namespace Tavorin.Zorvik.App.Updates;

/// <summary>The flags that a developer has chosen by hand.</summary>
public sealed class OverrideFeatureFlagsProvider : IFeatureFlagsProvider
{
    private OverrideFeatureFlagsProvider(List<string> all, List<string> enabled) => (AllFeatureFlags, EnabledFeatureFlags) = (all, enabled);

    public List<string> AllFeatureFlags { get; }

    public List<string> EnabledFeatureFlags { get; }

    /// <summary>Asks the developer for the flags. The default is what the other provider has switched on.</summary>
    public static async Task<OverrideFeatureFlagsProvider> Create(
        IFeatureFlagsProvider baseFeatureFlagsProvider, ViewController viewController, CancellationToken ct)
    {
        List<string> all = [.. baseFeatureFlagsProvider.AllFeatureFlags.Union(Games.All.SelectMany(game => game.Flags))];
        return new(all, await FeatureFlagsOverrideFlow.Execute(viewController, all, baseFeatureFlagsProvider.EnabledFeatureFlags, ct));
    }
}
