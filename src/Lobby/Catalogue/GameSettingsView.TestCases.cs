/*
 * Supplies sample data for the house rules window: one case for each packaged game that has rule
 * settings, named after its code in lower case, and a solitaire case that combines options with
 * pictures and a checkbox.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class GameSettingsView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. GamesDataExtensions.Packaged.Where(game => Games.RuleSettings.HasSettings(game.GameCode)).Select(
            game => new TestCase<Data>(game.GameCode.ToLowerInvariant(), new(game, Games.RuleSettings[game.GameCode]))),
        new TestCase<Data>("pictures-and-checkbox", new(
            GamesDataExtensions.Packaged.First(game => game.GameCode == GameMode.Solitaire.GetGameCode()),
            [
                WithPictures(GameRules.Choose(SolitaireRuleConfig.CardsToFlip, "3", "1"), "pack", "card-back"),
                GameRules.Choose(SolitaireRuleConfig.Tools, "True") with { Type = GameRuleSettingOptions.SettingType.Checkbox },
            ])),
    ];

    /// <summary>
    /// Pairs options and pictures by position. Zip stops at the shorter list, so with two pictures
    /// a rule keeps at most its first two options.
    /// </summary>
    private static GameRuleSettingOptions WithPictures(GameRuleSettingOptions rule, params IEnumerable<string> pictures) =>
        rule with { GameRuleOptions = [.. rule.GameRuleOptions.Zip(pictures, (option, picture) => option with { Sprite = picture })] };
}
