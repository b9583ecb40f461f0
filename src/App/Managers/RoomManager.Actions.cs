using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>What the people in a room can do there. Only the host can do more than to get ready.</summary>
public sealed partial class RoomManager
{
    private const string NoRoom = "There is no room right now!";

    public Task PlayerSetReady() => SetReady(true);

    public Task PlayerSetNotReady() => SetReady(false);

    public Task KickPlayer(RoomPlayerData player) =>
        Act(room => RoomApi.KickFromRoom.With(room, new() { UserId = player.UserId }), Update);

    public Task CancelInvite(UserProfilePublicData friend) => Act(
        room => RoomApi.CancelRoomInvite.With(room, new() { FriendUserId = friend.UserId }), invitations.UpdateRoomInviteOutbox);

    /// <summary>The result is what went wrong, of which nobody else is told.</summary>
    public async Task<Exception?> InviteFriend(UserProfilePublicData friend) =>
        RoomDto is not { } room ? new InvalidOperationException(NoRoom) : await AppManager.Try(async () =>
        {
            await backend.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = friend.UserId }));
            await invitations.UpdateRoomInviteOutbox();
        });

    /// <summary>Lets strangers take the seats that are free.</summary>
    public Task MakeRoomPublic() => Change(RoomApi.MakeRoomPublic.With);

    public Task AddBot() => Change(RoomApi.RoomAddBot.With);

    public Task FillWithBots() => Change(RoomApi.RoomFillWithBots.With);

    public Task RemoveBot(RoomBotData bot) => Change(room => RoomApi.RoomRemoveBot.With(room, new() { FakeUserId = bot.FakeUserId }));

    private Task SetReady(bool ready) => Act(room => RoomApi.UserIsReadyToStartGame.With(room, new() { Flag = ready }), Update);

    private Task Act(Func<long, IRequest<Nothing>> action, Func<Task>? then = null) => Try(stay.Token, async () =>
    {
        await backend.Call(action(RoomDto?.RoomId ?? throw new InvalidOperationException(NoRoom)));
        readings.Change();
        await (then?.Invoke() ?? Task.CompletedTask);
    });

    /// <summary>For changes that the backend answers with the new room. Without a room there is nothing to change.</summary>
    private async Task Change(Func<long, IRequest<RoomDTO>> change)
    {
        if (RoomDto is not { } room)
            return;
        var here = stay.Token;
        await Try(here, async () =>
        {
            var question = changes.Ask();
            var changed = (await backend.Call(change(room.RoomId))).Convert();
            if (here.IsCancellationRequested || !changes.IsNews(question))
                return;
            readings.Change();
            RoomDto = changed;
            OnRoomUpdated?.Invoke(changed);
        });
    }
}
