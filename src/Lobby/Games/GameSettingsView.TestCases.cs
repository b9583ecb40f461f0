using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Games;

public sealed partial class GameSettingsView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. GamesDataExtensions.Packaged.Select(
            game => new TestCase<Data>(game.GameCode.ToLowerInvariant(), new(game, Tavorin.Zorvik.Game.Games.RuleSettings[game.GameCode]))),
    ];
}
