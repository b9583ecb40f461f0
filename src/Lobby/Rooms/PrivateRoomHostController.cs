using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A visit to the user's own room. As the host, the user decides who plays and when the game starts.</summary>
public sealed class PrivateRoomHostController(AppPass app, RoomData room) : RoomController(app, room)
{
    private const double Unknown = -1;

    /// <summary>The time at which the host invited each friend, by the friend's id.</summary>
    private readonly Dictionary<long, DateTimeOffset> inviteTimestamps = [];

    protected override bool IsHost => true;

    private string GameCode => RoomDto.Game.GameCode;

    protected override void Subscribe()
    {
        base.Subscribe();
        Invitations.CheckOutbox = true;
        Invitations.OnInviteOutboxUpdated += Show;
    }

    protected override void Unsubscribe()
    {
        base.Unsubscribe();
        Invitations.CheckOutbox = false;
        Invitations.OnInviteOutboxUpdated -= Show;
    }

    protected override BranchGroup AddChoices(BranchGroup choices) => choices
        .On(RoomView.InviteFriendClicked.Select, InviteFriends)
        .On(RoomView.CancelInvite.Select, CancelInvite)
        .On(RoomView.RemovePlayer.Select, Kick)
        .On(RoomView.AddBot.Select, AddBot)
        .On(RoomView.RemoveBot.Select, (bot, _) => Rooms.RemoveBot(bot))
        .On(RoomView.MakePublic.Select, MakePublic)
        .On(RoomView.HostStartGame.Select, StartGame);

    /// <summary>Until the backend has answered, the seat still looks free, and a second press there would fill another one.</summary>
    private async Task AddBot(RoomSeat seat, CancellationToken ct)
    {
        RoomView.EnableBotButtons(false);
        await Rooms.AddBot(seat.Number);
        RoomView.EnableBotButtons(true);
    }

    private async Task StartGame(CancellationToken ct)
    {
        if (RoomDto.Players.Joined.Count > 1)
        {
            await Rooms.PlayerSetReady();
            return;
        }
        Show();
        await Dialog.Tell("view.private_room.solo_against_bots_not_allowed", ct);
    }

    private async Task MakePublic(CancellationToken ct)
    {
        const string Text = "view.room.make_public_confirmation.";
        var answer = await Dialog.ShowOkCancelMessage($"{Text}title".Localise(), $"{Text}message".Localise(), ct);
        if (answer != DialogResult.Ok)
            return;
        ZORAnalytics.MakeRoomPublic(GameCode, RoomDto.Players.Joined.Count, SecondsInRoom);
        if (await Rooms.MakeRoomPublic() is { } error)
            await Dialog.ShowException(error, ct);
    }

    private async Task CancelInvite(UserProfilePublicData friend, CancellationToken ct)
    {
        if (!await ConfirmRemoval(friend, ct))
            return;
        ZORAnalytics.CancelGameInvite(GameCode, SecondsSinceInvited(friend.UserId));
        await Rooms.CancelInvite(friend);
    }

    private async Task Kick(RoomPlayerData player, CancellationToken ct)
    {
        // The player may have left while the question was open.
        if (!await ConfirmRemoval(player.User, ct) || RoomDto.Find(player.UserId) is null)
            return;
        ZORAnalytics.KickPlayer(GameCode, SecondsSinceInvited(player.UserId));
        await Rooms.KickPlayer(player);
        // Without events, the app still has this guest's old invitation, and the friend couldn't be invited again.
        await Invitations.UpdateRoomInviteOutbox();
    }

    private static Task<bool> ConfirmRemoval(UserProfilePublicData friend, CancellationToken ct) =>
        Dialog.ConfirmLoss("view.room.kick_player", ct, Label.Escape(friend.DisplayName ?? ""));

    private double SecondsSinceInvited(long userId) =>
        inviteTimestamps.TryGetValue(userId, out var time) ? (Clock.UtcNow - time).TotalSeconds : Unknown;

    private async Task InviteFriends(RoomSeat seat, CancellationToken ct)
    {
        IReadOnlyList<UserProfilePublicData> chosen = [];
        var limit = RoomDto.Game.PlayersMax - RoomDto.CountTaken() - RoomDto.FindInvited(Invitations.RoomInviteOutbox).Count;
        await using (var list = await App.Screens.Open(() => new InviteFriendsView(), ct, list => list.SetData(new(limit, Friends: null))))
        {
            await AsyncFlow.Branch()
                .AddBranch(list.InviteFriends.Select, friends => chosen = friends)
                .AddBranch(list.SelectGone)
                .AddBranch(end => ShowFriends(list, limit, end))
                .Await(ct);
        }
        await Invite(chosen, seat, ct);
    }

    /// <summary>Reads the host's friends, and fills the list with them. Never returns by itself.</summary>
    private async Task ShowFriends(InviteFriendsView list, int limit, CancellationToken ct)
    {
        // If this fails, the list shows the friends that are known already.
        await App.Friends.UpdateAll(ct);
        var rankings = App.Rankings;
        if (await AppManager.Try(rankings.RefreshMyLeaderboards) is { } error)
            Dialog.ShowException(error, ct).Forget();
        var hasRatings = false;
        try
        {
            hasRatings = await rankings.HasUserPlayedGame(GameCode);
        }
        catch (Exception failure)
        {
            Log.Warning($"HasMyUserPlayedGame failed: {failure}");
        }
        var rows = new List<InviteFriendControl.Data>();
        foreach (var friend in App.Friends.FriendList)
        {
            var state = RoomDto.Find(friend.UserId) is not null ? "view.room.label.here"
                : Invitations.GetFromRoomInviteOutbox(friend.UserId, RoomDto.RoomId) is not null ? "view.room.label.invited"
                : null;
            GameRatingDTO? rating = hasRatings ? await rankings.GetFriendLeaderboard(friend.UserId, GameCode) : null;
            rows.Add(new(friend, state, hasRatings, rating));
        }
        ct.ThrowIfCancellationRequested();
        list.SetData(new(limit, rows));
        await AsyncUtil.Infinite(ct);
    }

    /// <summary>Invites the friends one after the other, until one can't be invited. The first gets the seat that the host has pressed.</summary>
    private async Task Invite(IReadOnlyList<UserProfilePublicData> chosen, RoomSeat seat, CancellationToken ct)
    {
        if (chosen.Count == 0)
            return;
        Exception? error = null;
        foreach (var (before, friend) in chosen.Index())
        {
            if (ct.IsCancellationRequested || (error = await Rooms.InviteFriend(friend, before == 0 ? seat.Number : null)) is not null)
                break;
            inviteTimestamps[friend.UserId] = Clock.UtcNow;
            ZORAnalytics.GameInvitePlayer(GameCode, SecondsInRoom);
        }
        Invitations.UpdateRoomInviteOutbox().Forget();
        if (error is not null)
            await Dialog.ShowException(error, ct);
    }
}
