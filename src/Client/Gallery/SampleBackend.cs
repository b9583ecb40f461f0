using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>A backend within the gallery, and an app before it.</summary>
internal sealed class SampleBackend
{
    private readonly Web web;

    public SampleBackend() => web = new Web(new InProcess(new ZorvikService(new ServiceSettings(Folder) { Time = Time })));

    /// <summary>The backend's clock, which stands still unless somebody moves it.</summary>
    public ManualTime Time { get; } = new(Clock.UtcNow);

    /// <summary>Holds the backend's data and the app's files.</summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("gallery-").FullName;

    /// <summary>The way to the backend of somebody who isn't signed in.</summary>
    public ApiClient Client => new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);

    /// <summary>An app, and what the gatekeeper has to say to it.</summary>
    public Bootstrap MakeApp(ApiClient client, ApplicationInfo.ServerStatus status = ApplicationInfo.ServerStatus.Ok)
    {
        var info = new ApplicationInfo(status, null, null, null);
        var app = new Bootstrap(
            new Preferences(), Folder, new BackendAccess(client, () => Task.FromResult(info), (_, _, ct) => AsyncUtil.Infinite(ct), web));
        Services.Register(new Preferences(), app);
        return app;
    }

    /// <summary>The way to the backend of a new guest.</summary>
    public async Task<ApiClient> SignUp(string name)
    {
        var guest = Client;
        var tokens = await guest.Call(AuthApi.AuthGuestSignup);
        (guest.Configuration.AccessToken, guest.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await guest.Call(UserApi.SetUserDisplayName.With((await guest.Call(UserApi.GetCurrentUser)).UserId, new() { DisplayName = name }));
        return guest;
    }

    /// <summary>The app of somebody who has signed up, with all that journeys find in the container.</summary>
    public async Task Start(ApiClient somebody)
    {
        var app = MakeApp(somebody);
        UserServices.Register(DI.StartScope("AppFlow"));
        await AppManager.Initialize(CancellationToken.None);
        await app.Users.Login(
            new(null, null, somebody.Configuration.AccessToken, somebody.Configuration.RefreshToken), CancellationToken.None);
    }
}
