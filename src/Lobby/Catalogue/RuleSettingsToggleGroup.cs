using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A house rule, with all ways to play it. At first it is played as usual.</summary>
public sealed class RuleSettingsToggleGroup(GameRuleSettingOptions options) : Component
{
    private const float TitleWidth = 240;

    private readonly ToggleGroup group = new();
    private readonly List<Toggle> toggles = [];
    private readonly Label title = Label(TextStyle.Strong, options.SettingTitleLocKey);

    public event Action? Changed;

    public string Key => options.Key;

    public GameRuleOption SelectedOption => options.GameRuleOptions[toggles.FindIndex(toggle => toggle.IsOn)];

    /// <summary>What was chosen changes nothing, because of another rule. It is kept, but neither shown nor to be changed.</summary>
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
        var place = Row(spacing: 8, padding: new Insets(16, 10, 48, 10)).ShareWidth().GrowHeight().Named(option.Value);
        var chosen = new SceneObject("chosen").Filling().Floating();
        chosen.Add(new Box { Fill = Color.Clear, BorderColor = Theme.Accent, BorderWidth = 2, Radius = 14 });
        chosen.With(Icon(Icons.Check, Theme.Accent).At(Align.Right, -16));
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
