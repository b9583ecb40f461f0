/*
 * Checks the friends page by playing the user: a test presses buttons by their text, lets the loop
 * run for some seconds and reads what is shown, requested or stored. Visit has to come first,
 * because it signs up both users and opens the page; the second user's ApiClient then acts as
 * another device. The page runs as a task that is not awaited, so the task tells whether the page
 * is still open and where it led. Network.Held keeps matching requests waiting until LetGo, which
 * opens up the time between a request and its answer.
 */
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class SocialTests : LobbyTest
{
    /// <summary>
    /// Null until Visit has signed up the second user.
    /// </summary>
    private ApiClient marlowe = null!;

    [Fact]
    public void A_page_that_waits_for_an_answer_can_be_left_and_asks_only_once()
    {
        var visit = Visit(asked: true);
        // Set after Visit, so that the setup gets its answers and only what follows is held.
        Network.Held = "PUT";
        Press("Accept");
        Loop.Step(0.1);
        Assert.False(FindButton("Accept")!.CanBePressed);
        // This press comes while the first answer is still out. It must not send a second request,
        // which the single respondRequest line below proves.
        Press("Accept");
        Press("close");
        Loop.Step(1);
        Assert.Equal(new(new Link.Games()), visit.Result);

        Network.LetGo();
        Loop.Step(0.5);
        Assert.Single(Network.Requests, line => line.Contains("/respondRequest"));
        // The acceptance counts although the page was left before its answer came.
        Assert.Equal(["Marlowe"], App.Friends.FriendList.Select(friend => friend.DisplayName));
    }

    [Fact]
    public void A_request_by_id_shows_its_result_and_can_be_taken_back()
    {
        Visit(asked: false);
        Ask("nobody-here");
        Assert.Contains("No other player has this id", Texts);
        Press("OK");
        Loop.Step(0.5);
        Ask($"#{Loop.RunUntilEnd(marlowe.Call(UserApi.GetCurrentUser)).UserHash}");
        Assert.Contains(Texts, text => text.EndsWith("was asked"));
        // The button stays away for a while after a request, longer than the 1.5 seconds that Ask
        // runs.
        Loop.Step(4);
        Assert.True(FindButton("Ask")!.CanBePressed);

        Press("Requests");
        Loop.Step(0.5);
        Press("Take back");
        Loop.Step(0.5);
        Assert.Single(Seen<ModalScreen>());
        Press("Yes");
        Loop.Step(1);
        Assert.DoesNotContain("Take back", Texts);

        // The other user has asked, too, which this app doesn't know yet.
        Press("Friends");
        Run(marlowe.Call(UserApi.SendFriendRequest.With(Id(marlowe), Users.UserProfile!.UserId)));
        Ask(Loop.RunUntilEnd(marlowe.Call(UserApi.GetCurrentUser)).UserHash!);
        Assert.Contains("You are friends already", Texts);

        void Ask(string id)
        {
            // The id field is the last one. Once there are friends, a field that searches them by
            // name comes before it.
            Seen<TextField>().Last().Text = id;
            Press("Ask");
            Loop.Step(1.5);
        }
    }

    [Fact]
    public void A_message_with_a_friends_link_does_what_the_link_does()
    {
        Visit(asked: false);
        var friend = new Link.Referral(Loop.RunUntilEnd(marlowe.Call(UserApi.GetCurrentUser)).UserHash);
        var address = Loop.RunUntilEnd(DeepLinkingManager.ConstructDeepLink(marlowe, default, (LinkingConstants.AppLinkId, friend.Text)));
        // The text holds both an id and a link. The question about the sender shows that the link
        // was followed, since a bare id is asked without any question.
        Loop.Machine.Clipboard = $"Come and play cards with me! My id is #{friend.UserHash}.\n{address}";
        Seen<TextField>().Last().HasFocus = true;
        Loop.Keys.Press(Key.V, Modifiers.Control);
        Press("Ask");
        Loop.Step(1);
        Assert.Contains("This link is from Marlowe. Do you want to be friends?", Texts);
        Press("Yes");
        Loop.Step(1);
        Assert.Equal(["Marlowe"], App.Friends.FriendList.Select(found => found.DisplayName));
    }

    [Fact]
    public void Accepting_an_invitation_leads_to_its_room()
    {
        var visit = Visit(asked: true);
        Press("Accept");
        Loop.Step(0.5);
        var room = Loop.RunUntilEnd(marlowe.Call(RoomApi.CreateRoom.With(new() { GameId = 11, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 })));
        Run(marlowe.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = Users.UserProfile!.UserId })));
        // The invitation is made on the other device, so the app needs time to learn of it before
        // the tab is opened.
        Loop.Step(20);
        Press("Invitations");
        Loop.Step(0.5);
        Press("Join");
        Loop.Step(1);
        Assert.Equal(room.RoomId, visit.Result.Game?.RoomInviteDto?.Room.RoomId);
    }

    [Fact]
    public void An_id_that_is_typed_before_the_button_is_back_waits_for_it()
    {
        var visit = Visit(asked: false);
        var field = Seen<TextField>().Last();
        Ask(marlowe, () => Press("Ask"));
        Ask(SignUp("Tariq"), () =>
        {
            // Enter comes one second after the first request, before the button is back. Neither
            // the id nor the page may be lost by that: after the later press, two requests are on
            // the list.
            field.HasFocus = true;
            Loop.Keys.Press(Key.Enter);
        });
        Loop.Step(4);
        Press("Ask");
        Loop.Step(1);
        Assert.False(visit.IsCompleted);
        Assert.Equal(2, App.Friends.FriendInviteList.Count);

        void Ask(ApiClient friend, Action send)
        {
            field.Text = Loop.RunUntilEnd(friend.Call(UserApi.GetCurrentUser)).UserHash!;
            send();
            Loop.Step(1);
        }
    }

    [Fact]
    public void A_friend_is_not_asked_again_however_the_id_is_written()
    {
        Visit(asked: true);
        Press("Accept");
        Loop.Step(1);
        Seen<TextField>().First().Text = "Tariq";
        Loop.Step(0.1);
        Assert.Contains("None of your friends has this name.", Texts);
        Press("Add a friend");
        Loop.Step(0.5);
        // Neither the space nor the # may keep the id from being recognised as that of a friend.
        Seen<TextField>().Last().Text = $" #{App.Friends.FriendList[0].UserHash}";
        Press("Ask");
        Loop.Step(1);
        Assert.Contains("You are friends already", Texts);
    }

    [Fact]
    public void A_friend_is_removed_only_after_a_yes()
    {
        Visit(asked: true);
        Press("Accept");
        Loop.Step(1);
        // The order matters: "No" must leave the friend in the list, or Single finds no row to tap
        // in the second round.
        foreach (var (answer, friends) in new[] { ("No", 1), ("Yes", 0) })
        {
            Loop.Pointer.Tap(Seen<FriendControl>().Single().Object.Find<Button>()!);
            Loop.Step(0.5);
            Press(answer);
            Loop.Step(1);
            Assert.Equal(friends, App.Friends.FriendList.Count);
        }
    }

    [Fact]
    public void The_friends_page_is_shown_and_can_be_closed_while_the_backend_does_not_answer()
    {
        Visit(asked: true);
        Press("close");
        Loop.Step(1);
        // The first visit has already loaded the request, so "Accept" can be shown although no GET
        // is answered now.
        Network.Held = "GET";
        var visit = new SocialFlow(App, Header).Execute(new(), default);
        Loop.Step(1);
        Assert.Contains("Accept", Texts);
        Press("close");
        Loop.Step(1);
        Assert.True(visit.IsCompletedSuccessfully);
        Network.LetGo();
        Loop.Step(1);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Data_that_comes_late_leaves_the_users_tab_selected(bool isServerAway)
    {
        // Set before Visit, so that the page opens without its event data: the answer is either
        // held back or lost.
        Network.Held = isServerAway ? null : "/event";
        Network.Lost = isServerAway ? "/event" : null;
        Visit(asked: true);
        Press("Invitations");
        Loop.Step(1);
        Assert.DoesNotContain(Texts, text => text.Contains("Rewards"));
        Network.Lost = null;
        Network.LetGo();
        // A held answer arrives as soon as it is let go. A lost one never does, so the loop runs
        // 11 seconds, until the app has asked again.
        Loop.Step(isServerAway ? 11 : 1);
        Assert.Contains(Texts, text => text.Contains("Rewards so far: 0 of 1."));
        // "Accept" is on the tab that the page opens with, so it would be back if the late data
        // had changed the tab.
        Assert.DoesNotContain("Accept", Texts);
    }

    [Fact]
    public void Closing_the_window_during_a_request_keeps_the_friends_page_open()
    {
        var visit = Visit(asked: true);
        Press("Accept");
        Loop.Step(1);
        var tariq = Loop.RunUntilEnd(SignUp("Tariq").Call(UserApi.GetCurrentUser));
        Press("Add a friend");
        Loop.Step(0.1);
        Loop.Keys.EnterText(tariq.UserHash!);
        // Holds the request midway, so that Escape closes the window before the answer is there.
        // The two Enter keys may still lead to only one search.
        Network.Held = "PUT";
        Type(Key.Enter);
        Type(Key.Enter);
        Escape();
        Assert.Empty(Seen<AddFriendView>());
        Network.LetGo();
        Loop.Step(5);
        Assert.False(visit.IsCompleted);
        Assert.Single(Network.Requests, line => line.Contains("/user/find"));
        // The request went through although its window was gone, and the page now lists it.
        Assert.Contains("Take back", Texts);
    }

    [Fact]
    public void A_user_without_friends_can_type_an_id_at_once()
    {
        Visit(asked: false);
        Loop.Keys.EnterText("#ABC");
        Assert.Equal("#ABC", Seen<TextField>().Single().Text);
    }

    [Fact]
    public void Pointing_at_a_friend_shows_the_id_and_a_button_that_ends_the_friendship()
    {
        Visit(asked: true);
        Press("Accept");
        Loop.Step(1);
        Assert.Contains("Online", Texts);
        var row = Seen<FriendControl>().Single();
        var (id, part) = (row.Object.FindAll<Label>().Single(label => label.Text == $"#{App.Friends.FriendList[0].UserHash}"), row.Object.Find<Button>()!);
        // Both parts must show with the pointer on the row and also on the button itself, or the
        // button would vanish when the user reaches for it. Away from the row, both fade to 0.
        foreach (var (place, opacity) in new[] { (row.Object.WorldPosition, 1), (part.Object.WorldPosition, 1), (default, 0) })
        {
            Loop.Pointer.Move(place);
            Loop.Step(1);
            Assert.Equal((opacity, opacity), (id.Object.Parent!.Opacity, part.Object.Parent!.Opacity));
        }

        // The same button must work by keyboard alone, where no pointer makes it visible.
        Loop.Keys.SetFocus(part, byKey: true);
        Type(Key.Enter);
        Press("Yes");
        Loop.Step(1);
        Assert.Empty(App.Friends.FriendList);
    }

    [Fact]
    public void A_covered_page_comes_back_and_a_new_one_opens_even_after_a_sign_out()
    {
        Visit(asked: true);
        var above = Open<LandingView>();
        Loop.Step(1);
        // A covered page offers no buttons, and disposing the view above it brings them back.
        Assert.Null(FindButton("Accept"));
        Run(above.DisposeAsync().AsTask());
        Loop.Step(1);
        Assert.NotNull(FindButton("Accept"));

        Press("close");
        Loop.Step(1);
        Network.Held = "GET";
        var visit = new SocialFlow(App, Header).Execute(new(), default);
        // The sign-out happens while the new page still waits for its data. The answers that
        // follow must not end the page.
        Run(Users.Logout());
        Network.LetGo();
        Loop.Step(1);
        Assert.False(visit.IsCompleted);
    }

    /// <summary>Opens the friends page. Marlowe is on another device.</summary>
    private Task<LandingSubFlowResult> Visit(bool asked)
    {
        Start("Rowan", isGuest: false);
        marlowe = SignUp("Marlowe");
        if (asked)
            Run(marlowe.Call(UserApi.SendFriendRequest.With(Id(marlowe), Users.UserProfile!.UserId)));
        // Loads the request into the app before the page opens, so that "Accept" is there from the
        // start.
        Run(App.Friends.UpdateAll(default));
        var visit = new SocialFlow(App, Header).Execute(new(), default);
        Loop.Step(1);
        return visit;
    }
}
