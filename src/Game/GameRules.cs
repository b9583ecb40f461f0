using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Spades;
using static Tavorin.Zorvik.Backend.GameRuleSettingOptions;

namespace Tavorin.Zorvik.Game;

/// <summary>The rules that a host can choose, by game code. The first option of each is how the game is played by itself.</summary>
public static class GameRules
{
    /// <summary>The key of the rule that most games have: a shorter game.</summary>
    public const string QuickGames = "quick_games";

    private const string Keys = "game.rules.";

    public static readonly GameRuleSettingsContainer Settings = new(new Dictionary<string, IReadOnlyList<GameRuleSettingOptions>>
    {
        [GameMode.Spades.GetGameCode()] =
        [
            Choice(SpadesDefinition.ScoreLimit, "250", "500"),
            Choice(QuickGames, "False", "True"),
        ],
        [GameMode.Hearts.GetGameCode()] = [Choice(QuickGames, "False", "True")],
        [GameMode.Solitaire.GetGameCode()] = [Choice(SolitaireRuleConfig.CardsToFlip, "3", "1")],
    });

    public static bool IsQuick(IReadOnlyList<GameRuleSetting> rules) =>
        rules.Any(rule => rule.SettingKey == QuickGames && bool.TryParse(rule.SettingValue, out var isQuick) && isQuick);

    private static GameRuleSettingOptions Choice(string key, params string[] values) => new(
        key, $"{Keys}{key}", SettingType.Toggle, [.. values.Select(value => new GameRuleOption(value, $"{Keys}{key}.{value}", ""))]);
}
