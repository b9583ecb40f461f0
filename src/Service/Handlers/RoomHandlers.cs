using Dapper;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Play;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Handlers;

internal static class RoomHandlers
{
    /// <summary>
    /// The kilobits of pictures that each user may send in a second. Each picture is whole in itself, so that a lost one harms no other, and
    /// 15 of them in a second need this much to look well.
    /// </summary>
    private const int PictureRate = 600;

    public static void AddTo(HandlerTable table)
    {
        table.Add(LobbyApi.JoinLobby, JoinLobby);
        table.Add(LobbyApi.LeaveLobby, LeaveLobby);
        table.Add(RoomApi.CheckForLobbyRoom, FindSeat);

        table.Add(RoomApi.CreateRoom, Create);
        table.Add(RoomApi.GetRoom, Read, Access.UserOrGameServer);
        table.Add(RoomApi.JoinRoom, Join);
        // A user is in one room at most, so the number in the path doesn't matter.
        table.Add(RoomApi.LeaveRoom, (call, _, leave) => Rooms.LeaveOn(call, leave.DeviceToken));
        table.Add(RoomApi.UserIsReadyToStartGame, (call, roomId, ready) => Rooms.SetReady(call, Rooms.Follow(call, roomId), call.UserId, ready.Flag));

        table.Add(RoomApi.MakeRoomPublic, (call, roomId) => Change(call, roomId, room => Strangers.LetIn(call, room), alsoInPublic: true));
        table.Add(RoomApi.RoomAddBot, (call, roomId) => Change(call, roomId, room => Rooms.AddBot(call, room, RoomApi.Seat.In(call.Request.Query))));
        table.Add(RoomApi.RoomFillWithBots, (call, roomId) => Change(call, roomId, room =>
        {
            while (Rooms.HasFreeSeat(call, room))
                Rooms.AddBot(call, room);
        }));
        table.Add(RoomApi.RoomRemoveBot, (call, roomId, bot) => Change(call, roomId, room => Rooms.RemoveBot(call, room, bot.FakeUserId)));
        table.Add(RoomApi.KickFromRoom, (call, roomId, guest) => Rooms.Kick(call, AsHost(call, roomId), guest.UserId));
        table.Add(RoomApi.InviteFriendToRoom, (call, roomId, guest) =>
            Invitations.Send(call, AsHost(call, roomId), guest.FriendUserId, RoomApi.Seat.In(call.Request.Query)));
        table.Add(RoomApi.CancelRoomInvite, (call, roomId, guest) =>
            Invitations.Cancel(call, AsHost(call, roomId, alsoInPublic: true), guest.FriendUserId));

        table.Add(UserApi.GetUserRoomInvitesInbox, Invitations.To);
        table.Add(UserApi.GetUserRoomInvitesOutbox, Invitations.From);
        table.Add(UserApi.UserDeclinesRoomInvite, (call, userId, roomId) => Invitations.Decline(call, roomId, userId));

        table.Add(LiveApi.JoinStreamingChannel, Talk);
    }

    /// <summary>The user's room, with a token that proves to its game server that the user has a seat.</summary>
    private static CheckForLobbyRoomParamsDTO FindSeat(Call call)
    {
        if (Rooms.WithGameOf(call, call.UserId) is not { } room)
            return new();
        if (Rooms.LacksTable(call, room))
            throw new Refusal("NO_GAME_SERVER", "All players are ready, but no game server is running.");
        return new()
        {
            Room = RoomRecords.Of(call, room),
            AccessToken = call.Settings.GameServerPassword is { } password
                ? SeatToken.Create(password, Guid.Parse(room.MatchId), $"{call.UserId}")
                : null,
        };
    }

    private static void JoinLobby(Call call, long gameId, JoinLobbyParamsDTO lobby)
    {
        Devices.Add(call, lobby.DeviceToken);
        var game = Game.Get(gameId);
        // A user who asks again keeps the seat.
        if (Rooms.Of(call, call.UserId) is not { State: RoomState.Open, Public: true } room || room.GameId != gameId)
            Strangers.Enter(call, game, call.UserId);
        Rooms.NoteDevice(call, lobby.DeviceToken);
        call.Tell(call.UserId, EventMessageEnumDTO.EPublicRoomFound);
    }

