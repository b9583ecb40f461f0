/*
 * Supplies one case, user 1 with the first of the packaged games.
 */
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class GameInfoView
{
    public static IReadOnlyList<TestCase> TestCases => [new TestCase<GameCard.Data>("nothing-to-load", new(1, GamesDataExtensions.Packaged[0]))];
}
