/*
 * Checks that wallet, friends, room and store keep their newer state when an older answer comes in
 * last. Late starts a request and has the network hold its answer back, the test then does
 * something that is answered at once, and Arrive releases the held answer and waits for its task.
 * What is checked afterwards is the state that the later action had produced.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Tests.Rooms;
using Tavorin.Zorvik.App.Tests.Store;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>Answers that come in another order than their requests. They don't undo what the user has done meanwhile.</summary>
public sealed class LateAnswerTests : LoopTest
{
    private readonly Network backend = new();

    public LateAnswerTests() => FeatureFlags.SetEnabledFlags([]);

    [Fact]
    public void A_purchase_stays_paid_and_owned()
    {
        var app = SignUp("ann");
        var ann = Loop.RunUntilEnd(Customer.Create(app.Client, Directory.CreateTempSubdirectory("store-").FullName));
        var coins = ann.Wallet.HardCurrency;
        // The inventory is asked for before the purchase, so this answer must not bring back the
        // old coins or take Ruby away.
        var late = Late("", () => ann.Inventory.RefreshInventoryItems(default));
        Assert.True(Loop.RunUntilEnd(ann.Buy("Ruby")).Succeeded);
        var paid = ann.Wallet.HardCurrency;
        // Without a real drop in coins, the comparison at the end would prove nothing.
        Assert.True(paid < coins);

        Arrive(late);
        Assert.Equal((paid, true), (ann.Wallet.HardCurrency, ann.Offer("Ruby").Owned));
    }

    [Fact]
    public void Requests_and_invitations_stay_sent_and_answered()
    {
        var (ann, ben, eve) = (SignUp("ann"), SignUp("ben"), SignUp("eve"));
        var late = Late("/friendrequests/", () => ann.Friends.UpdateAll(default));
        Loop.RunUntilEnd(ann.Friends.InviteFriend(ben.Id));
        Arrive(late);
        Assert.True(ann.Friends.IsInvitePending(ben.Id));

        // Requests that have come meanwhile are shown, too.
        Loop.RunUntilEnd(ben.Friends.UpdateAll(default));
        // Between this request and its answer, two things happen to the inbox: Eve's invitation
        // comes in and Ann's is declined. The late answer may neither bring Ann's back nor hide
        // Eve's.
        late = Late("/friendrequests/", () => ben.Friends.UpdateAll(default));
        Loop.RunUntilEnd(eve.Friends.InviteFriend(ben.Id));
        Assert.Null(Loop.RunUntilEnd(ben.Friends.RespondFriendRequest(ben.Friends.FriendInviteInbox[0], accept: false)));
        Arrive(late);
        Assert.Equal([eve.Id], ben.Friends.FriendInviteInbox.Select(invite => invite.FromUser.UserId));
    }

    [Fact]
    public void A_late_answer_removes_no_player_from_a_room()
    {
        var ann = SignUp("ann");
        Loop.RunUntilEnd(ann.Rooms.StartPrivateRoom(new(11, "SPADES", 4)));
        Loop.Step(0.1);
        // With regular updates stopped, the only reading of the room is the one held back next.
        ann.Rooms.StopUpdatingRoom();
        var read = Late("GET /room/", ann.Rooms.Update);
        Loop.RunUntilEnd(ann.Rooms.AddBot());
        Arrive(read);
        Assert.Equal("1:not +1", ann.Seats);

        // Two bots are added, and the answer to the first comes after the answer to the second. It
        // was asked for when the room had fewer players, so the count must stay at 3.
        var added = Late("/add-bot", ann.Rooms.AddBot);
        Loop.RunUntilEnd(ann.Rooms.AddBot());
        // Emptied just before the late answer, so that anything in it afterwards was caused by
        // that answer.
        ann.Seen.Clear();
        Arrive(added);
        Assert.Equal("1:not +3", ann.Seats);
        Assert.Empty(ann.Seen);
    }

    [Fact]
    public void The_store_shows_the_answer_to_the_last_request()
    {
        var app = SignUp("ann");
        var ann = Loop.RunUntilEnd(Customer.Create(app.Client, Directory.CreateTempSubdirectory("store-").FullName));
        var late = Late("/store/", () => ann.Listing.Refresh(default));
        Loop.RunUntilEnd(ann.Listing.Refresh(default));
        var shown = ann.Listing.StoreItems.ToList();
        Arrive(late);
        // Compares objects and not contents, as both answers may list the same goods. The same
        // object means that the late answer has not rebuilt the list.
        Assert.Same(shown[0], ann.Listing.StoreItems.First());
    }

    private TestApp SignUp(string name) => Loop.RunUntilEnd(backend.SignUp(name));

    /// <summary>Sends a request whose answer is held back until <see cref="Arrive"/>.</summary>
    private Task Late(string request, Func<Task> ask)
    {
        backend.Held = request;
        var asked = ask();
        // Holding ends as soon as the request is on its way, so later requests are answered
        // normally.
        backend.Held = null;
        // Makes sure that a request was really held. If the text matched none, the task could end
        // here and the test would check no late answer.
        Assert.False(asked.IsCompleted);
        return asked;
    }

    private void Arrive(Task late)
    {
        backend.LetGo();
        Loop.RunUntilEnd(late);
    }
}
