using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Client;

/// <summary>Choose a game, play it, choose the next one.</summary>
internal static class AppJourney
{
    private const string Texts = "game.start.leave.";

    public static async Task Run(CancellationToken ct)
    {
        var screens = DI.Get<ViewController>();
        var links = DI.Get<DeepLinkingManager>();
        var start = screens.OpenView<StartView>();
        // Only a developer's Escape closes this page, and then nothing is left.
        start.View.OnClose += GameLoop.Current.Quit;
        while (true)
        {
            screens.OpenBackground().SetDefaultBackground();
            using var pass = new DeepLinkingCts(links, ct);
            pass.Subscribe();
            // So far, each link leads here.
            links.ConsumeLatestDeepLink();
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
            try
            {
                await AsyncFlow.Branch()
                    .AddBranch(start.SelectGame, Play)
                    .AddBranch(BackHandler.SelectBack, AskToLeave)
                    .Await(pass.Token);
            }
            catch (OperationCanceledException) when (!ct.IsCancellationRequested)
            {
                // The next pass begins where the link leads.
            }
        }
    }

    private static async Task Play((GameDefinition Game, IReadOnlyList<GameRuleSetting> Rules) chosen, CancellationToken ct)
    {
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
        try
        {
            var user = await DI.Get<FindUser>()(ct);
            var room = await new BotGameController(
                new GamesData(0, chosen.Game.Code, chosen.Game.Players), DI.Get<BotDataGenerator>()).WaitForReady(ct);
            await new GameLauncher(
                room.ClientData with { GameRuleSettings = chosen.Rules }, room.IsOffline, user?.GetGameId(chosen.Game.Code)).Play(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>Whoever leaves a table with Escape may press it once too often.</summary>
    private static async Task AskToLeave(CancellationToken ct)
    {
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
        var answer = await Dialog.ShowYesNoMessage(
            (Texts + "title").Localise(), (Texts + "body").Localise(), (Texts + "yes").Localise(), (Texts + "no").Localise(), ct);
        if (answer.Yes)
            GameLoop.Current.Quit();
    }
}
