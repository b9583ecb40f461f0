using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What the lobby says of a game.</summary>
public static class GamesDataExtensions
{
    /// <summary>The games that this app brings along, for whoever plays without a backend.</summary>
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

    /// <summary>As the backend calls it, or else as this app does.</summary>
    public static string GetName(this GamesData game) => game.Title ?? $"game.{game.GameCode}.title".Localise();

    /// <summary>None if the game is newer than this app.</summary>
    public static TableDefinition? FindTable(this GamesData game) => Tables.Find(game.GameCode);

    public static bool CanBePlayed(this GamesData game) => game.Playable && game.FindTable() is not null;

    /// <summary>How many people it is for, such as "4" or "2-4".</summary>
    public static string FormatPlayers(this GamesData game) =>
        game.PlayersMin == game.PlayersMax ? Number(game.PlayersMin) : $"{Number(game.PlayersMin)}-{Number(game.PlayersMax)}";

    private static string Number(int number) => number.ToString(CultureInfo.CurrentCulture);
}
