using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Shows the profiles of the players at an online table. A button in the ring of each seat opens the player's profile.</summary>
/// <param name="services">The access to ratings and friendships.</param>
/// <param name="players">The players at the table, without computer players.</param>
/// <param name="currentGameMode">The game that they play.</param>
/// <param name="localPlayerId">The player of this device.</param>
public sealed class PublicProfileController(
    IPublicProfiles services, IReadOnlyDictionary<uint, PublicProfileData> players, GameMode currentGameMode, uint localPlayerId) : Component
{
    private readonly Dictionary<uint, UserRatingData> playersRating = [];
    private readonly PublicProfile publicProfile = new();
    private IReadOnlyDictionary<uint, PlayerUI> seats = new Dictionary<uint, PlayerUI>();
    private uint? displayed;

    /// <summary>Adds the buttons to the seats, and begins to load the ratings. The game doesn't wait for them.</summary>
    public void Sit(IReadOnlyDictionary<uint, PlayerUI> seats)
    {
        this.seats = seats;
        foreach (var id in players.Keys)
        {
            var seat = seats[id];
            var button = RoundImageButton.Make(Icon(Icons.Person, Theme.Ink).Named("profile"), () => Open(seat).Forget());
            button.SetBackgroundColor(seat.Color);
            seat.RadialMenu.AddButton(button, position: 0);
            FetchRating(id).Forget();
        }
    }

    /// <summary>Shows a profile until it is closed. While one is open, this does nothing.</summary>
    public async Task DisplayForPlayer(uint playerId)
    {
        if (displayed is not null)
            return;
        displayed = playerId;
        try
        {
            publicProfile.SetData(players[playerId], GetStatus(playerId));
            ShowRating(playerId);
            FetchRating(playerId).Forget();
            await publicProfile.Show(Lifetime);
            await AsyncFlow.Branch()
                .On(publicProfile.AddFriend.Select, _ => AddFriend(playerId))
                .AddBranch(publicProfile.SelectClose)
                .AddBranch(BackHandler.SelectBack)
                .Await(Lifetime);
            await publicProfile.Hide(Lifetime);
        }
        finally
        {
            displayed = null;
        }
    }

    /// <summary>Closes the profile that is open, if any.</summary>
    public void Close() => publicProfile.Close();

    public FriendInviteStatus GetStatus(uint playerId)
    {
        var user = players[playerId].User;
        return user.IsGuest || players.GetValueOrDefault(localPlayerId)?.User.IsGuest != false ? FriendInviteStatus.Guest
            : !services.IsValidOtherHash(user.UserHash) ? FriendInviteStatus.Self
            : services.IsInFriendsList(user.UserHash) ? FriendInviteStatus.Accepted
            : services.IsInvitePending(user.UserId) ? FriendInviteStatus.Pending
            : FriendInviteStatus.None;
    }

    protected override void Created() => Object.With(publicProfile.Make());

    private async Task Open(PlayerUI seat)
    {
        await seat.RadialMenu.Hide(Lifetime);
        await DisplayForPlayer(seat.PlayerID);
    }

    /// <summary>Sends a friend request. The player is shown as invited only after the backend has accepted it.</summary>
    private async Task AddFriend(uint playerId)
    {
        if (!await publicProfile.AddFriend.DoAndTell(() => services.InviteFriend(players[playerId].User.UserId)))
            return;
        PlayerUI.InviteSent(seats, playerId);
        if (displayed == playerId)
            publicProfile.SetFriendInviteStatus(GetStatus(playerId));
    }

    /// <summary>Reads a player's ratings, unless they are known already. Guests have none.</summary>
    private async Task FetchRating(uint playerId)
    {
        if (players[playerId].User.IsGuest || playersRating.ContainsKey(playerId))
            return;
        playersRating[playerId] = await services.GetUserRating(players[playerId].User.UserId, Lifetime);
        if (displayed == playerId)
            ShowRating(playerId);
    }

    private void ShowRating(uint playerId) =>
        publicProfile.SetRating(players[playerId].User, playersRating.GetValueOrDefault(playerId), currentGameMode);
}
