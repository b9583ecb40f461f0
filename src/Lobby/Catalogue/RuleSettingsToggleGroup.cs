using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A house rule and its options. The first option is the usual one, and is chosen at first.</summary>
public sealed class RuleSettingsToggleGroup(GameRuleSettingOptions options) : Component
{
    private const float TitleWidth = 200;

    private readonly ToggleGroup group = new();
    private readonly List<Toggle> toggles = [];
    private readonly Label title = Label(TextStyle.Strong, options.SettingTitleLocKey);

    public event Action? Changed;

    public string Key => options.Key;

    public GameRuleOption SelectedOption => options.GameRuleOptions[toggles.FindIndex(toggle => toggle.IsOn)];

    /// <summary>Whether another rule leaves this one without effect. The chosen option is kept then, but isn't shown and can't be changed.</summary>
    public bool IsSettled
    {
        private get;
        set
        {
            field = value;
            title.Object.Opacity = value ? 0.5f : 1;
            foreach (var toggle in toggles)
            {
                toggle.Interactable = !value;
                toggle.SetWithoutNotify(toggle.IsOn);
            }
        }
    }

    public static RuleSettingsToggleGroup Make(GameRuleSettingOptions options) =>
        Row(spacing: 12).GrowWidth().Add(new RuleSettingsToggleGroup(options));

    protected override void Created()
    {
        Object.With(title.Width(TitleWidth));
        foreach (var option in options.GameRuleOptions)
            Object.With(Option(option));
    }

    private SceneObject Option(GameRuleOption option)
    {
        var place = Row(spacing: 8, padding: new Insets(16, 10)).ShareWidth().GrowHeight().Named(option.Value);
        var chosen = new SceneObject("chosen").Filling().Floating();
        chosen.Add(new Box { Fill = Color.Clear, BorderColor = Theme.Accent, BorderWidth = 2, Radius = 14 });
        chosen.With(Icon(Icons.Check, Theme.Accent).At(Align.UpperRight, -12, -10));
        place.Add(new Box { Fill = Color.White, Radius = 14 });
        place.With(
            chosen,
            Column(spacing: 0).GrowWidth().With(
                Label(TextStyle.Strong, option.TitleLocKey).GrowWidth(),
                Label(TextStyle.Small, option.BodyLocKey).GrowWidth()));
        var toggle = place.Add(new Toggle
        {
            Colors = StateColors.Ghost with { Normal = Theme.Panel, Selected = Theme.Panel, Highlighted = Color.White.Fade(0.12f) },
        }).Sounds("ui.general.press_button", "ui.general.press_button");
        toggle.Shown += on => chosen.ShownIf(on && !IsSettled);
        toggle.Changed += _ => Changed?.Invoke();
        toggle.Group = group;
        toggle.SetWithoutNotify(toggles.Count == 0);
        toggles.Add(toggle);
        return place;
    }
}
