using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The game server's reports about its rooms.</summary>
public static class GameserverApi
{
    private static readonly Routes Routes = new(nameof(GameserverApi));

    /// <summary>Reports the end of a game. The answer holds the new ranks of its players.</summary>
    public static readonly Operation<long, RoomEndDTO, NewHighScoresDTO> EventEndedGame = Routes.Put("/game/{roomId}/end-game", Bearer);
    public static readonly Operation<long, Nothing> EventStartedGame = Routes.Put("/game/{roomId}/start-game", Bearer);

    /// <summary>Reports players who didn't come to a public game, so that it can't begin. Their seats go to others.</summary>
    public static readonly Operation<long, MissingPlayersDTO, Nothing> EventPlayersMissing = Routes.Put("/game/{roomId}/missing-players", Bearer);
    public static readonly Operation<long, GamePointsDTO, Nothing> PutGamePoints = Routes.Put("/game/{roomId}/points", Bearer);

    /// <summary>The game server's sign of life, which it sends again and again. If it stops, the backend takes its rooms as lost.</summary>
    public static readonly Operation<GameServerDTO, Nothing> PutGameServer = Routes.Put("/game/server", Bearer) with { IsRoutine = true };
}
