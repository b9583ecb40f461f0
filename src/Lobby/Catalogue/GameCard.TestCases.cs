using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class GameCard : ITestCases
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        .. GamesDataExtensions.Packaged.Select(game => new TestCase<Data>(game.GameCode.ToLowerInvariant(), new(1, game))),
        new TestCase<Data>("without-user", new(-1, GamesDataExtensions.Packaged[0])),
        new TestCase<Data>("unknown", new(1, GameCatalogView.Unknown)),
    ];

    static IScenePart ITestCases.MakeSample() => Make(new(), new());
}
