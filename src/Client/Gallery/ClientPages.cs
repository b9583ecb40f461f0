using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Development;
using Tavorin.Zorvik.Development.Ratings;
using Tavorin.Zorvik.Service;
using static Tavorin.Zorvik.App.Services.ApplicationInfo;

namespace Tavorin.Zorvik.Client.Gallery;

internal sealed class ClientPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("client/icon", root => new SceneObject("icon", root) { Size = new(128) }.Add<Sprite>().Artwork = new Artwork(AppIcon.Draw)),
        new("client/start", _ => Start(ServerStatus.Ok)),
        new("client/start-closed", _ => Start(ServerStatus.Maintenance)),
        new("client/start-offline", _ => Start(ServerStatus.Undetermined)),
        new("client/leave", async _ =>
        {
            await Start(ServerStatus.Undetermined);
            await Clock.FrameDelay(0.5);
            BackHandler.KeyReleased();
        }),
        new("client/developers-menu", _ =>
        {
            Services.Register(new Preferences());
            DeveloperMenu.Execute(CancellationToken.None).Forget();
        }),
        new("client/try-a-game", _ => Develop(GameMode.Solitaire)),
        new("client/try-a-game-of-four", _ => Develop(GameMode.Spades)),
        new("client/ratings", _ => Open<RatingsPage>()) { Seconds = 1 },
        new("client/words-as-links", _ => Open<RichTextLinksSample>()),
        new("client/content-deck", async root =>
        {
            await Open<RemoteContentTest>();
            root.Find<TextField>()!.Text = "Halcot";
            root.FindNamed("Lay deck")!.Get<Button>()!.Click();
        }),
        new("client/content-missing", async root =>
        {
            await Open<RemoteContentTest>();
            root.Find<TextField>()!.Text = "Nowhere";
            root.FindNamed("Lay deck")!.Get<Button>()!.Click();
        }),
        new("client/notice", _ => Tell(Message.Type.Accept, "spades-banner.jpg", new("Let’s play"))),
        new("client/notice-with-link", _ => Tell(Message.Type.Link, null, new("Show me", new Link.Store()), new("Maybe later"))),
        new("client/from-developers-to-table", async root =>
        {
            await Develop(GameMode.Spades);
            root.FindNamed("Play offline")!.Get<Button>()!.Click();
        })
        { Seconds = 8 },
    ];

    private static async Task Start(ServerStatus status)
    {
        var backend = new SampleBackend();
        var app = backend.MakeApp(backend.Client, status);
        await app.Initialize(catalogs: null, tell => tell(default, null), CancellationToken.None);
        app.Execute(CancellationToken.None).Forget();
    }

    private static async Task Open<T>()
        where T : DevelopmentPage, new()
    {
        Services.Register(new Preferences());
        DI.Get<ViewController>().OpenBackground().SetDefaultBackground();
        DevelopmentPage.Show<T>(CancellationToken.None).Forget();
        await Clock.FrameDelay(0.3);
    }

    /// <summary>A message as the backend would send it.</summary>
    private static void Tell(Message.Type type, string? picture, MessageButton main, MessageButton? second = null)
    {
        Services.Register(new Preferences());
        Packaged.Register(typeof(ZorvikService).Assembly);
        var image = picture is null ? null : Picture.Decode(Packaged.Bytes($"service/games/{picture}"));
        new MessageFlow(new EmptyMessagePersistence()).Execute(
            [new(
                type, Message.LocalId, "Welcome to Zorvik",
                "Five card games, and a chair for you at every table. New here? A game against the computer players is a good place to begin.",
                default, default, image, main, second, HasCloseButton: second is not null)],
            CancellationToken.None).Forget();
    }

    private static async Task Develop(GameMode game)
    {
        await Open<BootstrapGameServerTestView>();
        GameLoop.Current.Scene.Root.Find<MockInputGameMode>()!.Mode = game;
    }
}
