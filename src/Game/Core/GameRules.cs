using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Describes and reads the rules that a host can choose.</summary>
public static class GameRules
{
    /// <summary>The key of the rule that most games have: a shorter game.</summary>
    public const string QuickGames = "quick_games";

    private const string Keys = "game.rules.";

    /// <summary>A rule with its options. The first one is the default.</summary>
    public static GameRuleSettingOptions Choose(string key, params IEnumerable<string> values) => new(
        key,
        $"{Keys}{key}",
        GameRuleSettingOptions.SettingType.Toggle,
        [.. values.Select(value => new GameRuleOption(value, $"{Keys}{key}.{value}", $"{Keys}{key}.{value}.body"))]);

    /// <summary>The rule that most games have. Its text tells what a short game is, and differs from game to game.</summary>
    public static GameRuleSettingOptions ChooseQuickGames(GameMode game)
    {
        var rule = Choose(QuickGames, "False", "True");
        return rule with
        {
            GameRuleOptions = [.. rule.GameRuleOptions.Select(option => option with { BodyLocKey = $"{option.BodyLocKey}.{game.GetGameCode()}" })],
        };
    }

    /// <summary>The same rule, with an option that leaves other rules without effect.</summary>
    public static GameRuleSettingOptions Settling(this GameRuleSettingOptions rule, string value, params IReadOnlyList<string> others) => rule with
    {
        GameRuleOptions = [.. rule.GameRuleOptions.Select(option => option.Value == value ? option with { Settles = others } : option)],
    };

    /// <summary>
    /// The rules for which the host has chosen another option than the usual one, with that option. Rules that have no effect then are left out.
    /// </summary>
    /// <param name="offered">The rules that can be chosen in this game.</param>
    /// <param name="chosen">The host's choice.</param>
    public static IReadOnlyList<(GameRuleSettingOptions Rule, GameRuleOption Option)> FindUnusual(
        IReadOnlyList<GameRuleSettingOptions> offered, IReadOnlyList<GameRuleSetting> chosen)
    {
        var options = offered.Select(rule => (Rule: rule, Option: Find(rule))).ToList();
        var settled = options.SelectMany(rule => rule.Option.Settles).ToHashSet();
        return [.. options.Where(rule => rule.Option != rule.Rule.GameRuleOptions[0] && !settled.Contains(rule.Rule.Key))];

        GameRuleOption Find(GameRuleSettingOptions rule)
        {
            var value = chosen.LastOrDefault(choice => choice.SettingKey == rule.Key).SettingValue;
            return rule.GameRuleOptions.FirstOrDefault(option => option.Value == value) ?? rule.GameRuleOptions[0];
        }
    }

    /// <summary>Whether a rule is switched on. If it was chosen several times, the last choice counts; an unknown word means no.</summary>
    public static bool IsOn(IReadOnlyList<GameRuleSetting> rules, string key, bool byDefault = false) =>
        rules.LastOrDefault(rule => rule.SettingKey == key).SettingValue is { } value
            ? bool.TryParse(value, out var isOn) && isOn
            : byDefault;

    /// <summary>Whether a short game is played. If that was chosen several times, a single yes is enough: a feature flag may have added it.</summary>
    public static bool IsQuick(IReadOnlyList<GameRuleSetting> rules) =>
        rules.Any(rule => rule.SettingKey == QuickGames && bool.TryParse(rule.SettingValue, out var isQuick) && isQuick);
}
