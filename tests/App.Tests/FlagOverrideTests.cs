/*
 * Drives the dialog in which features are toggled through links in a text, and checks what comes
 * out and what is stored. Ask opens the dialog over the gatekeeper's flags and returns a task that
 * stays open until the choice is confirmed or cancelled. Choose taps links meanwhile, and the task
 * then gives the enabled features in order, joined by spaces. Confirmed choices go to the
 * preferences, from which the next dialog starts.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Updates;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>A developer switches the app's features by hand.</summary>
public sealed class FlagOverrideTests : LoopTest
{
    private const string Stored = "previous_feature_flags";

    private readonly Preferences preferences = new();

    public FlagOverrideTests()
    {
        // The code under test is never handed the preferences directly, so registering them lets
        // the test see what it stores and prepare what it reads.
        DI.Register(preferences);
        // The window is so high that all links can be pressed without scrolling.
        Loop.Scene.Root.Size = new(1280, 3000);
        ViewController.Create();
    }

    [Fact]
    public void Features_that_were_switched_by_hand_are_offered_again_at_the_next_start()
    {
        const string Defaults = "purchase_loading_screen solitaire_loser_exclamation voice_always_disable_video_surface logging";
        var choice = Ask();
        Assert.Contains("<color=green>logging</color> <u><link=logging>TOGGLE <b>OFF</b></link></u>", Texts.Single());
        Assert.Contains("<color=red>tutorial</color> <u><link=tutorial>TOGGLE <b>ON</b></link></u>", Texts.Single());
        // Toggling off removes a feature and toggling on appends it. So purchase_loading_screen,
        // first at the beginning, ends up last, behind tutorial.
        Choose("purchase_loading_screen", "tutorial", "purchase_loading_screen", "confirm");
        Assert.Equal(
            "solitaire_loser_exclamation voice_always_disable_video_surface logging tutorial purchase_loading_screen", Loop.RunUntilEnd(choice));
        Assert.Equal(
            """["solitaire_loser_exclamation","voice_always_disable_video_surface","logging","tutorial","purchase_loading_screen"]""",
            preferences.Get(Stored, ""));
        Assert.Empty(Texts);

        var next = Ask();
        // "default" drops the stored choice and this toggle alike and goes back to the
        // gatekeeper's flags. Confirming stores them.
        Choose("tutorial", "default", "confirm");
        Assert.Equal(Defaults, Loop.RunUntilEnd(next));

        var last = Ask();
        // "preset" returns to the last confirmed choice, which is now the same as the defaults, so
        // logging is on again. The space key confirms like the link.
        Choose("logging", "preset");
        Loop.Keys.Press(Key.Space);
        Assert.Equal(Defaults, Loop.RunUntilEnd(last));
    }

    /// <summary>
    /// All three are valid JSON but not a list of strings. The flags that were passed in are
    /// returned instead, and the log says so.
    /// </summary>
    [Theory]
    [InlineData("null")]
    [InlineData("{}")]
    [InlineData("[1]")]
    public void A_choice_that_cannot_be_read_counts_as_none(string stored)
    {
        preferences.Set(Stored, stored);
        Assert.Equal(["a"], FeatureFlagOverridePersistence.LoadPreviousPreset(["a"]));
        Assert.Contains(Logged, line => line.StartsWith("Failed to load previous selected feature flags."));
    }

    [Fact]
    public void A_choice_that_is_cancelled_changes_nothing()
    {
        using var end = new CancellationTokenSource();
        var choice = Ask(end.Token);
        Choose("logging");
        end.Cancel();
        // The default flags end with logging, which was just toggled off. Finding it at the end
        // again shows that the toggle was dropped.
        Assert.EndsWith("logging", Loop.RunUntilEnd(choice));
        Assert.Equal(("", 0), (preferences.Get(Stored, ""), Texts.Count()));
    }

    [Fact]
    public void The_gatekeeper_changes_no_features_that_are_switched_by_hand()
    {
        FeatureFlags.Debug.SetOverride(true);
        Assert.SkipUnless(FeatureFlags.Debug.CanOverride(), "In a release build, no features are switched by hand.");
        GatekeeperService.Switch(["solitaire_hints"]);
        // The server says the opposite of the present state for both features, so a change to
        // either would show below.
        GatekeeperService.Follow(
            new(ApplicationInfo.ServerStatus.Ok, null, null, new Dictionary<string, string> { ["solitaire_hints"] = "false", ["logging"] = "true" }),
            new Backend.Client.Configuration());
        Assert.Equal((true, false), (FeatureFlags.Enabled("solitaire_hints"), FeatureFlags.Enabled("logging")));
    }

    private async Task<string> Ask(CancellationToken ct = default)
    {
        var gatekeeper = GatekeeperFeatureFlagsProvider.Create(new Dictionary<string, string> { ["tutorial"] = "false", ["logging"] = "true" });
        var chosen = OverrideFeatureFlagsProvider.Create(gatekeeper, ViewController.Instance!, ct);
        // Runs before the first await, so the dialog is already open when Ask returns its
        // unfinished task.
        Loop.Step(1);
        return string.Join(' ', (await chosen).EnabledFeatureFlags);
    }

    private void Choose(params string[] links)
    {
        foreach (var link in links)
        {
            // Looked up again for each link, because a toggle changes the text and with it the
            // places of the links.
            var text = Seen<TextView>().Single().Object.Find<Label>()!;
            Loop.Pointer.Tap(text.Object.ToWorld(text.Links.First(one => one.Id == link).Place.Centre));
            // Lets the tap take effect before the next link is searched.
            Loop.Step();
        }
    }
}
