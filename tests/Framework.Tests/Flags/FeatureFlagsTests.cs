/*
 * Checks that feature flags must be set before they are asked for, and how the gatekeeper's
 * answers turn into a list of enabled flags. Create builds that list from the defaults and the
 * answers; SetEnabledFlags is what makes a list count.
 */
using Tavorin.Nimbrel.Flags;

namespace Tavorin.Nimbrel.Tests.Flags;

public sealed class FeatureFlagsTests : LoopTest
{
    private const string Defaults = "tutorial purchase_loading_screen solitaire_loser_exclamation voice_always_disable_video_surface";

    [Fact]
    public void Flags_can_be_asked_once_start_up_has_set_them()
    {
        Assert.False(FeatureFlags.IsInitialized);
        var error = Assert.Throws<InvalidOperationException>(() => FeatureFlags.Enabled(FeatureFlagsConstants.Logging));
        Assert.Equal("FeatureFlags was not initialised", error.Message);

        var flags = new List<string> { "Logging" };
        FeatureFlags.SetEnabledFlags(flags);
        // Added after the call, this name has no effect, so the flags are not read from the
        // caller's list later. Names also differ by case.
        flags.Add("logging");
        Assert.Equal((true, false), (FeatureFlags.Enabled("Logging"), FeatureFlags.Enabled("logging")));

        // An empty list replaces the earlier flags and still counts as set.
        FeatureFlags.SetEnabledFlags([]);
        Assert.Equal((true, false), (FeatureFlags.IsInitialized, FeatureFlags.Enabled("Logging")));
    }

    [Theory]
    [InlineData("", Defaults)]
    [InlineData("logging=TRUE tutorial=False", "purchase_loading_screen solitaire_loser_exclamation voice_always_disable_video_surface logging")]
    [InlineData("Logging=true news=true tutorial=true", Defaults + " Logging news")]
    [InlineData("logging=1 guest_login=yes tutorial= use_mock_store=false", Defaults)]
    public void The_gatekeeper_changes_the_defaults(string answer, string enabled)
    {
        // An answer counts when it is true or false in any case; 1, yes or nothing leaves the
        // default. False removes a default, and a true name not yet listed is appended at the end,
        // even an unknown one.
        var flags = answer.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(flag => flag.Split('='))
            .ToDictionary(flag => flag[0], flag => flag[1]);
        Assert.Equal(enabled.Split(' '), GatekeeperFeatureFlagsProvider.Create(flags).EnabledFeatureFlags);
    }

    [Fact]
    public void Without_an_answer_the_defaults_hold_and_changing_the_list_does_not_change_them()
    {
        // Clearing what the property returned must not touch the defaults that Create uses.
        FeatureFlagsConstants.DefaultFeatureFlags.Clear();
        Assert.Equal(Defaults.Split(' '), GatekeeperFeatureFlagsProvider.Create(null).EnabledFeatureFlags);
    }
}
