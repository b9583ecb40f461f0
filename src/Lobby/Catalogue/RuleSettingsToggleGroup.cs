/*
 * Shows one toggle for each option of a rule and reads the choice back by position. Created adds
 * the toggles in the order of the options, so an index into Toggles is also an index into the
 * options.
 */
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A house rule of which one option is chosen. The first option is the usual one, and is chosen at first.</summary>
public sealed class RuleSettingsToggleGroup(GameRuleSettingOptions options) : RuleSettingsUI(options)
{
    private const float TitleWidth = 200;

    private readonly ToggleGroup group = new();
    private readonly Label title = Label(TextStyle.Strong, options.SettingTitleLocKey);

    /// <summary>
    /// With the third toggle on, this gives the option at index 2. First throws while no toggle is
    /// on, as before Created has run.
    /// </summary>
    public override GameRuleOption SelectedOption => Options.GameRuleOptions[Toggles.Index().First(toggle => toggle.Item.IsOn).Index];

    public override bool IsSettled
    {
        set
        {
            // The base stores the value before it sets the toggles again, so a Shown handler that
            // runs then reads the new one.
            base.IsSettled = value;
            title.Object.Opacity = value ? 0.5f : 1;
        }
    }

    protected override void Created()
    {
        Object.With(title.Width(TitleWidth));
        foreach (var option in Options.GameRuleOptions)
        {
            var toggle = AddToggle(option);
            var chosen = new SceneObject("chosen").Filling().Floating();
            chosen.Add(new Box { Fill = Color.Clear, BorderColor = Theme.Accent, BorderWidth = 2, Radius = 14 });
            chosen.With(Icon(Icons.Check, Theme.Accent).At(Align.UpperRight, -12, -10));
            toggle.Object.With(chosen);
            toggle.Shown += on => chosen.ShownIf(on && !IsSettled);
            toggle.Group = group;
            // AddToggle has already counted this toggle, so the count is 1 just for the first
            // option, which starts on.
            toggle.SetWithoutNotify(Toggles.Count == 1);
        }
    }
}
