namespace Tavorin.Zorvik.Backend;

/// <summary>One chosen rule of a game, as it travels from the settings screen to the game.</summary>
public readonly record struct GameRuleSetting(string SettingKey, string SettingValue);

/// <summary>One choice of a setting, with the keys of its texts and the name of its picture, if it has one.</summary>
public sealed record GameRuleOption(string Value, string TitleLocKey, string BodyLocKey, string? Sprite = null)
{
    /// <summary>The keys of other settings that change nothing when this is chosen.</summary>
    public IReadOnlyList<string> Settles { get; init; } = [];
}

/// <summary>What a host may choose before a game, in the order in which it is shown.</summary>
public sealed record GameRuleSettingOptions(
    string Key, string SettingTitleLocKey, GameRuleSettingOptions.SettingType Type, IReadOnlyList<GameRuleOption> GameRuleOptions)
{
    public enum SettingType
    {
        Toggle,
        Checkbox,
    }
}

/// <summary>The rules to choose from, by game code. A game without an entry is played with its own rules.</summary>
public sealed class GameRuleSettingsContainer(IReadOnlyDictionary<string, IReadOnlyList<GameRuleSettingOptions>> settings)
{
    public IReadOnlyList<GameRuleSettingOptions> this[string gameCode] => settings[gameCode];

    public bool HasSettings(string gameCode) => settings.ContainsKey(gameCode);
}
