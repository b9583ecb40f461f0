using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// What people do with the app, again and again: they sign in, choose a game, and play it to its end. Each pass has a scope of its own for
/// what belongs to the user, and ends where a link leads elsewhere.
/// </summary>
/// <param name="news">What the backend has to tell, before anything is chosen; null if nobody is there to read it.</param>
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
        var link = links.GetValidLatestAppLink().Text;
        links.ConsumeLatestDeepLink();
        screens.OpenBackground().SetDefaultBackground();
        try
        {
            if (session is not null && await session.IsConnected(pass.Token))
            {
                link = await FriendReferralFlow.Follow(link, pass.Token);
                if (!await Onboard(session, pass.Token))
                    return;
            }
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
            if (string.IsNullOrEmpty(link) && news is not null && await news.HasNews(pass.Token))
                link = await news.Tell(pass.Token);
            using var achievements = session is null ? null : AchievementsFlow.StartPolling();
            if (await ChooseGame(link, pass.Token) is not { } game)
                return;
            DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
            await GamesFlow.GameFlow(game, pass.Token);
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The next pass begins where the link leads.
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    /// <summary>Answers whether somebody is signed in now, with all that an account needs.</summary>
    private static async Task<bool> Onboard(Session session, CancellationToken ct)
    {
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
        await AsyncFlow.Branch()
            .AddBranch(end => new OnboardingController().Execute(OnboardingController.Data.CreateStandard(), end))
            .AddBranch(session.SelectOffline)
            .Await(ct);
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
        if (!DI.Get<UserManager>().LoggedIn)
            return false;
        // Who can't be asked now is asked in the next pass. Until then they play.
        await AppManager.Try(() => LegalFlow.ExecuteSign(ct));
        return true;
    }

    /// <summary>What the user wants to play; null if everything begins anew. Without a backend there is nothing but the games.</summary>
    private async Task<SelectGameResult?> ChooseGame(string? link, CancellationToken ct)
    {
        SelectGameResult? game = null;
        var isOnline = DI.Find<UserManager>()?.LoggedIn == true;
        await AsyncFlow.Branch()
            .AddBranch(end => isOnline ? new LandingController().Execute(link, end) : ChooseOfflineGame(end), chosen => game = chosen)
            .AddBranch(end => AsyncUtil.Repeat(AskToLeave, end))
            // Now they can sign in.
            .If(!isOnline && session is not null, choice => choice.AddBranch(session!.SelectConnected))
            .Await(ct);
        return game;
    }

    private static async Task<SelectGameResult?> ChooseOfflineGame(CancellationToken ct) => await new GamesFlow().ChooseGame(ct);

    /// <summary>Whoever leaves a table with Escape may press it once too often.</summary>
    private static async Task AskToLeave(CancellationToken ct)
    {
        await BackHandler.SelectBack(ct);
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.None;
        var answer = await Dialog.ShowYesNoMessage(
            (Texts + "title").Localise(), (Texts + "body").Localise(), (Texts + "yes").Localise(), (Texts + "no").Localise(), ct);
        if (answer.Yes)
            GameLoop.Current.Quit();
        DeepLinkingCts.ControlType = DeepLinkingCts.Control.Force;
    }
}
