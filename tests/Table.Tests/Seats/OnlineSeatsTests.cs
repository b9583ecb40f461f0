/*
 * Tests what a table of four does when its seats are connected to online services. The test class
 * itself plays the friends, voice and status services: SitOnline hands "this" to OnlineSeats for
 * these three roles, next to a ChatNetwork that can relay messages. The services write what they
 * are asked for into voices and invited, which the tests then compare. Connection trouble goes the
 * other way, as the tests raise the events themselves once SitOnline has let the seats subscribe.
 * Work that the seats start asynchronously shows up only after Loop.Step.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Game.Tests;

namespace Tavorin.Zorvik.Table.Tests.Seats;

public sealed class OnlineSeatsTests : SeatsTest, ISeatFriends, ISeatVoice, ISeatStatus
{
    private readonly ChatNetwork network = new();
    private readonly List<string> voices = [];
    private readonly List<string> invited = [];

    public event Action<bool, uint, int>? OnAnyAfk;

    /// <summary>
    /// Handlers are dropped on arrival, so this event can't be raised here and holds no subscriber
    /// that the test of the closing table could look for.
    /// </summary>
    public event Action<bool>? OnServerSilent
    {
        add { }
        remove { }
    }

    public event Action<bool, uint>? OnAnyBadLatency;

    public event Action<bool, uint>? OnAnyBadConnection;

    /// <summary>
    /// Voice entries exist only for 1 and 2: "carl" is no number, and 4 is a guest who isn't local.
    /// The invite button is left to seat 2, because CanInvite refuses "#1", fails for "#3", and
    /// seat 4 belongs to a guest. Both failures must end in the log without stopping the other
    /// seats.
    /// </summary>
    [Fact]
    public void Users_get_a_mute_button_and_strangers_an_invite_button()
    {
        var seats = SitOnline();
        Loop.Step();
        Assert.Equal(["1 True", "2 False"], voices);
        Assert.Equal([2u], seats.Where(seat => seat.Value.Object.Find<PlayerInviteUI>() is not null).Select(seat => seat.Key));
        Assert.Contains(Logged, line => line.Contains("the backend is down"));
        Assert.Contains(Logged, line => line.Contains("UserId carl could not be converted"));
    }

    [Fact]
    public void A_guest_can_close_the_own_microphone()
    {
        SitOnline(local: 4);
        Assert.Contains("4 True", voices);
    }

    [Theory]
    [InlineData("Yes", "#2")]
    [InlineData("No", null)]
    public void An_invitation_is_sent_only_after_a_yes(string answer, string? expected)
    {
        ViewController.Create();
        var seat = SitOnline()[2];
        Loop.Step();
        Loop.Pointer.Tap(seat);
        Loop.Step(0.5);
        Loop.Pointer.Tap(ButtonsOf(seat).Single());
        Loop.Step(1);
        Assert.False(seat.RadialMenu.IsOpen);
        // The last label with this text is taken, as the dialog is added to the scene after the
        // seats.
        Loop.Pointer.Tap(Loop.Scene.FindAll<Label>().Last(label => label.Text == answer));
        Loop.Step(1);
        // SingleOrDefault gives null when nothing was sent and throws on two entries, so a doubled
        // invitation fails the test too.
        Assert.Equal(expected, invited.SingleOrDefault());
    }

    [Fact]
    public void A_player_can_say_phrases_and_no_other_texts_of_the_app()
    {
        SitOnline();
        network.Relay(2, "phrase.Oops_Phrase");
        // This key is also a text of the app, but not a phrase for players. Assert.Single below
        // fails if it gets a bubble of its own.
        network.Relay(3, "phrase.view.maingame.errors.unexpected");
        Loop.Step(1);
        Assert.Equal("Oops!", Assert.Single(Seen<ChatBubble>()).Object.Find<Label>()!.Text);
    }

    [Fact]
    public void A_player_who_was_invited_elsewhere_cannot_be_invited_again()
    {
        var seats = SitOnline();
        Loop.Step();
        // Player 99 has no seat, and some seated players have no invite button; InviteSent has to
        // pass over both without throwing.
        foreach (var player in seats.Keys.Append(99u))
            PlayerUI.InviteSent(seats, player);
        Assert.False(seats[2].Object.Find<PlayerInviteUI>()!.Interactable);
    }

    [Fact]
    public void Each_seat_shows_the_connection_problems_of_its_player_until_the_table_closes()
    {
        var seats = SitOnline();
        // The events are null until somebody subscribes, so these calls also prove that SitOnline
        // connected the seats.
        OnAnyBadConnection!(true, 2);
        OnAnyBadLatency!(true, 3);
        OnAnyAfk!(true, 4, 1);
        Loop.Step(1);
        Assert.Equal(
            [SeatTrouble.None, SeatTrouble.HighPing, SeatTrouble.PingSpikes, SeatTrouble.Away],
            seats.Values.Select(seat => seat.Object.Find<SeatMark>()!.Shown));

        Loop.Scene.Change();
        Loop.Step();
        // A field-like event turns null again when its last handler is removed, which shows that
        // the closed table let go of it.
        Assert.Null(OnAnyAfk);
        Assert.Null(OnAnyBadConnection);
        Assert.Null(OnAnyBadLatency);
        Assert.False(network.HasListeners);
    }

    /// <summary>
    /// The failure for "#3" comes as a failed task, so the caller meets it when it awaits and not
    /// at the call.
    /// </summary>
    Task<bool> ISeatFriends.CanInvite(string userHash, CancellationToken ct) =>
        userHash == "#3" ? Task.FromException<bool>(new IOException("the backend is down")) : Task.FromResult(userHash != "#1");

    Task<bool> ISeatFriends.IsInvitePending(string userHash, CancellationToken ct) => Task.FromResult(false);

    Task ISeatFriends.Invite(PlayerInviteUI seat, CancellationToken ct)
    {
        invited.Add(seat.UserHash);
        return Task.CompletedTask;
    }

    void ISeatVoice.SetUserID(PlayerUI seat, long userId, bool isLocal) => voices.Add($"{userId} {isLocal}");

    private IReadOnlyDictionary<uint, PlayerUI> SitOnline(uint local = 1) => Sit(
        new OnlineSeats(
            network, this, this, this, new Dictionary<uint, string> { [1] = "1", [2] = "2", [3] = "carl", [4] = "4" }, IsPrivate: false),
        local);
}
