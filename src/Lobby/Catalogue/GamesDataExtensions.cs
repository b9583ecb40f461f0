using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What the lobby shows of a game.</summary>
public static class GamesDataExtensions
{
    /// <summary>The games that come with the app, to be played without a backend.</summary>
    public static IReadOnlyList<GamesData> Packaged { get; } =
    [
        .. Tables.All.Select(table => new GamesData(new GameDTO
        {
            GameCode = table.Game.Code,
            PlayersMin = table.Game.Players,
            PlayersMax = table.Game.Players,
            Playable = true,
        })),
    ];

    /// <summary>The name that the backend gives the game, or else the app's own.</summary>
    public static string GetName(this GamesData game) => game.Title ?? $"game.{game.GameCode}.title".Localise();

    /// <summary>The game's table; null if the app doesn't know the game.</summary>
    public static TableDefinition? FindTable(this GamesData game) => Tables.Find(game.GameCode);

    public static bool CanBePlayed(this GamesData game) => game.Playable && game.FindTable() is not null;

    /// <summary>The number of players, such as "4" or "2-4".</summary>
    public static string FormatPlayers(this GamesData game) =>
        game.PlayersMin == game.PlayersMax ? Number(game.PlayersMin) : $"{Number(game.PlayersMin)}-{Number(game.PlayersMax)}";

    private static string Number(int number) => number.ToText();
}
