using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>What users can do in a room. Only the host can do more than get ready.</summary>
public sealed partial class RoomManager
{
    public Task PlayerSetReady() => SetReady(true);

    public Task PlayerSetNotReady() => SetReady(false);

    public Task KickPlayer(RoomPlayerData player) =>
        stay.Act(room => RoomApi.KickFromRoom.With(room, new() { UserId = player.UserId }), Update);

    public Task CancelInvite(UserProfilePublicData friend) => stay.Act(
        room => RoomApi.CancelRoomInvite.With(room, new() { FriendUserId = friend.UserId }), invitations.UpdateRoomInviteOutbox);

    /// <summary>Invites a friend into the room. A failure is the result, and <see cref="OnError"/> isn't raised.</summary>
    /// <param name="friend">The friend.</param>
    /// <param name="seat">The friend's seat. Without it, or if the server is an older one, the backend chooses one.</param>
    public async Task<Exception?> InviteFriend(UserProfilePublicData friend, int? seat = null) =>
        RoomDto is not { } room ? new InvalidOperationException(RoomStay.NoRoom) : await AppManager.Try(async () =>
        {
            var request = RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = friend.UserId });
            await backend.Call(seat is { } wish ? RoomApi.Seat.AddTo(request, wish) : request);
            await invitations.UpdateRoomInviteOutbox();
        });

    /// <summary>Lets strangers take the seats that are free. A failure is the result: a host who has to wait for that keeps the room.</summary>
    public Task<Exception?> MakeRoomPublic() => AppManager.Try(() => stay.Ask(RoomApi.MakeRoomPublic.With));

    /// <summary>Adds a computer player, to the seat that the backend chooses.</summary>
    public Task AddBot() => stay.Change(RoomApi.RoomAddBot.With);

    /// <summary>Adds a computer player to a seat. If it is taken meanwhile, or if the server is an older one, the backend chooses another.</summary>
    public Task AddBot(int seat) => stay.Change(room => RoomApi.Seat.AddTo(RoomApi.RoomAddBot.With(room), seat));

    public Task FillWithBots() => stay.Change(RoomApi.RoomFillWithBots.With);

    public Task RemoveBot(RoomBotData bot) => stay.Change(room => RoomApi.RoomRemoveBot.With(room, new() { FakeUserId = bot.FakeUserId }));

    /// <summary>If the request gets lost, the stay goes on. The next reading shows that, and the request can be sent again.</summary>
    private Task SetReady(bool ready) =>
        stay.Act(room => RoomApi.UserIsReadyToStartGame.With(room, new() { Flag = ready }), Update, canWait: true);
}
