using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Somebody before the screens of the lobby, with a real backend behind them and other people on it.</summary>
public abstract class LobbyTest : LoopTest
{
    private protected Network Network { get; init; } = new();

    private protected UserManager Users => DI.Get<UserManager>();

    private protected LandingView Header { get; private set; } = null!;

    /// <summary>The app of somebody new, signed in, with all that journeys find in the container.</summary>
    private protected void Start(string name, bool isGuest = true)
    {
        Loop.Scene.Root.Size = new(1280, 720);
        FeatureFlags.SetEnabledFlags(FeatureFlagsConstants.DefaultFeatureFlags);
        GameContent.Register();
        LobbyContent.Register();
        var folder = Directory.CreateTempSubdirectory("lobby-").FullName;
        var client = SignUp(name, isGuest);
        DI.Register(client);
        DI.Register(new StorageManager(folder));
        DI.Register(new UserManager(client, folder));
        DI.Register(new PushMessagingManager(new Preferences(), (_, _, ct) => Clock.Delay(Clock.NoLimit, ct)));
        DI.Register(new UpdateService(client));
        DI.Register<IUpdateService>(DI.Get<UpdateService>());
        DI.Register(new AppServices(client, () => Users.UserProfile, () => null));
        DI.Register(new MediaAssetManager(DI.Get<StorageManager>().GetMediaAssetsPath(), new Web(Network)));
        DI.Register(new GameCatalogManager(client, DI.Get<MediaAssetManager>()));
        var art = new RemoteContentLoader(new ContentCatalogs(DI.Get<MediaAssetManager>()));
        DI.Register<IAvatarLoader>(art);
        DI.Register<ICardLoader>(art);
        DI.Register<ITableLoader>(art);
        DI.Register(ViewController.Create());
        UserServices.Register(DI.StartScope("AppFlow"));
        Run(AppManager.Initialize(default));
        Run(Users.Login(new(null, null, client.Configuration.AccessToken, client.Configuration.RefreshToken), default));
        Header = Open<LandingView>();
    }

    /// <summary>Somebody new on another device.</summary>
    private protected ApiClient SignUp(string name, bool isGuest = false)
    {
        var app = Network.App(Loop.RunUntilEnd(isGuest ? Network.App().Call(AuthApi.AuthGuestSignup) : Network.SignUp()));
        Run(app.Call(UserApi.SetUserDisplayName.With(Id(app), new() { DisplayName = name })));
        return app;
    }

    private protected long Id(ApiClient app) => Loop.RunUntilEnd(app.Call(UserApi.GetCurrentUser)).UserId;

    private protected void Run(Task task) => Loop.RunUntilEnd(task);

    private protected T Open<T>()
        where T : Screen, new() => Loop.RunUntilEnd(DI.Get<ViewController>().Open(() => new T(), default));

    private protected void Escape() => Type(Key.Escape);

    /// <summary>Presses a key, and lets whatever that has set in motion come to rest.</summary>
    private protected void Type(Key key)
    {
        Loop.Keys.Press(key);
        Loop.Keys.Release(key);
        Loop.Step(1);
    }

    /// <summary>What somebody fills in to get an account.</summary>
    private protected static UserSignupData Form(string email, string password) =>
        new(email, password, null, null, null, null, MarketingMails: false, Referral: null);
}
