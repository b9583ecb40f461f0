using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.App;

/// <summary>The objects that live as long as the app. <see cref="AppPass"/> adds those that belong to its user.</summary>
public record ZorvikApp
{
    /// <summary>
    /// Makes all objects, each after those that it needs. They send no
    /// requests until <see cref="AppManager.Initialize"/> starts them.
    /// </summary>
    /// <param name="backend">The connections to the backend.</param>
    /// <param name="preferences">The settings that are saved on this device.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    public ZorvikApp(BackendAccess backend, Preferences preferences, string folder)
    {
        GameContent.Register();
        LanguageManager.Init(preferences).Variant = backend.IsAlone ? "alone" : null;
        SoundManager.Create(preferences);
        // The default flags hold until the gatekeeper has answered.
        FeatureFlags.SetEnabledFlags(FeatureFlagsConstants.DefaultFeatureFlags);

        var client = backend.Client;
        // Updates, offers and presents begin and end by the server's clock.
        client.OnAnswered += answer =>
        {
            if (answer.Headers.SentAt() is { } now)
                Clock.Follow(now);
        };
        (Backend, Preferences, Storage) = (backend, preferences, new StorageManager(folder));
        Servers = new ServerChoice(preferences);
        PushMessages = new PushMessagingManager(preferences, backend.Events);
        Media = new MediaAssetManager(Storage.GetMediaAssetsPath(), backend.Web);
        Updates = new UpdateService(client);
        Reports = new AppServices(client, () => Users!.UserProfile, () => PushMessages.PushToken) { Updates = Updates };
        Users = new UserManager(client, folder, backend.Server)
        {
            Reports = Reports,
            PushTokens = new PushTokenService(client, PushMessages),
            SignLegal = new LegalServices(client).SignLegal,
            CacheMediaAsset = Media.CacheMediaAsset,
            DeleteMediaAssets = Media.DeleteAll,
        };
        GameLoop.Current.SayingGoodbye += () => Users.Saved;
        Gatekeeper = new Gatekeeper(backend.AskGatekeeper, client.Configuration, Users);
        Games = new GameCatalogManager(client, Media);
        Favorites = new Favorite(preferences, Games);
        News = new ServerMessages(client, Media);
        Reviews = new InAppReviewManager(preferences, AppConstants.PLAYSTORE_URL);

        Voice = LiveChatManager.Create();
        Invitations = new RoomInviteManager(client, Users, IsInRoom);
        Friends = new FriendManager(client, Users, IsInRoom);
        PlayedOnline = new PlayedOnline(preferences, backend.Server);
        Rooms = new RoomManager(client, Users, Invitations, Friends, Voice, () => PushMessages.PushToken);
        SoloGames = new OfflineGameResultHelper(new SoloGameApi(client));
        GameLoop.Current.SayingGoodbye += SoloGames.SayGoodbye;

        Catalogs = new ContentCatalogs(Media);
        Art = new RemoteContentLoader(Catalogs);
        BackgroundView.DefaultSprite = Artworks.Night;
        BackgroundView.DefaultTable = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        Screens = ViewController.Create();
        var place = new SceneObject("network", GameLoop.Current.Scene.Root);
        Network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport
        {
            FindUserId = () => Users.UserProfile?.UserId,
            FindRoomId = () => Rooms.RoomDto?.RoomId,
        }))
        {
            ReportError = AppManager.LogErrorAndNotifyServer,
        });

        // Widgets are made without arguments, so they look these objects up in the container.
        DI.Register(preferences);
        DI.Register(Media);
        DI.Register(Favorites);
        DI.Register(Voice);
        DI.Register<IUpdateService>(Updates);
        DI.Register<ILegalProvider>(new LocalLegalProvider(LegalStore.Load));
        DI.Register<ICardLoader>(Art);
        DI.Register<ITableLoader>(Art);
        DI.Register<IAvatarLoader>(Art);
    }

    public BackendAccess Backend { get; }

    /// <summary>The people who run the backend, and what they offer.</summary>
    public Host Host => Backend.IsAlone ? Host.Alone : Gatekeeper.Host;

    /// <summary>Takes the user to another server, or back to this device alone.</summary>
    public ServerChoice Servers { get; init; }

    public Preferences Preferences { get; }

    public StorageManager Storage { get; }

    public PushMessagingManager PushMessages { get; }

    /// <summary>Fetches pictures and texts from the web, and saves them.</summary>
    public MediaAssetManager Media { get; }

    public UpdateService Updates { get; }

    /// <summary>Tells the backend when the app starts and ends, and what has failed in it.</summary>
    public AppServices Reports { get; }

    public UserManager Users { get; }

    public Gatekeeper Gatekeeper { get; }

    public GameCatalogManager Games { get; }

    public Favorite Favorites { get; }

    public ServerMessages News { get; }

    public InAppReviewManager Reviews { get; init; }

    public ILiveChat Voice { get; }

    public RoomInviteManager Invitations { get; }

    public FriendManager Friends { get; }

    public RoomManager Rooms { get; }

    public PlayedOnline PlayedOnline { get; }

    /// <summary>Reports games that were played on this device.</summary>
    public OfflineGameResultHelper SoloGames { get; }

    public ContentCatalogs Catalogs { get; }

    /// <summary>Loads decks, tables, avatars, emotes and phrases by their ids.</summary>
    public RemoteContentLoader Art { get; }

    public ViewController Screens { get; }

    /// <summary>Connects to online matches.</summary>
    public IMatchNetworkManager Network { get; init; }

    private bool IsInRoom() => Rooms.IsInRoom;
}
