namespace Tavorin.Zorvik.Service.Play;

internal enum RoomState
{
    /// <summary>Waits for players.</summary>
    Open,
    Playing,

    /// <summary>The game has ended, and the next may begin.</summary>
    Over,

    /// <summary>There will be no game.</summary>
    Closed,

    /// <summary>The game server fell silent during the game, so the players may leave. The game may still go on.</summary>
    Lost,
}

/// <summary>A row of the table "room".</summary>
internal sealed class Room
{
    public long Id { get; init; }

    public long GameId { get; init; }

    public long? HostId { get; init; }

    public bool Public { get; init; }

    public int Seats { get; init; }

    public string MatchId { get; init; } = "";

    public RoomState State { get; init; }

    public string? Result { get; init; }

    /// <summary>The game server that has it, see <see cref="GameServers"/>.</summary>
    public string? Server { get; init; }

    public Game Game => Game.Get(GameId);

    /// <summary>Players on the same side play together. Sides count from 1; without teams, each player has a side alone.</summary>
    public int SideOf(Player player) => ((player.Position - 1) / Game.TeamSize) + 1;
}

/// <summary>A row of the table "player".</summary>
internal sealed class Player
{
    public long? UserId { get; init; }

    public long? BotId { get; init; }

    public int Position { get; init; }

    public bool Ready { get; init; }

    /// <summary>Whether the user is in the room now.</summary>
    public bool Present { get; init; }
}
