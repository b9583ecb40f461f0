using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>A backend for the gallery and for tests, and apps that use it. The backend is made with its first request.</summary>
public sealed class SampleBackend
{
    private readonly Web web;

    public SampleBackend() => web = new Web(new InProcess(new Lazy<ZorvikService>(() => new(new ServiceSettings(Folder) { Time = Time }))));

    /// <summary>The backend's clock, which stands still until the caller moves it.</summary>
    public ManualTime Time { get; } = new(Clock.UtcNow);

    /// <summary>Holds the backend's data and the app's files.</summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("gallery-").FullName;

    /// <summary>An app with a backend of its own, in which no user is signed in.</summary>
    public static AppPass Open() => new(new SampleBackend().MakeApp());

    /// <summary>Makes an app that uses this backend.</summary>
    /// <param name="client">Sends requests as the app's user; null if no user is signed in.</param>
    /// <param name="status">The gatekeeper's answer: whether the backend is open.</param>
    public ZorvikApp MakeApp(ApiClient? client = null, ApplicationInfo.ServerStatus status = ApplicationInfo.ServerStatus.Ok)
    {
        var info = new ApplicationInfo(status, null, null, null);
        var backend = new BackendAccess(
            client ?? Connect(), () => Task.FromResult(info), (_, _, ct) => AsyncUtil.Infinite(ct), web, InProcess.Server);
        return new ZorvikApp(backend, new Preferences(), Folder);
    }

    /// <summary>Makes a guest account. The result sends requests as this guest.</summary>
    public async Task<ApiClient> SignUp(string name)
    {
        var guest = Connect();
        var tokens = await guest.Call(AuthApi.AuthGuestSignup);
        (guest.Configuration.AccessToken, guest.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await guest.Call(UserApi.SetUserDisplayName.With((await guest.Call(UserApi.GetCurrentUser)).UserId, new() { DisplayName = name }));
        return guest;
    }

    /// <summary>Starts an app in which the client's user is signed in.</summary>
    public async Task<AppPass> Start(ApiClient client)
    {
        var app = new AppPass(MakeApp(client));
        await AppManager.Initialize(app, CancellationToken.None);
        await app.Users.Login(
            new(null, null, client.Configuration.AccessToken, client.Configuration.RefreshToken), CancellationToken.None);
        return app;
    }

    private ApiClient Connect() => new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);
}
