/*
 * Lists gallery pages of the tools for developers, each over its own sample backend with a guest
 * called Rowan who is logged in. The tools are launched without being awaited, so they are still
 * running when a page's callback ends. Where a page clicks a button, half a second passes first so
 * that the tool can put it on the screen. The pages about links get a function from ShowLinks,
 * through which they send a link in as if it came from outside.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Development;
using Tavorin.Zorvik.Development.FairPlay;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>The tools for developers, before a new guest of a backend within the gallery.</summary>
internal sealed class DeveloperPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("develop/goals", async root =>
        {
            // Whoever it is has won a game of Hearts already.
            var backend = new SampleBackend();
            var guest = await backend.SignUp("Rowan");
            var game = await guest.Call(GameApi.CreateSoloGameResult.With(new() { GameId = 12 }));
            // The backend's clock stands still by itself, so without this step the game would end
            // at the very moment it began.
            backend.Time.Advance(600);
            game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win" };
            await guest.Call(GameApi.UpdateSoloGameResult.With(game));
            // The app starts only after the win is stored, so the goals are loaded with it already
            // counted in the backend's data.
            await backend.Start(guest);
            DevelopmentPage.Show<GoalsPage>(CancellationToken.None).Forget();
            await Clock.FrameDelay(0.5);
            root.FindNamed("collect-8")!.Get<Button>()!.Click();
        }),
        new("develop/fair-play", async root =>
        {
            await Start();
            DevelopmentPage.Show<FairPlayValidationBootstrap>(CancellationToken.None).Forget();
            await Clock.FrameDelay(0.5);
            root.FindNamed("Analyse ten sample rooms here")!.Get<Button>()!.Click();
        }),
        new("develop/sign-in-calls", async _ =>
        {
            await Start();
            DevelopmentPage.Show<OAuth2Test>(CancellationToken.None).Forget();
        }),
        new("develop/inventory", async _ =>
        {
            await Start();
            InventoryItemsTestFlow.Execute(CancellationToken.None).Forget();
        }) { Seconds = 4 },
        new("develop/free-store", async _ =>
        {
            await Start();
            TestStoreFlow.Execute(CancellationToken.None).Forget();
        }) { Seconds = 4 },
        new("develop/link-turned-down", async _ => (await ShowLinks())("app/store")) { Seconds = 2 },
        new("develop/link-followed", async root =>
        {
            var open = await ShowLinks();
            // This press is the only difference in what the two link pages do to the app: both
            // send app/store, but here Follow has been clicked before the link arrives.
            root.FindNamed("Follow")!.Get<Button>()!.Click();
            await Clock.FrameDelay(0.5);
            open("app/store");
        }) { Seconds = 3 },
    ];

    private static async Task<SampleBackend> Start()
    {
        var backend = new SampleBackend();
        await backend.Start(await backend.SignUp("Rowan"));
        // Callers that need the backend's folder, as ShowLinks does, get it from here; the other
        // pages ignore the result.
        return backend;
    }

    /// <summary>Yields the way for links to come in.</summary>
    private static async Task<Action<string>> ShowLinks()
    {
        var backend = await Start();
        // Filled in by the callback given to DeepLinkingManager.Create, so a link can be sent only
        // after that callback has run.
        Action<DeepLinkData, string?> tell = null!;
        DI.Register(new LinkDoor(backend.Folder));
        // The callback does two things: it keeps the answering function for later links, and calls
        // it once right away with no link and no error.
        DI.Register(await DeepLinkingManager.Create(answer => (tell = answer)(default, null), CancellationToken.None));
        LinksPage.Show(CancellationToken.None).Forget();
        await Clock.FrameDelay(0.5);
        return link => tell(DeepLinkData.Create(canonicalUrl: null, link), null);
    }
}
