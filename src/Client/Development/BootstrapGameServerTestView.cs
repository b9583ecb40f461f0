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

    public MarketplaceMockServerProxy Room => field ??= new MarketplaceMockServerProxy(seats, gameModeInput);

    public Task SelectOfflineGame(CancellationToken ct) => AsyncUtil.SelectButton(btnStartOfflineGame, ct);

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
            btnStartOfflineGame);
    }

    /// <summary>What was typed in stays while a game covers the page.</summary>
    protected override void Configure(View view) => view.DestroyWhenClosed = false;

    private void ShowSeats()
    {
        foreach (var (i, seat) in seats.Index())
            seat.ShownIf(i < gameModeInput.Seats);
    }
}
