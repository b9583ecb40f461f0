using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class GameSettingsView
{
    private static GameRuleSettingsContainer Rules => Games.RuleSettings;

    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. GamesDataExtensions.Packaged.Where(game => Rules.HasSettings(game.GameCode)).Select(
            game => new TestCase<Data>(game.GameCode.ToLowerInvariant(), new(game, Rules[game.GameCode]))),
    ];
}
