using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A house rule that can be chosen before a game.</summary>
public abstract class RuleSettingsUI(GameRuleSettingOptions options) : Component
{
    private readonly List<Toggle> toggles = [];

    public event Action? Changed;

    public string Key => options.Key;

    /// <summary>The chosen option, with the value that the game gets.</summary>
    public abstract GameRuleOption SelectedOption { get; }

    /// <summary>Whether another rule leaves this one without effect. The choice is kept then, but can't be changed.</summary>
    public virtual bool IsSettled
    {
        protected get;
        set
        {
            field = value;
            foreach (var toggle in toggles)
            {
                toggle.Interactable = !value;
                toggle.SetWithoutNotify(toggle.IsOn);
            }
        }
    }

    protected GameRuleSettingOptions Options => options;

    protected IReadOnlyList<Toggle> Toggles => toggles;

    public static RuleSettingsUI Make(GameRuleSettingOptions options) => Row(spacing: 12).GrowWidth().Add<RuleSettingsUI>(options.Type switch
    {
        GameRuleSettingOptions.SettingType.Toggle => new RuleSettingsToggleGroup(options),
        GameRuleSettingOptions.SettingType.Checkbox => new RuleSettingsCheckbox(options),
        _ => throw new ArgumentOutOfRangeException(nameof(options), options.Type, $"The rule \"{options.Key}\" is of an unknown type."),
    });

    /// <summary>Adds an option, with its picture, its title and what it means. A press anywhere on it switches it.</summary>
    protected Toggle AddToggle(GameRuleOption option)
    {
        var place = Row(spacing: 12, padding: new Insets(16, 10)).ShareWidth().GrowHeight().Named(option.Value);
        place.Add(new Box { Fill = Color.White, Radius = 14 });
        if (option.Sprite is { } picture)
            place.With(Icon(Icons.All.First(icon => icon.Name == picture), Theme.TextQuiet, size: 28));
        place.With(Column(spacing: 0).GrowWidth().With(
            Label(TextStyle.Strong, option.TitleLocKey).GrowWidth(),
            Label(TextStyle.Small, option.BodyLocKey).GrowWidth()));
        Object.With(place);
        var toggle = place.Add(new Toggle
        {
            Colors = StateColors.Ghost with { Normal = Theme.Panel, Selected = Theme.Panel, Highlighted = Color.White.Fade(0.12f) },
        }).Sounds("ui.general.press_button", "ui.general.press_button");
        toggle.Changed += _ => Changed?.Invoke();
        toggles.Add(toggle);
        return toggle;
    }
}
