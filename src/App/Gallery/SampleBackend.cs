using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>A backend within the gallery, which is made for its first request, and the app before it.</summary>
public sealed class SampleBackend
{
    private readonly Web web;

    public SampleBackend() => web = new Web(new InProcess(new Lazy<ZorvikService>(() => new(new ServiceSettings(Folder) { Time = Time }))));

    /// <summary>The backend's clock, which stands still unless somebody moves it.</summary>
    public ManualTime Time { get; } = new(Clock.UtcNow);

    /// <summary>Holds the backend's data and the app's files.</summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("gallery-").FullName;

    /// <summary>An app before a backend of its own, in which nobody is signed in.</summary>
    public static AppPass Open() => new(new SampleBackend().MakeApp());

    /// <summary>An app, and what the gatekeeper has to say to it.</summary>
    /// <param name="client">Speaks for the app's user; null for somebody who isn't signed in.</param>
    /// <param name="status">Whether the backend is open.</param>
    public ZorvikApp MakeApp(ApiClient? client = null, ApplicationInfo.ServerStatus status = ApplicationInfo.ServerStatus.Ok)
    {
        var info = new ApplicationInfo(status, null, null, null);
        var backend = new BackendAccess(
            client ?? Connect(), () => Task.FromResult(info), (_, _, ct) => AsyncUtil.Infinite(ct), web, InProcess.Server);
        return new ZorvikApp(backend, new Preferences(), Folder);
    }

    /// <summary>The way to the backend of a new guest.</summary>
    public async Task<ApiClient> SignUp(string name)
    {
        var guest = Connect();
        var tokens = await guest.Call(AuthApi.AuthGuestSignup);
        (guest.Configuration.AccessToken, guest.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await guest.Call(UserApi.SetUserDisplayName.With((await guest.Call(UserApi.GetCurrentUser)).UserId, new() { DisplayName = name }));
        return guest;
    }

    /// <summary>The app of somebody who has signed up.</summary>
    public async Task<AppPass> Start(ApiClient somebody)
    {
        var app = new AppPass(MakeApp(somebody));
        await AppManager.Initialize(app, CancellationToken.None);
        await app.Users.Login(
            new(null, null, somebody.Configuration.AccessToken, somebody.Configuration.RefreshToken), CancellationToken.None);
        return app;
    }

    private ApiClient Connect() => new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);
}
