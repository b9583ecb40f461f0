using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Client.Development;

namespace Tavorin.Zorvik.Client.Gallery;

internal sealed class ClientPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("client/icon", root => new SceneObject("icon", root) { Size = new(128) }.Add<Sprite>().Artwork = new Artwork(AppIcon.Draw)),
        new("client/start", _ => Start()),
        new("client/start-hearts", root => Choose(root, GameMode.Hearts)),
        new("client/start-euchre", root => Choose(root, GameMode.Euchre)),
        new("client/leave", async _ =>
        {
            await Start();
            await Clock.FrameDelay(0.5);
            BackHandler.KeyReleased();
        }),
        new("client/developers-page", _ => Develop(GameMode.Solitaire)),
        new("client/developers-page-four-seats", _ => Develop(GameMode.Spades)),
        new("client/from-developers-page-to-table", async root =>
        {
            await Develop(GameMode.Spades);
            root.FindNamed("Play offline")!.Get<Button>()!.Click();
        })
        { Seconds = 8 },
    ];

    private static async Task Choose(SceneObject root, GameMode game)
    {
        await Start();
        await Clock.FrameDelay(0.5);
        root.Find<StartView>()!.Choose(game);
    }

    private static async Task Start()
    {
        Services.Register(new Preferences());
        DI.Register(await DeepLinkingManager.Create(tell => tell(default, null), CancellationToken.None));
        AppJourney.Run(CancellationToken.None).Forget();
    }

    private static async Task Develop(GameMode game)
    {
        Services.Register(new Preferences());
        BootstrapGameServerTestController.Execute(CancellationToken.None).Forget();
        await Clock.FrameDelay(0.1);
        GameLoop.Current.Scene.Root.Find<MockInputGameMode>()!.Mode = game;
    }
}
