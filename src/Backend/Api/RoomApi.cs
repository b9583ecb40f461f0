using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The rooms in which games are played, and their players.</summary>
public static class RoomApi
{
    private static readonly Routes Routes = new(nameof(RoomApi));

    /// <summary>The number of the seat that a computer player or an invited friend should have.</summary>
    public static AddedNumber Seat { get; } = new("seat");

    /// <summary>The room in which the user has a seat.</summary>
    public static readonly Operation<CheckForLobbyRoomParamsDTO> CheckForLobbyRoom = Routes.Get("/room/check-user-in-room");
    public static readonly Operation<RoomCreateDTO, RoomDTO> CreateRoom = Routes.Post("/room");
    public static readonly Operation<long, RoomDTO> GetRoom = Routes.Get("/room/{roomId}");
    public static readonly Operation<long, JoinRoomParamsDTO, RoomDTO> JoinRoom = Routes.Put("/room/{roomId}/join");

    /// <summary>Leaves a room. -1 stands for the room that the user is in; if there is none, that is no error.</summary>
    public static readonly Operation<long, LeaveRoomParamsDTO, Nothing> LeaveRoom = Routes.Put("/room/{roomId}/leave");
    public static readonly Operation<long, RoomDTO> MakeRoomPublic = Routes.Post("/room/{roomId}/make-public");

    /// <summary>Adds a computer player. Without a <see cref="Seat"/>, the backend chooses one.</summary>
    public static readonly Operation<long, RoomDTO> RoomAddBot = Routes.Post("/room/{roomId}/add-bot");
    public static readonly Operation<long, RoomDTO> RoomFillWithBots = Routes.Post("/room/{roomId}/fill-with-bots");
    public static readonly Operation<long, RoomRemoveBotParamsDTO, RoomDTO> RoomRemoveBot = Routes.Post("/room/{roomId}/remove-bot");
    public static readonly Operation<long, RoomDTO, Nothing> UpdateRoom = Routes.Put("/room/{roomId}");
    public static readonly Operation<long, BooleanFlagDTO, Nothing> UserIsReadyToStartGame = Routes.Put("/room/{roomId}/start-ready");

    /// <summary>Invites a friend. Without a <see cref="Seat"/>, the backend chooses one.</summary>
    public static readonly Operation<long, InviteFriendToRoomParamsDTO, Nothing> InviteFriendToRoom = Routes.Put("/room/{roomId}/invite");
    public static readonly Operation<long, CancelRoomInviteParamsDTO, Nothing> CancelRoomInvite = Routes.Put("/room/{roomId}/cancel-invite");
    public static readonly Operation<long, KickFromRoomParamsDTO, Nothing> KickFromRoom = Routes.Put("/room/{roomId}/kick");
}
