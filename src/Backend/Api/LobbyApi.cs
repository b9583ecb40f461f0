/*
 * Describes joining and leaving a game's queue: the game id fills the path, the record after it
 * becomes the body, and neither answer holds data.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The queues in which users wait for other players.</summary>
public static class LobbyApi
{
    private static readonly Routes Routes = new(nameof(LobbyApi));

    public static readonly Operation<long, JoinLobbyParamsDTO, Nothing> JoinLobby = Routes.Put("/lobby/{gameId}/join");
    public static readonly Operation<long, LeaveLobbyParamsDTO, Nothing> LeaveLobby = Routes.Put("/lobby/{gameId}/leave");
}
