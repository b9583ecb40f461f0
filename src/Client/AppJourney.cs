using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Services.Linking;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Client;

/// <summary>Choose a game, play it, choose the next one.</summary>
internal static class AppJourney
{
    private const string Texts = "game.start.leave.";

    /// <param name="news">What the backend has to tell, on this page and never during a game; null if nobody is there to read it.</param>
    /// <param name="ct">Ends with the app.</param>
    public static async Task Run(StartupMessages? news, CancellationToken ct)
    {
        var screens = DI.Get<ViewController>();
        var links = DI.Get<DeepLinkingManager>();
        var start = screens.OpenView<StartView>();
        // Only a developer's Escape closes this page, and then nothing is left.
        start.View.OnClose += GameLoop.Current.Quit;
        while (true)
        {
            using var scope = DI.StartScope("AppFlow");
            DI.Get<Session?>()?.Open(scope);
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
                    .If(news is not null, choice => choice.AddBranch(news!.SelectNews, token => Tell(news!, token)))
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
            long? gameId = await DI.Get<FindUser>()(ct) ? DI.Get<GameCatalogManager>().GetGameId(chosen.Game.Code) : null;
            var room = await new BotGameController(
                new GamesData(0, chosen.Game.Code, chosen.Game.Players), DI.Get<BotDataGenerator>()).WaitForReady(ct);
            await new GameLauncher(room.ClientData with { GameRuleSettings = chosen.Rules }, room.IsOffline, gameId).Play(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>A link to a page opens it. So far, all others lead here.</summary>
    private static async Task Tell(StartupMessages news, CancellationToken ct)
    {
        var link = await news.Tell(ct);
        if (LinkingHelper.GetType(link) != LinkType.Web)
            return;
        var page = LinkingHelper.RemoveTag(link)!;
        ZORAnalytics.OpenWelcomeMessageLink(page);
        AppManager.OpenUrl(page);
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
