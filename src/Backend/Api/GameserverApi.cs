using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>What the game server tells of its rooms.</summary>
public static class GameserverApi
{
    private static readonly Routes Routes = new(nameof(GameserverApi));

    /// <summary>Answers with what the game did to its players' ranks.</summary>
    public static readonly Operation<long, RoomEndDTO, NewHighScoresDTO> EventEndedGame = Routes.Put("/game/{roomId}/end-game", Bearer);
    public static readonly Operation<long, Nothing> EventStartedGame = Routes.Put("/game/{roomId}/start-game", Bearer);

    /// <summary>A game among strangers can't begin. Others get the seats of those who are missing.</summary>
    public static readonly Operation<long, MissingPlayersDTO, Nothing> EventPlayersMissing = Routes.Put("/game/{roomId}/missing-players", Bearer);
    public static readonly Operation<long, GamePointsDTO, Nothing> PutGamePoints = Routes.Put("/game/{roomId}/points", Bearer);

    /// <summary>Repeated as a sign of life: a game server that isn't heard of any more has lost its rooms.</summary>
    public static readonly Operation<GameServerDTO, Nothing> PutGameServer = Routes.Put("/game/server", Bearer) with { IsRoutine = true };
}
