/*
 * Runs the developers' start page as a loop: each round restores the background, offers every
 * button as a branch, and waits while the handler of the chosen one runs. The choices are a game
 * offline or online, a server inside this app, and the other developer pages. A game or page that
 * fails ends in a dialog and the loop goes on, whereas cancellation passes through the handlers
 * and ends it.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Plays what is chosen on the developers' page, and comes back to it.</summary>
internal static class BootstrapGameServerTestController
{
    public static async Task Execute(CancellationToken ct)
    {
        // Pictures of this page do without.
        var users = DI.Find<UserManager>();
        // Lives as long as the loop, since the method is left only by an exception.
        using var scope = DI.StartScope("AppFlow");
        if (users is not null)
        {
            UserServices.Register(scope);
            // Awaited before the page opens, because Play later reads the cosmetics of the local
            // player from this inventory.
            await AppManager.Try(() => DI.Get<Inventory>().RefreshInventoryItems(ct));
        }
        var screens = ViewController.Instance!;
        var page = screens.OpenView<BootstrapGameServerTestView>();
        page.View.OnClose += GameLoop.Current.Quit;
        while (true)
        {
            screens.OpenBackground().SetDefaultBackground();
            var choice = AsyncFlow.Branch()
                .AddBranch(page.SelectOfflineGame, token => Play(page, isOffline: true, token))
                .AddBranch(page.SelectOnlineGame, token => Play(page, isOffline: false, token))
                .AddBranch(page.SelectServer, () => StartServer(page));
            // Adds one branch for each of the six pages, which makes nine with the three above.
            // The loop variable is new in each turn, so each branch keeps its own page.
            foreach (var other in DeveloperPage.All)
                choice.AddBranch(token => page.SelectPage(other, token), token => Show(other, token));
            await choice.Await(ct);
        }
    }

    /// <summary>Many pages need a backend that has answered, and somebody who is signed in.</summary>
    private static async Task Show(DeveloperPage page, CancellationToken ct)
    {
        try
        {
            await page.Show(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowMessage(
                $"“{page.Title}” can’t be opened yet",
                "Either nobody is signed in, for which there is the page “Ways in”, or the backend hasn’t answered so far.",
                ct);
        }
    }

    private static async Task Play(BootstrapGameServerTestView page, bool isOffline, CancellationToken ct)
    {
        try
        {
            // False without a user manager, too. Then the match gets the default cosmetics and no
            // game id, so neither the inventory nor the catalogue is asked for.
            var isSomebody = DI.Find<UserManager>() is { LoggedIn: true };
            var match = page.GetConnectionData(
                isOffline, isSomebody ? DI.Get<Inventory>().GetLocalPlayer().Cosmetics : Items.DefaultCosmetics);
            long? gameId = isSomebody ? DI.Get<GameCatalogManager>().GetGameId(match.RoomData.GameCode) : null;
            await new GameLauncher(match, isOffline, gameId).Play(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowMessage("This game cannot start", error.Message, ct);
        }
    }

    /// <summary>The server plays beside the page for as long as the app runs, so one can join it from here, too.</summary>
    private static void StartServer(BootstrapGameServerTestView page)
    {
        var place = new SceneObject("game server", GameLoop.Current.Scene.Root);
        // The inner Add runs first: the transport has its port before the manager receives it, and
        // the manager exists before the game server does.
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = MockInputMatch.Port })));
        place.Add(new BootstrapGameServer(network));
        // Also disables the button, so that a second press can't start another server on the same
        // port.
        page.ShowServer(MockInputMatch.Port);
    }
}
