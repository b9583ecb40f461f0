using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The rules that hosts choose, as games offer and read them.</summary>
public static class GameRules
{
    /// <summary>The key of the rule that most games have: a shorter game.</summary>
    public const string QuickGames = "quick_games";

    private const string Keys = "game.rules.";

    public static readonly GameRuleSettingOptions ChooseQuickGames = Choose(QuickGames, "False", "True");

    /// <summary>A rule with its options, of which the first is how the game is played by itself.</summary>
    public static GameRuleSettingOptions Choose(string key, params IEnumerable<string> values) => new(
        key,
        $"{Keys}{key}",
        GameRuleSettingOptions.SettingType.Toggle,
        [.. values.Select(value => new GameRuleOption(value, $"{Keys}{key}.{value}", $"{Keys}{key}.{value}.body"))]);

    /// <summary>Whether a rule is switched on. The last of several choices counts, and a word without sense is a no.</summary>
    public static bool IsOn(IReadOnlyList<GameRuleSetting> rules, string key, bool byDefault = false) =>
        rules.LastOrDefault(rule => rule.SettingKey == key).SettingValue is { } value
            ? bool.TryParse(value, out var isOn) && isOn
            : byDefault;

    public static bool IsQuick(IReadOnlyList<GameRuleSetting> rules) =>
        rules.Any(rule => rule.SettingKey == QuickGames && bool.TryParse(rule.SettingValue, out var isQuick) && isQuick);
}
