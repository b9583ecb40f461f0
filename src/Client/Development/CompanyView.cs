/*
 * Fetches the games from the backend, then opens a page with a friends panel beside a room panel.
 * Show waits in a loop for the close button, for the back command, or for a room that is complete,
 * whose match it then plays. After each round it cleans up the room and refreshes the room panel.
 * RoomManager holds the state that all of this shares, above all the current room.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Play;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Rooms and friends on one page: with a second app on the same server, all of it can be tried.</summary>
internal sealed class CompanyView(IReadOnlyList<GamesData> games) : Screen
{
    private readonly UserManager users = DI.Get<UserManager>();
    private readonly Button copy = Button("Copy my id", ButtonStyle.Quiet, Icons.Copy);
    private readonly Button close = Button(Icons.Close);
    /// <summary>
    /// Empty until Build has run, which is why Show asks before using it.
    /// </summary>
    private RoomPanel? roomPanel;

    public static async Task Show(CancellationToken ct)
    {
        try
        {
            var games = await DI.Get<ApiClient>().Call(GameApi.GetGamesList);
            // Games for a single person are left out, as nobody could join them. The page closes
            // on every way out of this block, an exception included.
            await using var page = await ViewController.Instance!.Open(
                () => new CompanyView([.. games.Select(DtoExtensions.Convert).Where(game => game.PlayersMax > 1)]), ct);
            var rooms = DI.Get<RoomManager>();
            for (var isOpen = true; isOpen;)
            {
                // The two ways to close only set the flag, so the clean-up below still runs before
                // the loop ends.
                await AsyncFlow.Branch()
                    .AddBranch(token => AsyncUtil.SelectButton(page.close, token), () => isOpen = false)
                    .AddBranch(BackHandler.SelectBack, () => isOpen = false)
                    .AddBranch(page.SelectGame, Play)
                    .Await(ct);
                // A game that is over, or a page that is closed: nobody stays in the room.
                ViewController.Instance!.OpenBackground().SetDefaultBackground();
                await rooms.CleanUp();
                page.roomPanel?.Show();
            }
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            Log.Exception(error);
            await Dialog.ShowMessage("There is no backend", "Start one with src/Server, then this app with --server.", ct);
        }
    }

    /// <summary>Waits until all seats of the room are taken by people who are ready, and by computer players.</summary>
    private async Task<ClientData> SelectGame(CancellationToken ct)
    {
        var rooms = DI.Get<RoomManager>();
        // No room yet means waiting on. With three people and one computer player in a room for
        // four, 3 + 1 = 4 fits, and the wait ends once all three people are ready.
        await AsyncUtil.WaitUntil(ct, () => rooms.RoomDto is { } room
            && room.Players.Joined.Count + room.Players.Bots.Count == room.NumberOfPlayers
            && room.Players.Joined.All(player => player.IsReadyToPlay));
        rooms.StopUpdatingRoom();
        // The wait has just seen a room, so there is one here. Host is whoever made a private
        // room; in a public one this is false for everybody.
        return await rooms.GetClientData(isHost: rooms.RoomDto!.IsPrivateGame && rooms.RoomDto.UserId == users.UserProfile!.UserId, ct);
    }

    private static Task Play(ClientData match, CancellationToken ct) => new GameLauncher(match, isOffline: false).Play(ct);

    protected override SceneObject Build()
    {
        var (rooms, invitations) = (DI.Get<RoomManager>(), DI.Get<RoomInviteManager>());
        var friendsPanel = Panel(spacing: 16).Width(440).Height(560)
            .Add(new FriendsPanel(users, DI.Get<FriendManager>(), rooms, invitations));
        roomPanel = Panel(spacing: 16).Width(720).Height(560).Add(new RoomPanel(users, rooms, invitations, games));
        // The friends panel listens to friends and invitations but not to the room, although the
        // room decides which buttons a friend gets. Without this line those would be out of date.
        roomPanel.Moved += friendsPanel.Show;
        friendsPanel.Show();
        copy.Clicked += () =>
        {
            // Without a profile only the “#” is copied.
            GameLoop.Current.Machine.Clipboard = $"#{users.UserProfile?.UserHash}";
            Dialog.Toast("Copied. Whoever has it can ask you to be friends.");
        };
        // The heading is as wide as both panels and the gap between them: 440 + 24 + 720 = 1184.
        // Change them together.
        return Column(spacing: 20).Centred().With(
            Row().Width(1184).With(
                Column(spacing: 2).GrowWidth().With(
                    Label(TextStyle.Page, "Rooms and friends").OnOneLine(),
                    Label(TextStyle.Small, $"You are {users.UserProfile?.DisplayName}, #{users.UserProfile?.UserHash}").OnOneLine()),
                copy, close),
            Row(spacing: 24, align: Align.Upper).With(friendsPanel, roomPanel));
    }
}
