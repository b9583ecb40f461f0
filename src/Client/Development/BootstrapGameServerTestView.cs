/*
 * Lays out the start page and turns its buttons into tasks that the controller can wait for. The
 * chosen game decides how many of the seats are visible: its Changed event leads to ShowSeats. The
 * page isn't destroyed when it closes, so the seats, the game and the match settings keep what was
 * entered between two games.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The developers' start page: any game, with whoever is typed in. Players never see it, so its texts stand here.</summary>
internal sealed class BootstrapGameServerTestView : Screen
{
    private const int MostSeats = 4;

    /// <summary>
    /// All four are made at once and later only shown or hidden, so a seat keeps its text while a
    /// smaller game is chosen. Each gets its index, 0 to 3.
    /// </summary>
    private readonly MockInputUI[] seats = [.. Enumerable.Range(0, MostSeats).Select(MockInputUI.Make)];
    private readonly MockInputGameMode gameModeInput = MockInputGameMode.Make();
    private readonly MockInputMatch matchInput = MockInputMatch.Make();
    private readonly Button btnStartOfflineGame = Button("Play offline", ButtonStyle.Primary, Icons.Play);
    private readonly Button btnSearchForGame = Button("Play online", ButtonStyle.Primary, Icons.Play);
    private readonly Button btnStartServer = Button("Be the game server", ButtonStyle.Plain);

    /// <summary>
    /// SelectPage looks its button up here, so it takes only pages out of DeveloperPage.All;
    /// another one throws.
    /// </summary>
    private readonly Dictionary<DeveloperPage, Button> pages =
        DeveloperPage.All.ToDictionary(page => page, page => Button(page.Title, ButtonStyle.Quiet));

    private MarketplaceMockServerProxy Proxy => field ??= new MarketplaceMockServerProxy(seats, gameModeInput, matchInput);

    public Task SelectOfflineGame(CancellationToken ct) => AsyncUtil.SelectButton(btnStartOfflineGame, ct);

    public Task SelectOnlineGame(CancellationToken ct) => AsyncUtil.SelectButton(btnSearchForGame, ct);

    public Task SelectServer(CancellationToken ct) => AsyncUtil.SelectButton(btnStartServer, ct);

    /// <summary>Waits for a press on the button of one of the other pages.</summary>
    public Task SelectPage(DeveloperPage page, CancellationToken ct) => AsyncUtil.SelectButton(pages[page], ct);

    public ClientData GetConnectionData(bool isOffline, GameCosmeticData own) => Proxy.GetConnectionData(isOffline, own);

    public void ShowServer(ushort port)
    {
        // Nothing on this page enables it again, as the server keeps its port while the app runs.
        btnStartServer.Interactable = false;
        btnStartServer.Object.Find<Label>()!.Text = $"Game server at port {port}";
    }

    protected override SceneObject Build()
    {
        gameModeInput.Changed += ShowSeats;
        // Called by hand as well, because the first mode may have been set before anybody listened
        // to Changed.
        ShowSeats();
        foreach (var seat in seats)
            seat.Taken += LeaveOthers;
        return Column(spacing: 20, align: Align.Upper).Centred().With(
            Column(spacing: 6, align: Align.Upper).With(
                Label(TextStyle.Page, "Try a game").OnOneLine(),
                Label(TextStyle.Small, "Offline you sit on the first seat. Online every device chooses its own, below the seats.").OnOneLine()),
            gameModeInput,
            Row(spacing: 16).With(seats.Select(seat => seat.Object)),
            matchInput,
            Row(spacing: 12).With(btnStartOfflineGame, btnSearchForGame, btnStartServer),
            Row(spacing: 4).With(pages.Values.Select(button => button.Object)));
    }

    /// <summary>What was typed in stays while a game covers the page.</summary>
    protected override void Configure(View view) => view.DestroyWhenClosed = false;

    private void LeaveOthers(MockInputUI taken)
    {
        // Goes through all four seats, hidden ones included, and skips the one just taken, so that
        // no second seat stays You beside it.
        foreach (var seat in seats.Where(seat => seat != taken && seat.Role == SeatRole.You))
            seat.Role = SeatRole.Friend;
    }

    private void ShowSeats()
    {
        // A game for two shows the seats 0 and 1 and hides 2 and 3. A game for more than four
        // would still show four.
        foreach (var (i, seat) in seats.Index())
            seat.ShownIf(i < gameModeInput.Seats);
    }
}
