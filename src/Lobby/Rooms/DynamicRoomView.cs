using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Catalogue;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>The room in which players wait for each other before a game. It shows the seats, and below them what to do next.</summary>
public sealed class DynamicRoomView : WholeScreen, IDataView<DynamicRoomView.Data>
{
    private const int CountdownFrom = 5;
    private const float Margin = 40;
    private const float SeatGap = 16;

    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly Label playersInQueue = Label(TextStyle.Strong).OnOneLine();
    private readonly SceneObject queueSpinner = Spinner.Make(18);
    private readonly IconPicture queueCheckMark = Icon(Icons.Check, Theme.Agree, size: 20);
    private readonly SceneObject seatRow = Row(spacing: SeatGap, align: Align.Centre);
    private readonly Label message = Label(TextStyle.Title).OnOneLine().Centred();
    private readonly InlineLoader footerSpinner = InlineLoader.Make();

    /// <summary>Starts a game against the computer while the user waits.</summary>
    private readonly Button offline = Button("view.room.button.offline", ButtonStyle.Accent, Icons.Play).Hidden();
    private List<RoomPlayerControl> seats = [];
    private Data? shown;

    /// <summary>Cancels the countdown; null while there is none.</summary>
    private CancellationTokenSource? countdown;

    public override string DisplayName => "RoomView";

    /// <summary>Leaves the room.</summary>
    public Button UserClose { get; } = Button(Icons.Close);

    public Choice<RoomPlayerData> RemovePlayer { get; } = new();

    public Choice<UserProfilePublicData> CancelInvite { get; } = new();

    public Choice<RoomSeat> AddBot { get; } = new();

    public Choice<RoomBotData> RemoveBot { get; } = new();

    public Choice<RoomPlayerData> PlayerSetReady { get; } = new();

    public Choice<RoomSeat> InviteFriendClicked { get; } = new();

    /// <summary>Opens the room to strangers.</summary>
    public Button MakePublic { get; } = Button("view.room.button.make_public", ButtonStyle.Plate);

    public Button HostStartGame { get; } = Button("view.room.button.start", ButtonStyle.Primary, Icons.Play).Width(240);

    protected override Button WayBack => UserClose;

    public void SetData(Data data)
    {
        var room = data.Room;
        shown = data;
        if (seats.Count == 0)
            Init(data);
        title.Say("view.play_game.label.title", room.Game.GetName());
        playersInQueue.Say("view.public_room.label.in_queue", room.CountTaken(), room.Game.PlayersMax);
        queueSpinner.ShownIf(!room.IsFull());
        queueCheckMark.ShownIf(room.IsFull());
        var present = RoomSeat.Of(room, data.MyId, data.IsHost && countdown is null, room.FindInvited(data.Outbox), data.HasUnlimitedBots);
        foreach (var (control, seat) in seats.Zip(present))
            control.SetData(seat);
        if (countdown is null)
            UpdateFooter(data, present.FirstOrDefault(seat => seat.IsFree));
    }

    /// <summary>Sets whether the host can add computer players.</summary>
    public void EnableBotButtons(bool enable) => seats.ForEach(seat => seat.EnableBotsButton(enable));

    /// <summary>Counts down on the screen for six seconds. A cancelled wait returns quietly, and the screen counts on.</summary>
    public async Task Countdown(CancellationToken ct)
    {
        countdown = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        var counting = ShowCountdown(countdown.Token);
        counting.Forget();
        await AsyncUtil.WaitUntil(CancellationToken.None, () => counting.IsCompleted || ct.IsCancellationRequested);
    }

    /// <summary>Ends the countdown after a player has left. The others wait on.</summary>
    public void StopCountdown()
    {
        countdown?.Cancel();
        countdown = null;
        UserClose.Shown();
        SetData(shown!);
    }

    /// <summary>Offers a game against the computer. Returns when the user wants it, and without an exception when it is cancelled.</summary>
    public async Task SelectOfflineGame(CancellationToken ct)
    {
        offline.Shown();
        try
        {
            await offline.Select(ct);
        }
        catch (OperationCanceledException)
        {
            // The game isn't offered any more.
        }
        finally
        {
            if (offline.IsAlive)
                offline.Hidden();
        }
    }

