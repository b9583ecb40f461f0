using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Client;

/// <summary>Choose a game, play it, choose the next one.</summary>
internal static class AppJourney
{
    public static async Task Run(CancellationToken ct)
    {
        var screens = DI.Get<ViewController>();
        var start = screens.OpenView<StartView>();
        while (true)
        {
            screens.OpenBackground().SetDefaultBackground();
            var (game, rules) = await start.SelectGame(ct);
            try
            {
                var room = await new BotGameController(
                    new GamesData(0, game.Code, game.Players), DI.Get<BotDataGenerator>()).WaitForReady(ct);
                await new GameLauncher(room.ClientData with { GameRuleSettings = rules }, room.IsOffline).Play(ct);
            }
            catch (Exception error) when (!ct.IsCancellationRequested)
            {
                Log.Exception(error);
                await Dialog.ShowException(error, ct);
            }
        }
    }
}
