using Tavorin.Nimbrel.Collections;

namespace Tavorin.Zorvik.Backend;

/// <summary>The host's choice for one rule, on its way from the settings to the game.</summary>
public readonly record struct GameRuleSetting(string SettingKey, string SettingValue);

/// <summary>One choice of a setting, with the keys of its texts and the name of its icon, if it has one.</summary>
public sealed record GameRuleOption(string Value, string TitleLocKey, string BodyLocKey, string? Sprite = null)
{
    /// <summary>The keys of other settings that have no effect while this option is chosen.</summary>
    public IReadOnlyList<string> Settles { get; init; } = [];
}

/// <summary>A rule that the host can choose before a game, with its options in the order in which they are shown.</summary>
public sealed record GameRuleSettingOptions(
    string Key, string SettingTitleLocKey, GameRuleSettingOptions.SettingType Type, IReadOnlyList<GameRuleOption> GameRuleOptions)
{
    public enum SettingType
    {
        Toggle,
        Checkbox,
    }
}

/// <summary>The rules that a host can choose, by game code. A game without an entry has no choice of rules.</summary>
public sealed class GameRuleSettingsContainer(IReadOnlyList<SerializableKeyValue<IReadOnlyList<GameRuleSettingOptions>>> settings)
{
    public IReadOnlyList<GameRuleSettingOptions> this[string gameCode] =>
        settings.GetVal(gameCode) ?? throw new KeyNotFoundException($"No rules can be chosen for {gameCode}.");

    public bool HasSettings(string gameCode) => settings.Get(gameCode) is not null;
}