    private static void LeaveLobby(Call call, long gameId, LeaveLobbyParamsDTO lobby)
    {
        if (Rooms.Of(call, call.UserId) is { State: RoomState.Open, Public: true } room && room.GameId == gameId)
            Rooms.LeaveOn(call, lobby.DeviceToken);
    }

    private static RoomDTO Create(Call call, RoomCreateDTO wish)
    {
        Devices.Add(call, wish.DeviceToken);
        var game = Game.Get(wish.GameId);
        if (wish.Type != RoomTypeEnumDTO.Private || wish.NumberOfPlayers != game.Players)
            throw Refusal.Invalid("room");
        var room = Rooms.Create(call, game, call.UserId);
        Rooms.Enter(call, room, call.UserId);
        Rooms.NoteDevice(call, wish.DeviceToken);
        return RoomRecords.Of(call, room);
    }

    /// <summary>Only its players, those who have left, invited users and game servers can read a room.</summary>
    private static RoomDTO Read(Call call, long roomId) =>
        call.UserId == 0 || Invitations.Has(call, roomId, call.UserId) || call.Data.ExecuteScalar<bool>(
            "SELECT EXISTS (SELECT 1 FROM player WHERE room_id = @roomId AND user_id = @UserId)", new { roomId, call.UserId })
            ? RoomRecords.Of(call, Rooms.Follow(call, roomId))
            : throw Refusal.NotFound;

    private static RoomDTO Join(Call call, long roomId, JoinRoomParamsDTO invitation)
    {
        Devices.Add(call, invitation.DeviceToken);
        if (Rooms.Of(call, call.UserId)?.Id != roomId)
            Invitations.Accept(call, Rooms.Get(call, roomId), invitation.AccessToken);
        Rooms.NoteDevice(call, invitation.DeviceToken);
        // In a public room, the friend and the user may have moved to strangers already.
        return RoomRecords.Of(call, Rooms.Of(call, call.UserId)!);
    }

    private static RoomDTO Change(Call call, long roomId, Action<Room> change, bool alsoInPublic = false)
    {
        change(AsHost(call, roomId, alsoInPublic));
        // A host who lets strangers in may have moved to those who were waiting already.
        return RoomRecords.Of(call, Rooms.Follow(call, roomId));
    }

    /// <summary>In a public room the host has no power over the seats, or could throw out all strangers who come.</summary>
    private static Room AsHost(Call call, long roomId, bool alsoInPublic = false) =>
        Rooms.Get(call, roomId) is { State: RoomState.Open } room && room.HostId == call.UserId && (!room.Public || alsoInPublic)
            ? room
            : throw new Refusal("NOT_HOST", "Only the host can change a room, and only before strangers come or the game begins.");

    /// <summary>
    /// Lets the host of a private room and the host's friends talk, and see each other if the operator allows it. That needs a game server
    /// that shares a password with the backend. Apps ask again and again, because a token soon expires.
    /// </summary>
    private static RoomChannelDTO Talk(Call call)
    {
        var room = Rooms.Of(call, call.UserId) ?? throw new Refusal("NOT_IN_ROOM", "Only players in a room can talk.");
        var quality = new LiveStreamQualityDTO(liveBitrate: PictureRate) { Dimensions = new LiveStreamQualityDimensionsDTO() };
        var mayTalk = !room.Public && room.HostId is { } host && (host == call.UserId || Friends.AreFriends(call, host, call.UserId));
        if (!mayTalk || GameServers.Of(call, room) is not { VoicePort: { } port } server || call.Settings.GameServerPassword is not { } password)
            return new RoomChannelDTO { StreamingStartState = LiveStreamStartStateEnumDTO.Nostreaming, StreamingQuality = quality };

        var uid = unchecked((uint)call.UserId);
        return new RoomChannelDTO
        {
            AppId = $"udp://{server.Host}:{port}",
            Uuid = unchecked((int)uid),
            ChannelName = room.MatchId,
            ChannelToken = VoiceToken.Create(password, room.MatchId, uid, call.Settings.Time.GetUtcNow(), call.Settings.Cameras ? PictureRate : 0),
            // Users open their microphones and cameras themselves.
            StreamingStartState = call.Settings.Cameras
                ? LiveStreamStartStateEnumDTO.Videoandvoicestartmuted
                : LiveStreamStartStateEnumDTO.Voiceonlystartmuted,
            StreamingQuality = quality,
        };
    }
}
