/*
 * Makes a test case for each packaged game that has rule settings, named by its code in lower case
 * and given that game's rules.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Games;

public sealed partial class GameSettingsView
{
    private static GameRuleSettingsContainer Rules => Tavorin.Zorvik.Game.Games.RuleSettings;

    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. GamesDataExtensions.Packaged.Where(game => Rules.HasSettings(game.GameCode)).Select(
            game => new TestCase<Data>(game.GameCode.ToLowerInvariant(), new(game, Rules[game.GameCode]))),
    ];
}
