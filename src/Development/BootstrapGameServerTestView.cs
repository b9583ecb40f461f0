/*
 * Lets a developer set up a match and start it, and run a game server beside it. The page only
 * collects input and shows state: Work hands it to the controller, which waits on the Select
 * methods, asks for the connection data and reports the server through ShowServer. The inputs are
 * made once with the page, and the proxy is given those same objects.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Starts any game, with players that the developer types in. The fields keep their texts while a game covers the page.</summary>
internal sealed class BootstrapGameServerTestView(AppPass app) : DevelopmentPage(
    "Try a game",
    "Offline you sit on the first seat. Online every device chooses its own, beside the faces. A press takes an emote or a phrase away.")
{
    private const int MostSeats = 4;
    private const double SecondsBetweenLooks = 0.25;

    private readonly MockInputUI[] seats = [.. Enumerable.Range(0, MostSeats).Select(MockInputUI.Make)];
    private readonly MockInputGameMode gameModeInput = MockInputGameMode.Make();
    private readonly MockInputMatch matchInput = MockInputMatch.Make();
    private readonly Button btnStartOfflineGame = Button("Play offline", ButtonStyle.Primary, Icons.Play);
    private readonly Button btnSearchForGame = Button("Play online", ButtonStyle.Primary, Icons.Play);
    private readonly Button btnStartServer = Button("Be the game server", ButtonStyle.Plain);
    private readonly Button btnCrash = Button("Let it crash", ButtonStyle.Quiet).Hidden();
    private readonly Label serverState = Plain(TextStyle.Small);
    /// <summary>
    /// Joins two buttons into one wait: true from the offline button, false from the online one.
    /// </summary>
    private readonly Choice<bool> game = new();
    /// <summary>
    /// Null while no server runs here; the state line is then empty.
    /// </summary>
    private Func<string>? describeServer;

    /// <summary>
    /// Made at first use and then kept. A field initializer couldn't do this, as it can't refer to
    /// the other fields.
    /// </summary>
    private MarketplaceMockServerProxy Proxy => field ??= new MarketplaceMockServerProxy(seats, gameModeInput, matchInput);

    /// <summary>Waits until a game is to begin. The result is true for a game without a server.</summary>
    public Task<bool> SelectGame(CancellationToken ct) => game.Select(ct);

    /// <summary>Waits for a press on the button that starts and ends the game server.</summary>
    public Task SelectServer(CancellationToken ct) => btnStartServer.Select(ct);

    /// <summary>
    /// Can only be pressed while ShowServer has a description, as the button is hidden otherwise.
    /// The controller answers by stopping the network but keeps the server's objects, so the server
    /// can come back by itself.
    /// </summary>
    public Task SelectCrash(CancellationToken ct) => btnCrash.Select(ct);

    public ClientData GetConnectionData(bool isOffline, GameCosmeticData own) => Proxy.GetConnectionData(isOffline, own);

    /// <param name="describe">Describes the state of the game server on this device; null if there is none.</param>
    public void ShowServer(Func<string>? describe)
    {
        // Kept as a function and not as text, because the state changes while the server runs. The
        // call to Look below shows it at once instead of at the next look.
        describeServer = describe;
        btnStartServer.SetText(describe is null ? "Be the game server" : "End the game server");
        btnCrash.ShownIf(describe is not null);
        Look();
    }

    protected override Task Work(CancellationToken ct) => BootstrapGameServerTestController.Execute(app, this, ct);

    protected override SceneObject BuildContent()
    {
        btnStartOfflineGame.Clicked += () => game.Choose(true);
        btnSearchForGame.Clicked += () => game.Choose(false);
        gameModeInput.Changed += ShowSeats;
        // Called once by hand, since Changed tells only of later changes and the seats must fit
        // the first mode too.
        ShowSeats();
        foreach (var seat in seats)
            seat.Taken += LeaveOthers;
        // The server can go down and come up without telling this page, so its state is asked for
        // four times a second.
        Every(SecondsBetweenLooks, Look);
        return Column(spacing: 16, align: Align.Upper).GrowWidth().With(
            gameModeInput,
            Row(spacing: 16).With(seats.Select(seat => seat.Object)),
            matchInput,
            Row(spacing: 12).With(btnStartOfflineGame, btnSearchForGame, btnStartServer, btnCrash),
            serverState);
    }

    private void Look() => serverState.SetPlain(describeServer?.Invoke() ?? "");

    /// <summary>
    /// Keeps at most one seat as You: if the first seat has that role and the third takes it, the
    /// first becomes Friend. Other roles stay as they are.
    /// </summary>
    private void LeaveOthers(MockInputUI taken)
    {
        foreach (var seat in seats.Where(seat => seat != taken && seat.Role == SeatRole.You))
            seat.Role = SeatRole.Friend;
    }

    private void ShowSeats()
    {
        // For a mode with 2 seats, positions 0 and 1 are shown, 2 and 3 hidden. Hidden seats stay
        // in the array that the proxy holds.
        foreach (var (i, seat) in seats.Index())
            seat.ShownIf(i < gameModeInput.Seats);
    }
}
