/*
 * Tests the notices that tell a user of friends' invitations, from their first appearance to the
 * link or question that a press brings. Each test calls Arrive, which starts the notices and
 * records in Told the links they hand out. Friends then invite through BeInvitedBy, and Loop.Step
 * moves the clock on by seconds. FindTold reads the screen and takes the first word of the notice,
 * so “Marlowe invites you. Press to answer.” gives “Marlowe”. Flows and dialogs are started
 * without being awaited, because they must stay open while the test goes on.
 */
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Friends invite Rowan to their rooms, and wait there.</summary>
public sealed class InvitationTests : TableTest
{
    private const string Invitations = "app:social/social_tab=games";

    [Theory]
    [InlineData("the lobby", false)]
    [InlineData("the friends", false)]
    [InlineData("a room", true)]
    [InlineData("a game against the computer", true)]
    public void Wherever_the_user_is_each_invitation_is_told_and_a_press_leads_to_them_all(string place, bool isAsked)
    {
        Arrive();
        if (isAsked)
            Play(place == "a room" ? GameRoomType.PrivateHost : GameRoomType.Bots);
        else
            new LandingController(App).Execute(place == "the lobby" ? null : new Link.Social(StartTab: SocialState.Friends), default).Forget();
        Loop.Step(7);

        BeInvitedBy("Marlowe");
        BeInvitedBy("Tariq");
        Assert.Equal("Marlowe", FindTold());
        // Ten seconds use up Marlowe's turn, and Tariq's notice, which has waited behind it, takes
        // the place.
        Loop.Step(10);
        Assert.Equal("Tariq", FindTold());
        Press();
        // In a room or a game the press opens a question first, and the link is handed out after
        // “Yes”. In the lobby and on the friends' page it is handed out at once.
        if (isAsked)
        {
            Assert.Empty(Told);
            Press("Yes");
            Loop.Step(1);
        }
        // Two invitations bring a single link, because it opens the list that holds both. That
        // press settles Marlowe's notice as well as Tariq's.
        Assert.Equal([Invitations], Told);
        Assert.Null(FindTold());
    }

