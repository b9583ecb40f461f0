/*
 * Shows the flags as a page of links and returns the list that the developer confirms. Execute
 * loads the saved preset, opens the view and saves what Choose returns. Choose draws the page anew
 * from the current selection in each round, then waits for a link or the space key.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.App.Updates;

/// <summary>Lets a developer switch each feature before the app begins to use it.</summary>
public static class FeatureFlagsOverrideFlow
{
    /// <summary>Returns the flags that the developer has switched on. If anything fails, these are the default flags.</summary>
    public static async Task<List<string>> Execute(
        ViewController viewController, List<string> allFeatureFlags, List<string> defaultFeatureFlags, CancellationToken ct)
    {
        try
        {
            var preset = FeatureFlagOverridePersistence.LoadPreviousPreset(defaultFeatureFlags);
            await using var view = await viewController.Open(() => new TextView(), ct);
            var selected = await Choose(view, allFeatureFlags, defaultFeatureFlags, preset, ct);
            FeatureFlagOverridePersistence.SavePreset(selected);
            return selected;
        }
        catch (Exception error)
        {
            // Cancellation lands here too, so the caller gets the defaults instead of an
            // exception, and the saved preset stays as it was.
            Log.Warning($"Something went wrong with FeatureFlagsOverride, default will be used instead.\n{error}");
            return [.. defaultFeatureFlags];
        }
    }

    private static async Task<List<string>> Choose(
        TextView view, List<string> all, List<string> defaults, List<string> preset, CancellationToken ct)
    {
        // A copy, since Toggle changes this list in place and the preset must stay intact for a
        // reset.
        List<string> selected = [.. preset];
        // The token is checked after each round, even the confirming one, so a selection confirmed
        // after cancellation is not returned.
        for (var isConfirmed = false; !isConfirmed; ct.ThrowIfCancellationRequested())
        {
            view.SetData(ConstructFeatureFlagsBody(all, selected));
            await AsyncFlow.Branch()
                .AddBranch(end => view.SelectAnyIdOf(all, end), flag => Toggle(flag!))
                .AddBranch(end => view.SelectId("default", end), () => selected = [.. defaults])
                .AddBranch(end => view.SelectId("preset", end), () => selected = [.. preset])
                .AddBranch(end => view.SelectId("confirm", end), Confirm)
                .AddBranch(end => Clock.NextFrameWhen(() => GameLoop.Current.Keys.IsHeld(Key.Space), end), Confirm)
                .Await(ct);

            void Confirm() => isConfirmed = true;
        }
        return selected;

        void Toggle(string flag)
        {
            // Remove returns false if the flag was not selected, and only then is it added: with A
            // and B selected, toggling A leaves B, and toggling it again gives B, A.
            if (!selected.Remove(flag))
                selected.Add(flag);
        }
    }

    /// <summary>
    /// The link names must match the ids that Choose waits for.
    /// </summary>
    private static string ConstructFeatureFlagsBody(IEnumerable<string> allFeatureFlags, ICollection<string> selectedFeatureFlags)
    {
        return string.Join('\n', [
            "<b>*** FeatureFlagOverride ***</b>",
            .. allFeatureFlags.Select(Line),
            "",
            "<u><link=default>RESET TO DEFAULT</link></u>\t<u><link=preset>RESET TO PRESET</link></u>\t"
                + "<u><link=confirm>CONFIRM <i>(SPACE)</i></link></u>\n",
        ]);

        string Line(string flag)
        {
            // The colour shows the present state, the word what a press would do: a selected flag
            // is green and offers OFF.
            var (color, other) = selectedFeatureFlags.Contains(flag) ? ("green", "OFF") : ("red", "ON");
            return $"<color={color}>{flag}</color> <u><link={flag}>TOGGLE <b>{other}</b></link></u>";
        }
    }
}