    protected override SceneObject Build()
    {
        HostStartGame.Clicked += () =>
        {
            MakePublic.Hidden();
            HostStartGame.Interactable = false;
            footerSpinner.Shown();
        };
        return Column(spacing: 24, padding: Margin).Filling().With(
            Row(spacing: 16).GrowWidth().With(
                title,
                Bar(Theme.Plate, padding: new Insets(16, 8), spacing: 8).With(playersInQueue, queueSpinner, queueCheckMark),
                Space(),
                UserClose),
            Row(align: Align.Centre).GrowWidth().GrowHeight().With(seatRow),
            Column(spacing: 20, align: Align.Upper).GrowWidth().Height(108).With(
                message,
                Row().Height(ButtonHeight).With(MakePublic, HostStartGame, offline, footerSpinner)));
    }

    private void Init(Data data)
    {
        seats = [.. Enumerable.Range(0, data.Room.Game.PlayersMax).Select(_ => RoomPlayerControl.Make(this, data.FindRating))];
        if (data.Room.Players.Teams.TeamPlayersMap is not { Count: > 0 })
        {
            seatRow.With(seats.Select(seat => Panel(Theme.Plate, padding: 0).With(seat)));
            return;
        }
        foreach (var team in seats.Chunk(seats.Count / 2))
        {
            var ground = TeamGamePlayerBackground.Make();
            seatRow.With(ground);
            foreach (var seat in team)
                ground.AddPlayer(seat);
        }
    }

    private void UpdateFooter(Data data, RoomSeat? free)
    {
        var room = data.Room;
        var hostsPrivateRoom = data.IsHost && room.IsPrivateGame;
        footerSpinner.Hidden();
        message.Say(GetMessage(data, free));
        MakePublic.ShownIf(hostsPrivateRoom && room.Players.Bots.Count == 0);
        MakePublic.Interactable = !room.IsFull();
        HostStartGame.ShownIf(hostsPrivateRoom);
        HostStartGame.Interactable = room.AreOthersReady(data.MyId);
    }

    /// <summary>The key of the text that says what the players wait for, or what the user can do.</summary>
    private static string GetMessage(Data data, RoomSeat? free)
    {
        const string Texts = "view.room.label.";
        var room = data.Room;
        return Texts + (room, data.IsHost) switch
        {
            ({ IsPrivateGame: false }, _) => room.Players.Joined.Count >= room.Game.PlayersMax ? "waiting_on_players" : "looking_for_players",
            (_, true) => free is not null ? free.CanAddBot ? "host_fills_seats" : "host_invites"
                : !room.IsFull() ? "host_waits"
                : room.AreOthersReady(data.MyId) ? "host_starts" : "waiting_on_players",
            _ => room.Find(data.MyId)?.IsReadyToPlay == true ? "guest_waits" : "guest_gets_ready",
        };
    }

    private async Task ShowCountdown(CancellationToken ct)
    {
        // During the countdown, the host can't remove players.
        SetData(shown!);
        foreach (var part in new[] { UserClose, MakePublic, HostStartGame, offline })
            part.Hidden();
        footerSpinner.Hidden();
        for (var left = CountdownFrom; left > 0; left--)
            await Say("view.public_room.label.game_starts_in_x", left);
        await Say("view.public_room.label.lets_go");

        Task Say(string key, params object?[] arguments)
        {
            message.Say(key, arguments);
            message.Object.Scale = new(0);
            message.ScaleTo(1, 0.5).With(Ease.OutBack);
            return Clock.FrameDelay(1, ct);
        }
    }

    /// <param name="Room">The latest record of the room.</param>
    /// <param name="MyId">The signed-in user's id.</param>
    /// <param name="IsHost">Whether the user is the host, who decides who plays.</param>
    /// <param name="Outbox">The invitations that the user has sent.</param>
    /// <param name="HasUnlimitedBots">Whether computer players may take all seats but one.</param>
    /// <param name="FindRating">Reads a player's rating in this game.</param>
    public sealed record Data(
        RoomData Room, long MyId, bool IsHost, IReadOnlyList<RoomInviteData> Outbox, bool HasUnlimitedBots,
        Func<long, Task<GameRatingDTO?>> FindRating);
}
