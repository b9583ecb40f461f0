using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A house rule that is on or off, and off at first. It has one option, whose texts say what the rule is.</summary>
public sealed class RuleSettingsCheckbox(GameRuleSettingOptions options) : RuleSettingsUI(options)
{
    private bool IsOn => Toggles[0].IsOn;

    public override GameRuleOption SelectedOption => Options.GameRuleOptions[0] is var rule && IsOn
        ? rule with { Value = bool.TrueString }
        : rule with { Value = bool.FalseString, Settles = [] };

    protected override void Created()
    {
        var toggle = AddToggle(Options.GameRuleOptions[0]);
        var frame = new SceneObject("frame") { Size = new(26) };
        var box = frame.Add(new Box { Radius = 7, BorderWidth = 2 });
        var check = Icon(Icons.Check, Theme.Ink, size: 20).Centred();
        toggle.Object.With(frame.With(check));
        toggle.Shown += on =>
        {
            var isChecked = on && !IsSettled;
            (box.Fill, box.BorderColor) = isChecked ? (Theme.Accent, Theme.Accent) : (Color.Clear, Theme.TextQuiet);
            check.ShownIf(isChecked);
        };
        toggle.SetWithoutNotify(false);
    }
}
