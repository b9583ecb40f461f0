/*
 * Offers requests of RoomApi, UserApi and LobbyApi under this class's own name. Each field takes
 * its route from its twin there, so paths, methods and authorization are changed in those classes.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The requests that an app sends after an event. They are the same as in the other classes.</summary>
public static class EventApi
{
    public static readonly Operation<CheckForLobbyRoomParamsDTO> CheckForLobbyRoom = Of(RoomApi.CheckForLobbyRoom);
    public static readonly Operation<long, FriendInviteListDTO> GetFriendRequestsInbox = Of(UserApi.GetFriendRequestsInbox);
    public static readonly Operation<long, FriendInviteListDTO> GetFriendRequestsOutbox = Of(UserApi.GetFriendRequestsOutbox);
    public static readonly Operation<long, UserRoomInviteListDTO> GetUserRoomInvitesInbox = Of(UserApi.GetUserRoomInvitesInbox);
    public static readonly Operation<long, UserRoomInviteListDTO> GetUserRoomInvitesOutbox = Of(UserApi.GetUserRoomInvitesOutbox);
    public static readonly Operation<long, LeaveLobbyParamsDTO, Nothing> LeaveLobby = Of(LobbyApi.LeaveLobby);
    public static readonly Operation<long, BooleanFlagDTO, Nothing> UserIsReadyToStartGame = Of(RoomApi.UserIsReadyToStartGame);

    /// <summary>
    /// Copies the route and replaces only Api; the twin keeps its own. The parameter is the untyped
    /// Operation, so the compiler doesn't check that a field's type arguments match its twin's:
    /// change both together.
    /// </summary>
    private static Route Of(Operation twin) => twin.Route with { Api = nameof(EventApi) };
}
