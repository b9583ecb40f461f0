using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Development;

/// <summary>
/// Plays the game that is chosen on the page, and then shows the page again.
/// The game server runs beside that, so this device can join its matches.
/// </summary>
internal static class BootstrapGameServerTestController
{
    public static Task Execute(AppPass app, BootstrapGameServerTestView page, CancellationToken ct) => AsyncFlow.Together()
        .Add(token => AsyncUtil.Repeat(end => GameTestFlow(app, page, end), token))
        .Add(token => AsyncUtil.Repeat(end => ServerFlow(page, end), token))
        .AwaitAll(ct);

    private static async Task GameTestFlow(AppPass app, BootstrapGameServerTestView page, CancellationToken ct)
    {
        var isOffline = await page.SelectGame(ct);
        try
        {
            var isSignedIn = app.Users.LoggedIn;
            var match = page.GetConnectionData(
                isOffline, isSignedIn ? app.Inventory.GetLocalPlayer().Cosmetics : Items.DefaultCosmetics);
            long? gameId = isSignedIn ? app.Games.GetGameId(match.RoomData.GameCode) : null;
            await app.Launch(match, isOffline, gameId).Play(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowMessage("This game cannot start", error.Message, ct);
        }
        app.Screens.OpenBackground().SetDefaultBackground();
    }

    /// <summary>
    /// Starts the game server with a press on its button, and ends it
    /// with the next. After a crash, the server starts again by itself.
    /// </summary>
    private static async Task ServerFlow(BootstrapGameServerTestView page, CancellationToken ct)
    {
        await page.SelectServer(ct);
        var place = new SceneObject("game server", GameLoop.Current.Scene.Root);
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = MockInputMatch.Port })));
        var server = place.Add(new BootstrapGameServer(network));
        try
        {
            page.ShowServer(Describe);
            await AsyncFlow.Branch()
                .AddBranch(page.SelectServer)
                .On(page.SelectCrash, _ =>
                {
                    network.StopServer();
                    return Task.CompletedTask;
                })
                .Await(ct);
            page.ShowServer(null);
        }
        finally
        {
            server.Destroy();
            network.StopServer();
            place.Destroy();
        }

        string Describe() =>
            server.Problem is { } problem ? $"The game server isn’t running at port {MockInputMatch.Port}: {problem}"
            : network.GetMode() == INetworkManagerMode.Offline ? "The game server is down, and will be up again in a moment."
            : $"Others can play here at port {MockInputMatch.Port}, until you end it or leave this page.";
    }
}
