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

/// <summary>
/// What people do with the app, again and again: they sign in, choose a game, and play it to its end. Each pass has a scope of its own for
/// what belongs to the user, and ends where a link leads elsewhere.
/// </summary>
/// <param name="news">What the backend has to tell, on the start page and never during a game; null if nobody is there to read it.</param>
internal sealed class AppJourney(StartupMessages? news)
{
    private const string Texts = "game.start.leave.";

    private readonly ViewController screens = DI.Get<ViewController>();
    private readonly DeepLinkingManager links = DI.Get<DeepLinkingManager>();

    /// <summary>Null in pictures, before which nobody ever signs in.</summary>
    private readonly Session? session = DI.Get<Session?>();

    /// <summary>Ends with the app.</summary>
    public async Task Run(CancellationToken ct)
    {
        if (session is not null)
            await session.SelectKnown(ct);
        await AsyncUtil.Repeat(Pass, ct);
    }

    private async Task Pass(CancellationToken ct)
    {
        using var scope = DI.StartScope("AppFlow");
        session?.Open(scope);
        using var pass = new DeepLinkingCts(links, ct);
        pass.Subscribe();
        // So far, each link leads to the games.
        links.ConsumeLatestDeepLink();
        screens.OpenBackground().SetDefaultBackground();
        try
        {
            var isConnected = session?.IsConnected == true;
            if (isConnected)
                await Onboard(pass.Token);
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
            await ChooseGame(isConnected, pass.Token);
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The next pass begins where the link leads.
        }
    }

    private static async Task Onboard(CancellationToken ct)
    {
        var users = DI.Get<UserManager>();
        if (!users.LoggedIn)
            await AppManager.Try(() => users.LoginGuest(ct));
    }

    private async Task ChooseGame(bool isConnected, CancellationToken ct)
    {
        var start = screens.OpenView<StartView>();
        // Only a developer's Escape closes this page, and then nothing is left.
        start.View.OnClose -= GameLoop.Current.Quit;
        start.View.OnClose += GameLoop.Current.Quit;
        await AsyncFlow.Branch()
            .AddBranch(start.SelectGame, Play)
            .AddBranch(BackHandler.SelectBack, AskToLeave)
            .If(news is not null, choice => choice.AddBranch(news!.SelectNews, token => Tell(news!, token)))
            // Now they can sign in.
            .If(!isConnected && session is not null, choice => choice.AddBranch(session!.SelectConnected))
            .Await(ct);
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
