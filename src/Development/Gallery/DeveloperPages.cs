/*
 * Gives the gallery its named pages: an action opens a tool and, for some, presses its buttons.
 * Many actions go through Open, which starts an app on a new sample backend unless it is given
 * one, shows a page and waits half a second. Press and the other lookups need the page's objects,
 * so they come after the awaited Open. The goals page makes its own backend, as it needs a guest
 * with a finished game, and the pages for links go through ShowLinks.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Gallery;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Development.FairPlay;
using Tavorin.Zorvik.Development.Ratings;
using Tavorin.Zorvik.Lobby;

namespace Tavorin.Zorvik.Development.Gallery;

/// <summary>Shows the tools for developers, with a new guest of a sample backend.</summary>
internal sealed class DeveloperPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("develop/menu", _ => DeveloperMenu.Execute(new SampleBackend().MakeApp(), CancellationToken.None).Forget()),
        new("develop/try-a-game", _ => TryGame(GameMode.Solitaire)),
        new("develop/try-a-game-of-four", async root =>
        {
            await TryGame(GameMode.Spades);
            foreach (var untold in new[] { "emote_angry", "Oops_Phrase" })
                root.FindNamed(untold)!.Get<Toggle>()!.IsOn = false;
        }),
        new("develop/from-here-to-table", async root =>
        {
            await TryGame(GameMode.Spades);
            Press(root, "Play offline");
        })
        { Seconds = 8 },
        new("develop/ratings", _ => Open(_ => new RatingsPage())) { Seconds = 1 },
        new("develop/words-as-links", _ => Open(_ => new RichTextLinksSample())),
        new("develop/content-deck", root => LayDeck(root, "Halcot")),
        new("develop/content-missing", root => LayDeck(root, "Nowhere")),
        new("develop/goals", async root =>
        {
            // The guest has already won a game of Hearts, so there is a reward to collect.
            var backend = new SampleBackend();
            var guest = await backend.SignUp("Rowan");
            var game = await guest.Call(GameApi.CreateSoloGameResult.With(new() { GameId = 12 }));
            // Moves the backend's clock on before the result is sent, so that the game isn't over
            // at the moment it began.
            backend.Time.Advance(600);
            game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win" };
            await guest.Call(GameApi.UpdateSoloGameResult.With(game));
            // Starts with the guest who won. Start() would sign up another one on a new backend,
            // without this win.
            var app = await backend.Start(guest);
            app.Screens.OpenBackground().SetDefaultBackground();
            await Open(app => new GoalsPage(app), app);
            // GoalsPage puts the goal's id in the button's name, and makes a button only for a
            // goal that is achieved and not yet claimed, so goal 8 has to be in that state here.
            Press(root, "collect-8");
        }),
        new("develop/fair-play", async root =>
        {
            await Open(app => new FairPlayValidationBootstrap(app));
            Press(root, "Analyse ten sample rooms here");
        }),
        new("develop/sign-in-calls", _ => Open(app => new OAuth2Test(app))),
        new("develop/server-status", _ => Open(app => new ServerStatusPage(app))),
        new("develop/services", async root =>
        {
            await Open(app => new ServicesView(app));
            foreach (var cause in new[] { "In 5 minutes", "Started", "Frozen", "publicroomfound", "newfriendinvites" })
            {
                Press(root, cause);
                await Clock.FrameDelay(0.5);
            }
        })
        { Seconds = 5 },
        new("develop/inventory", async _ => InventoryItemsTestFlow.Execute(await Start(), CancellationToken.None).Forget()) { Seconds = 4 },
        new("develop/free-store", async _ => TestStoreFlow.Execute(await Start(), CancellationToken.None).Forget()) { Seconds = 4 },
        new("develop/link-turned-down", async _ => (await ShowLinks())("app/store")) { Seconds = 2 },
        new("develop/link-followed", async root =>
        {
            var open = await ShowLinks();
            // Chooses the mode in which a link is followed, so the link sent below closes the page
            // and opens it again.
            Press(root, "Follow");
            await Clock.FrameDelay(0.5);
            open("app/store");
        }) { Seconds = 3 },
    ];

    private static async Task<AppPass> Start()
    {
        LobbyContent.Register();
        var backend = new SampleBackend();
        var app = await backend.Start(await backend.SignUp("Rowan"));
        app.Screens.OpenBackground().SetDefaultBackground();
        return app;
    }

    private static async Task Open<T>(Func<AppPass, T> make, AppPass? app = null)
        where T : DevelopmentPage
    {
        app ??= await Start();
        // Not awaited, since the task lasts as long as the page is shown, and the caller has to go
        // on and use the page.
        DevelopmentPage.Show(app, make, CancellationToken.None).Forget();
        await Clock.FrameDelay(0.5);
    }

    private static void Press(SceneObject root, string button) => root.FindNamed(button)!.Get<Button>()!.Click();

    private static async Task TryGame(GameMode game)
    {
        await Open(app => new BootstrapGameServerTestView(app));
        // Comes after the page is open, because MockInputGameMode chooses Solitaire when it is
        // created and would replace an earlier choice.
        GameLoop.Current.Scene.Root.Find<MockInputGameMode>()!.Mode = game;
    }

    private static async Task LayDeck(SceneObject root, string design)
    {
        await Open(app => new RemoteContentTest(app));
        root.Find<TextField>()!.Text = design;
        Press(root, "Lay deck");
    }

    /// <summary>Shows the page for links. The result brings a link into the app.</summary>
    private static async Task<Action<string>> ShowLinks()
    {
        var app = await Start();
        Action<DeepLinkData, string?> tell = null!;
        DI.Register(new LinkDoor(app.Storage.PersistentDataPath));
        // Keeps the manager's callback in tell for later links, and answers at once that there is
        // none yet. Both registrations come before LinksPage.Show, which takes the manager from
        // the container; its send button takes the LinkDoor.
        DI.Register(await DeepLinkingManager.Create(answer => (tell = answer)(default, null), CancellationToken.None));
        LinksPage.Show(app, CancellationToken.None).Forget();
        await Clock.FrameDelay(0.5);
        return link => tell(DeepLinkData.Create(canonicalUrl: null, link), null);
    }
}
