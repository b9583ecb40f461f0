/*
 * Supplies sample data for the catalogue page: a signed-in user, nobody signed in (user id -1),
 * two offline notices, and a list with one more game at its end. Only the chosen-server case also
 * shows the button that leaves the server.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class GameCatalogView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("games", new(1, GamesDataExtensions.Packaged)),
        new TestCase<Data>("nobody", new(-1, GamesDataExtensions.Packaged)),
        new TextTestCase<Data>("offline", () => new(
            -1, GamesDataExtensions.Packaged, "bootstrap.offline.body".LocaliseAndFormat("https://cards.example.org"))),
        new TextTestCase<Data>("chosen-server", () => new(
            -1, GamesDataExtensions.Packaged, "bootstrap.offline.body".LocaliseAndFormat("http://192.168.1.5:8080"), HasChosenServer: true)),
        new TestCase<Data>("from-the-future", new(1, [.. GamesDataExtensions.Packaged, Unknown])),
    ];

    /// <summary>
    /// Playable is true here, so CanBePlayed depends on whether FindTable knows the code.
    /// </summary>
    internal static GamesData Unknown => new(
        new GameDTO { GameId = 99, GameCode = "WHIST", Title = "Whist", PlayersMin = 2, PlayersMax = 4, Playable = true });
}
