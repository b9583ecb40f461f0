using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Lobby;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Chat;

namespace Tavorin.Zorvik.Client;

/// <summary>Everything that screens and games find in the container. What the backend will bring has a stand-in on this device.</summary>
internal static class Services
{
    /// <summary>Start-up calls this once, before the first screen.</summary>
    /// <param name="preferences">What the person has set.</param>
    /// <param name="app">What runs beside the screens. Pictures of them can do without.</param>
    public static void Register(Preferences preferences, Bootstrap? app = null)
    {
        GameContent.Register();
        LobbyContent.Register();
        DI.Register(preferences);
        LanguageManager.Init(preferences);
        // Until the gatekeeper has answered.
        FeatureFlags.SetEnabledFlags(FeatureFlagsConstants.DefaultFeatureFlags);
        // Before all that follows, so the app's own objects are in place when the shared services
        // are made.
        if (app is not null)
            Register(app);
        DI.Register<IUpdateService>(app is null ? new EmptyUpdateService() : app.Updates);
        DI.Register(SoundManager.Create(preferences));

        DI.Register(new Favorite(preferences, app?.Games));
        // Without an app, pictures go to a temporary folder and are fetched through a separate
        // Web. The catalogs on the next line need this manager registered.
        DI.Register(app?.Media ?? new MediaAssetManager(Path.Combine(Path.GetTempPath(), "zorvik_media"), new Web()));
        DI.Register(new ContentCatalogs(DI.Get<MediaAssetManager>()));
        DI.Register<ILegalProvider>(new LocalLegalProvider(LegalStore.Load));
        // One loader stands behind all five interfaces, so cards, tables, avatars, emotes and
        // phrases come from the same catalogs.
        var art = new RemoteContentLoader(DI.Get<ContentCatalogs>());
        DI.Register<ICardLoader>(art);
        DI.Register<ITableLoader>(art);
        DI.Register<IAvatarLoader>(art);
        DI.Register<IEmoteLoader>(art);
        DI.Register<IPhraseLoader>(art);
        // Both defaults are set before OpenBackground is called below, so that the first
        // background can already use them.
        BackgroundView.DefaultSprite = Artworks.Night;
        BackgroundView.DefaultTable = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        DI.Register(ViewController.Create());
        DI.Get<ViewController>().OpenBackground();

        var place = new SceneObject("network", GameLoop.Current.Scene.Root);
        // The transport is added to the object first, as the manager takes it in its constructor.
        // Both interfaces below lead to this one manager, and so to the same connection.
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport()))
        {
            ReportError = AppManager.LogErrorAndNotifyServer,
        });
        DI.Register<IMatchNetworkManager>(network);
        DI.Register<INetworkManager>(network);
        DI.Register<Func<TableCompany>>(() => TableCompany.None);
        var results = new OfflineGameResultHelper(app is null ? new SoloGameApiInMemory() : new SoloGameApi(app.Backend.Client));
        DI.Register<ISoloGameResults>(results);
        // Tied to the loop that is current now; a later loop would need a handler of its own.
        GameLoop.Current.SayingGoodbye += results.SayGoodbye;
        var reviews = new InAppReviewManager(preferences, AppConstants.PLAYSTORE_URL);
        DI.Register(reviews);
        DI.Register<IInAppReview>(reviews);
        // Looks up the player at each call, since people sign in and out while the app runs. The
        // inventory is asked for only when somebody is signed in; without an app, or with nobody
        // signed in, Nobody plays.
        DI.Register(new BotDataGenerator(_ => Task.FromResult(app?.Users.LoggedIn == true ? DI.Get<Inventory>().GetLocalPlayer() : Nobody)));
    }

    /// <summary>
    /// Hands over the instances the app already holds, so that screens share their state with it.
    /// Only ServerMessages is made here.
    /// </summary>
    private static void Register(Bootstrap app)
    {
        DI.Register(app.Storage);
        DI.Register(app.Backend.Client);
        DI.Register(app.Backend.Web);
        DI.Register(app.Gatekeeper);
        DI.Register(app.PushMessages);
        DI.Register(app.Updates);
        DI.Register(app.Reports);
        DI.Register(app.Users);
        DI.Register(app.Games);
        DI.Register(new ServerMessages(app.Backend.Client, app.Media));
    }

    /// <summary>Who plays while the backend can't be reached.</summary>
    private static LocalPlayer Nobody { get; } = new(
        UserId: "1",
        new AvatarData("You", UserHash: "", IsGuest: true, Position: 1, Items.Equipped(InventoryItemType.Avatar, AvatarContentConstants.DefaultId)),
        Items.DefaultCosmetics);
}
