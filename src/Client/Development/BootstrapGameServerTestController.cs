using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Plays what is chosen on the developers' page, and comes back to it.</summary>
internal static class BootstrapGameServerTestController
{
    public static async Task Execute(CancellationToken ct)
    {
        var screens = ViewController.Instance!;
        var page = screens.OpenView<BootstrapGameServerTestView>();
        page.View.OnClose += GameLoop.Current.Quit;
        while (true)
        {
            screens.OpenBackground().SetDefaultBackground();
            var choice = AsyncFlow.Branch().AddBranch(page.SelectOfflineGame, token => Play(page.Room, token));
            foreach (var other in DeveloperPage.All)
                choice.AddBranch(token => page.SelectPage(other, token), other.Show);
            await choice.Await(ct);
        }
    }

    private static async Task Play(MarketplaceMockServerProxy room, CancellationToken ct)
    {
        try
        {
            await new GameLauncher(room.GetConnectionData(), isOffline: true).Play(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowMessage("This game cannot start", error.Message, ct);
        }
    }
}
