/*
 * Follows the invite button of another player at a game table from the moment it appears until the
 * server has answered. Each case first sets up how Rowan and Marlowe stand to each other, then
 * holds back the user lookup, so that the button can be read once before the answer and once after
 * it.
 */
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class TableMateTests : LobbyTest
{
    [Theory]
    [InlineData("stranger", null, false)]
    [InlineData("asked", "You have asked already", false)]
    [InlineData("friend", null, true)]
    [InlineData("asker", "You are friends already", true)]
    [InlineData("nobody", "No other player has this id", true)]
    [InlineData("lost", "No connection", true)]
    [InlineData("guest", null, true)]
    public void A_player_at_the_table_can_be_asked_to_be_friends_again_only_if_no_request_is_open(string who, string? told, bool again)
    {
        Start("Rowan");
        if (who != "guest")
            Run(Users.Register(Form("rowan@site.org", "x"), default));
        var mate = SignUp("Marlowe");
        var friends = App.Friends;
        if (who is "asked" or "friend")
            Run(friends.InviteFriend(Id(mate)));
        // For "friend" both have now asked, which makes them friends. For "asker" only Marlowe
        // has, and Rowan's list is not updated, so the button still has to look her up.
        if (who is "friend" or "asker")
            Run(mate.Call(UserApi.SendFriendRequest.With(Id(mate), Users.UserProfile!.UserId)));
        if (who is "friend")
            Run(friends.UpdateAll(default));
        var hash = who == "nobody" ? "nobody" : Loop.RunUntilEnd(mate.Call(UserApi.GetCurrentUser)).UserHash!;
        Network.Lost = who == "lost" ? "/friends/" : null;
        // Keeps the lookup unanswered until LetGo, or the first check of the button could come too
        // late.
        Network.Held = "/user/find";

        var seat = new SceneObject("seat", Loop.Scene.Root);
        var menu = seat.Add(new RadialMenu(seat.Add(new Button()), seat.Add(new UiItem())));
        var invite = seat.Add(new PlayerInviteUI(menu, hash, "Marlowe", Color.White));
        new PeopleAtTable(friends, App.Rankings).Invite(invite, default).Forget();
        // Only another player who may become a friend is looked up.
        Assert.Equal(who is "friend" or "guest", invite.Interactable);
        Network.LetGo();
        Loop.Step(1);
        Assert.Equal(again, invite.Interactable);
        Assert.Equal(told, Texts.FirstOrDefault());
        Assert.Single(Logged, line => line.Contains("invite_friend_mid_game"));
        Assert.Equal(who is "stranger" or "asked", friends.IsInvitePending(Id(mate)));
    }
}