    [Fact]
    public void Of_two_friends_who_invite_each_other_the_one_with_the_newer_room_goes()
    {
        Arrive();
        var (marlowe, _) = BeInvitedBy("Marlowe");
        // This room is newer than Marlowe's, so once both have invited each other it is Rowan who
        // is asked to go.
        Play(GameRoomType.PrivateHost);
        Loop.Step(1);
        Assert.Equal("Marlowe", FindTold());
        Run(App.Rooms.InviteFriend(App.Friends.FriendList[0]));
        Run(App.Invitations.UpdateRoomInviteOutbox());
        Loop.Step(1);
        Assert.Contains("Marlowe invites you. Press to answer.", Texts);

        // Marlowe opens another room.
        var room = Loop.RunUntilEnd(marlowe.Call(RoomApi.CreateRoom.With(new() { GameId = 11, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 })));
        Run(marlowe.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = Users.UserProfile!.UserId })));
        Run(App.Invitations.UpdateRoomInviteInbox());
        Loop.Step(1);
        // Marlowe's second room is now the newest, so the roles change: Marlowe is to come, and
        // Rowan's notice says to stay.
        Assert.Contains("Marlowe invites you, too. Stay here to play together.", Texts);
        Press();
        // A press on this kind of notice asks nothing and hands out no link, since the user has
        // nowhere to go.
        Assert.Equal((false, 0), (Dialog.IsShowingDialog, Told.Count));
    }

    [Fact]
    public void A_game_with_others_is_not_disturbed_and_the_notice_comes_when_it_is_over()
    {
        Arrive();
        BeInvitedBy("Marlowe");
        App.Table.OnlineGameBegun("SOLITAIRE", false);
        Loop.Step(1);
        Assert.Equal("Marlowe", FindTold());
        App.Table.OnlineGameBegun("SPADES", true);
        // Twenty seconds are twice a notice's time. It still comes after the game, so the time
        // spent playing does not use it up.
        Loop.Step(20);
        Assert.Null(FindTold());
        App.Table.OnlineGameOver();
        Loop.Step(1);
        Assert.Equal("Marlowe", FindTold());
    }

    [Fact]
    public void A_notice_that_gives_way_to_another_comes_again()
    {
        Arrive();
        BeInvitedBy("Marlowe");
        App.Table.Inform("The host’s rules", "A short game.");
        Loop.Step(1);
        Assert.Null(FindTold());
        Loop.Step(15);
        Assert.Equal("Marlowe", FindTold());
    }

    [Fact]
    public void A_notice_waits_for_a_user_who_has_minimised_the_app()
    {
        Arrive();
        Loop.TellPaused(true);
        BeInvitedBy("Marlowe");
        // Ten minutes in the background take nothing from the notice's time. After the return it
        // still stands at 9 seconds and is gone at 11.
        Loop.Step(600);
        Loop.TellPaused(false);
        Loop.Step(9);
        Assert.Equal("Marlowe", FindTold());
        Loop.Step(2);
        Assert.Null(FindTold());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_notice_goes_with_the_invitation_and_so_does_the_question_after_a_press(bool isPressed)
    {
        Arrive();
        // The game makes a press bring up the question, so the two cases cover both things that
        // must vanish: the notice, and the dialog that has replaced it.
        Play(GameRoomType.Bots);
        var (marlowe, roomId) = BeInvitedBy("Marlowe");
        if (isPressed)
            Press();
        Assert.Equal(isPressed, Dialog.IsShowingDialog);
        Run(marlowe.Call(RoomApi.LeaveRoom.With(roomId, new())));
        // The inbox has to be read again before the app can know that Marlowe has left the room.
        Run(App.Invitations.UpdateRoomInviteInbox());
        Loop.Step(1);
        Assert.Equal((false, null), (Dialog.IsShowingDialog, FindTold()));
    }

    [Fact]
    public void A_user_who_reads_that_the_room_is_closed_can_go_to_a_friend_at_once()
    {
        Arrive();
        var (_, roomId) = BeInvitedBy("Marlowe");
        var room = new SelectGameResult(null, GameRoomType.PrivateClient, App.Invitations.RoomInviteInbox[0]);
        new GamesFlow(App).GameFlow(room, default).Forget();
        Loop.Step(10);
        // Rowan's own client leaves behind the flow's back, so the flow finds the room gone and
        // shows a message.
        Run(App.Backend.Client.Call(RoomApi.LeaveRoom.With(roomId, new())));
        Loop.Step(6);
        Assert.True(Dialog.IsShowingDialog);
        BeInvitedBy("Tariq");
        Press();
        // The link comes without a “Yes” although a dialog is open and a room's flow is running:
        // there is no room left to ask about.
        Assert.Equal([Invitations], Told);
    }

    [Theory]
    [InlineData(true, null)]
    [InlineData(false, "Marlowe")]
    public void A_notice_comes_again_if_a_message_has_taken_the_place_of_the_question(bool isAnswered, string? told)
    {
        Arrive();
        Play(GameRoomType.Bots);
        BeInvitedBy("Marlowe");
        Press();
        // “No” is an answer and settles the invitation. A message that pushes the question aside
        // is none, so the notice returns.
        if (isAnswered)
            Press("No");
        else
            Dialog.ShowMessage("The game is over", "", default).Forget();
        Loop.Step(2);
        Assert.Equal((told, 0), (FindTold(), Told.Count));
    }

    [Fact]
    public void A_notice_comes_again_in_the_lobby_if_it_was_pressed_during_the_last_message_of_a_game()
    {
        Arrive();
        Play(GameRoomType.Bots);
        BeInvitedBy("Marlowe");
        Dialog.ShowMessage("The game is over", "", default).Forget();
        Press();
        Assert.Null(FindTold());
        App.InvitationNotices.Dispose();
        // The new notices share the invitations and rooms of the disposed ones. Marlowe's coming
        // back shows that the press during the message did not mark the invitation as answered.
        using var next = new InvitationNotices(App.Invitations, App.Rooms);
        next.Start(_ => { });
        Loop.Step(1);
        Assert.Equal("Marlowe", FindTold());
    }

    [Fact]
    public void An_invitation_that_the_user_has_seen_in_the_list_brings_no_notice()
    {
        Arrive();
        new LandingController(App).Execute(new Link.Social(StartTab: SocialState.Games), default).Forget();
        Loop.Step(3);
        BeInvitedBy("Marlowe");
        Assert.Null(FindTold());
        Press("close");
        Loop.Step(3);
        // The invitation is still in the inbox. Having been seen in the list keeps the notice
        // away, not having been removed.
        Assert.Equal((1, null), (App.Invitations.RoomInviteInbox.Count, FindTold()));
    }

    [Fact]
    public void Each_user_who_signs_in_is_told_of_their_own_invitations()
    {
        Arrive();
        var mine = App.Backend.Client.Configuration;
        // The tokens are taken out before the login as Tariq, so that Rowan can sign in again at
        // the end.
        var (access, refresh) = (mine.AccessToken, mine.RefreshToken);
        BeInvitedBy("Marlowe");
        var other = SignUp("Tariq").Configuration;
        Run(Users.Login(new(null, null, other.AccessToken, other.RefreshToken), default));
        Loop.Step(1);
        Assert.Null(FindTold());
        // BeInvitedBy invites whoever is signed in, here Tariq.
        BeInvitedBy("Ingrid");
        Assert.Equal("Ingrid", FindTold());
        Run(Users.Login(new(null, null, access, refresh), default));
        Loop.Step(1);
        // Marlowe's invitation has outlasted the change of user, and Ingrid's, meant for Tariq, is
        // not shown to Rowan.
        Assert.Equal("Marlowe", FindTold());
    }

    private void Arrive()
    {
        Enter();
        App.InvitationNotices.Start(link => Told.Add($"{link}"));
    }

    private void Play(GameRoomType type) => new GamesFlow(App).GameFlow(new SelectGameResult(Find("SPADES"), type), default).Forget();

    /// <summary>The friend whom the notice names; null if there is none.</summary>
    private string? FindTold() => Texts.FirstOrDefault(text => text.Contains(" invites you"))?.Split(' ')[0];

    /// <summary>Presses the notice.</summary>
    private void Press()
    {
        // Single also checks that exactly one notice is on the screen; with none or two the test
        // fails here.
        Loop.Pointer.Tap(Seen<Label>().Single(label => label.Text.Contains(" invites you")));
        Loop.Step(1);
    }
}
