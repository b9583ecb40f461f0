/*
 * Shows one of three columns: the games and invitations, a waiting lobby, or the seats of the
 * present room. The public Show picks the column from rooms.RoomDto and isWaiting and draws it
 * from what the managers hold at that moment. The buttons ask RoomManager for a change, and its
 * answer comes back as an event: through Changed and ShowSoon for a new room state, through Tell
 * for an error. Created adds these handlers and Destroyed takes them off again.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.LiveChat;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The way into a room, or the room that the user is in.</summary>
internal sealed class RoomPanel(UserManager users, RoomManager rooms, RoomInviteManager invitations, IReadOnlyList<GamesData> games) : Component
{
    private readonly SceneObject outside = Column(spacing: 20).GrowWidth();
    private readonly SceneObject lobby = Column(spacing: 28, new Insets(0, 140), Align.Upper).GrowWidth();
    private readonly SceneObject inside = Column(spacing: 20).GrowWidth();

    private readonly PersonCards invites = Column(spacing: 8).GrowWidth()
        .Add(new PersonCards(person => person.AsLine(), "When a friend invites you, it is told here."));

    private readonly PersonCards seats = Row(spacing: 12).Add(new PersonCards(person => person.AsSeat(), ""));
    private readonly Label title = Label(TextStyle.Title).OnOneLine();
    private readonly Label note = Label(TextStyle.Small).OnOneLine();
    private readonly Button ready = Button("I am ready", ButtonStyle.Primary, Icons.Check);
    private readonly Button notReady = Button("Not yet", ButtonStyle.Accent);
    private readonly Button fill = Button("Fill the seats");
    private readonly Button open = Button("Let strangers in");

    /// <summary>
    /// True from the moment Enter begins until the manager reports a room or an error, or the user
    /// presses a leave button. It only matters while there is no room, as a room takes precedence
    /// in Show.
    /// </summary>
    private bool isWaiting;

    /// <summary>Raised when the user has come into a room, or out of one.</summary>
    public event Action? Moved;

    /// <summary>
    /// Meant for when a room is being drawn. With neither room nor profile both sides are null, and
    /// the comparison is true.
    /// </summary>
    private bool IsHost => rooms.RoomDto?.UserId == users.UserProfile?.UserId;

    /// <summary>
    /// Can be called at any time and as often as needed, since it works from present state alone.
    /// </summary>
    public void Show()
    {
        var room = rooms.RoomDto;
        outside.ShownIf(room is null && !isWaiting);
        lobby.ShownIf(room is null && isWaiting);
        inside.ShownIf(room is not null);
        invites.Show(
        [
            .. invitations.RoomInviteInbox.Select(invite => PersonCard.Of(
                invite.FromUser, $"invites you to {invite.Room.Game.Title}",
                new("Not now", () => invitations.DeclineRoomInvite(invite), ButtonStyle.Quiet),
                new("Join", () => Enter(() => rooms.JoinPrivateRoom(invite)), ButtonStyle.Primary))),
        ]);
        if (room is not null)
            Show(room);
        // Raised at the end of each Show, also when only the invitations have changed, so a
        // listener has to bear being called without a move.
        Moved?.Invoke();
    }

    protected override void Created()
    {
        Object.With(
            outside.With(
                Label(TextStyle.Title, "Play with others").OnOneLine(),
                Column(spacing: 8).GrowWidth().With(games.Select(Game)),
                Label(TextStyle.Subtitle, "Invitations").OnOneLine(),
                invites),
            lobby.With(
                Label(TextStyle.Title, "On the way to a seat").OnOneLine(),
                InlineLoader.Make(),
                Leave("Stop", ButtonStyle.Plain)),
            inside.With(
                Column(spacing: 2).With(title, note),
                seats,
                Row().GrowWidth().Height(ButtonHeight).With(ready, notReady, fill, open, Space(), Leave("Leave", ButtonStyle.Quiet))));
        ready.Clicked += () => rooms.PlayerSetReady().Forget();
        notReady.Clicked += () => rooms.PlayerSetNotReady().Forget();
        fill.Clicked += () => rooms.FillWithBots().Forget();
        open.Clicked += () => rooms.MakeRoomPublic().Forget();
        rooms.OnRoomUpdated += Changed;
        rooms.OnError += Tell;
        invitations.OnInviteInboxUpdated += Show;
        // The first drawing; a room that the user is already in appears at once, without waiting
        // for an event.
        Show();
    }

    protected override void Destroyed()
    {
        // The managers are handed in from outside and can outlive the panel. Handlers left on them
        // would draw into a destroyed object.
        rooms.OnRoomUpdated -= Changed;
        rooms.OnError -= Tell;
        invitations.OnInviteInboxUpdated -= Show;
    }

    private void Show(RoomData room)
    {
        // Computer players take seats as well: 2 people and 1 bot in a room for 4 read “3 of 4
        // seats taken”, and the host can still fill the last one.
        var taken = room.Players.Joined.Count + room.Players.Bots.Count;
        title.Text = room.Game.Title ?? "";
        note.Text = $"{(room.IsPrivateGame ? "Private room" : "Open to everybody")} · {taken} of {room.NumberOfPlayers} seats taken";
        // Seats count from 1, matching the Position of players and bots. One card is made for each
        // number, so free seats show too.
        seats.Show([.. Enumerable.Range(1, room.NumberOfPlayers).Select(seat => Seat(room, seat))]);
        // Exactly one of the two ready buttons is visible. Somebody who is not among the joined
        // players counts as not ready.
        var isReady = room.Players.Joined.Any(player => player.UserId == users.UserProfile?.UserId && player.IsReadyToPlay);
        ready.ShownIf(!isReady);
        notReady.ShownIf(isReady);
        fill.ShownIf(IsHost && taken < room.NumberOfPlayers);
        open.ShownIf(IsHost && room.IsPrivateGame);
    }

    /// <summary>
    /// Looks for a person at this position first, then for a bot, and otherwise gives a free seat.
    /// Only the host gets choices on a card.
    /// </summary>
    private PersonCard Seat(RoomData room, int seat)
    {
        if (room.Players.Joined.FirstOrDefault(player => player.Position == seat) is { } player)
        {
            var isMe = player.UserId == users.UserProfile?.UserId;
            // Voice is set in private rooms alone, in keeping with ShowSoon, which leaves the
            // voice channel when the room is open to everybody.
            var card = PersonCard.Of(player.User, player.IsReadyToPlay ? "ready" : "not ready yet") with
            {
                IsReady = player.IsReadyToPlay,
                Voice = room.IsPrivateGame ? (player.UserId, isMe) : null,
            };
            // The host can send away others but not themselves. The user's own card says “You” in
            // place of the name, for host and guest alike.
            return IsHost && !isMe ? card with { Choices = [new("Send away", () => SendAway(player))] }
                : isMe ? card with { Name = "You" }
                : card;
        }
        if (room.Players.Bots.FirstOrDefault(bot => bot.Position == seat) is { } bot)
        {
            return new(bot.Nickname ?? "", "computer player", PersonCard.FaceAmong(bot.InventoryItems))
            {
                IsReady = true,
                Choices = IsHost ? [new("Remove", () => rooms.RemoveBot(bot))] : [],
            };
        }
        return new("Free", room.IsPrivateGame ? "for a friend" : "for anybody", null) { Choices = IsHost ? [new("Computer", rooms.AddBot)] : [] };
    }

    /// <summary>
    /// The invitations are read again only after the kick is through, so that they reflect the room
    /// without this player.
    /// </summary>
    private async Task SendAway(RoomPlayerData player)
    {
        await rooms.KickPlayer(player);
        // Without events nobody has told yet that this guest had come, and can be invited anew.
        await invitations.UpdateRoomInviteOutbox();
    }

    private SceneObject Game(GamesData game)
    {
        var host = Button("Open a room", ButtonStyle.Primary);
        host.Clicked += () => Enter(() => rooms.StartPrivateRoom(game)).Forget();
        var wait = Button("Play with strangers");
        wait.Clicked += () => Enter(() => rooms.JoinPublicRoom(game)).Forget();
        return Bar(padding: new Insets(20, 8)).GrowWidth().With(
            Label(TextStyle.Strong, game.Title ?? "").OnOneLine().GrowWidth(),
            Label(TextStyle.Small, $"{game.PlayersMax} players").OnOneLine(),
            wait, host);
    }

    private Button Leave(string text, ButtonStyle style)
    {
        var leave = Button(text, style);
        leave.Clicked += Leave;
        return leave;
    }

    private void Leave()
    {
        // Has to be reset before Show, or the panel would stay in the lobby once the room is gone.
        isWaiting = false;
        rooms.CleanUp().Forget();
        Show();
    }

    /// <summary>
    /// Shows the lobby before the request starts, so the user sees at once that something happens.
    /// It does not reset isWaiting when the request returns; the manager's events do that.
    /// </summary>
    private async Task Enter(Func<Task> enter)
    {
        isWaiting = true;
        Show();
        await enter();
    }

    /// <summary>The manager has the new room only after it has told of it.</summary>
    private void Changed(RoomData room) => ShowSoon(room).Forget();

    private async Task ShowSoon(RoomData room)
    {
        // Show reads rooms.RoomDto and not the room handed in, so it has to wait for the frame in
        // which the manager has stored it.
        await Clock.NextFrame(Lifetime);
        isWaiting = false;
        // Only friends talk to each other.
        if (!room.IsPrivateGame)
            DI.Get<ILiveChat>().LeaveChannel();
        // The manager still counts the user as in a room, but the players told of no longer
        // include them: the seat is lost. The clean-up brings the manager in line with that.
        if (rooms.IsInRoom && room.Players.Joined.All(player => player.UserId != users.UserProfile?.UserId))
        {
            Dialog.Toast("You are not in this room any more.");
            rooms.CleanUp().Forget();
        }
        Show();
    }

    private void Tell(Exception error)
    {
        // Ends the waiting, so that a failed entry leads from the lobby back to the games. An
        // error inside a room leaves the room on show.
        isWaiting = false;
        // Whoever sees the way into a room must have no seat elsewhere.
        if (!rooms.IsInRoom)
            rooms.CleanUp().Forget();
        Show();
        Dialog.ShowException(error, Lifetime).Forget();
    }
}
