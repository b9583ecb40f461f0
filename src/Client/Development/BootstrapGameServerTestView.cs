using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The developers' start page: any game, with whoever is typed in. Players never see it, so its texts stand here.</summary>
internal sealed class BootstrapGameServerTestView : Screen
{
    private const int MostSeats = 4;

    private readonly MockInputUI[] seats = [.. Enumerable.Range(0, MostSeats).Select(MockInputUI.Make)];
    private readonly MockInputGameMode gameModeInput = MockInputGameMode.Make();
    private readonly Button btnStartOfflineGame = Button("Play offline", ButtonStyle.Primary, Icons.Play);

    private readonly Dictionary<DeveloperPage, Button> pages =
        DeveloperPage.All.ToDictionary(page => page, page => Button(page.Title, ButtonStyle.Quiet));

    public MarketplaceMockServerProxy Room => field ??= new MarketplaceMockServerProxy(seats, gameModeInput);

    public Task SelectOfflineGame(CancellationToken ct) => AsyncUtil.SelectButton(btnStartOfflineGame, ct);

    /// <summary>Waits for a press on the button of one of the other pages.</summary>
    public Task SelectPage(DeveloperPage page, CancellationToken ct) => AsyncUtil.SelectButton(pages[page], ct);

    protected override SceneObject Build()
    {
        gameModeInput.Changed += ShowSeats;
        ShowSeats();
        return Column(spacing: 28, align: Align.Upper).Centred().With(
            Column(spacing: 6, align: Align.Upper).With(
                Label(TextStyle.Page, "Try a game").OnOneLine(),
                Label(TextStyle.Small, "You sit on the first seat, computer players on the others. Press a face to change it.").OnOneLine()),
            gameModeInput,
            Row(spacing: 16).With(seats.Select(seat => seat.Object)),
            btnStartOfflineGame,
            Row(spacing: 4).With(pages.Values.Select(button => button.Object)));
    }

    /// <summary>What was typed in stays while a game covers the page.</summary>
    protected override void Configure(View view) => view.DestroyWhenClosed = false;

    private void ShowSeats()
    {
        foreach (var (i, seat) in seats.Index())
            seat.ShownIf(i < gameModeInput.Seats);
    }
}
