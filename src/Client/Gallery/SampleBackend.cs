using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>A backend within the gallery, with some people on it, and an app before it.</summary>
internal sealed class SampleBackend
{
    private readonly Web web;

    /// <param name="network">Lies between the two.</param>
    public SampleBackend(DelegatingHandler? network = null)
    {
        var backend = new InProcess(new ZorvikService(new ServiceSettings(Folder) { GameServer = "games:gallery", Time = Time }));
        network?.InnerHandler = backend;
        web = new Web((HttpMessageHandler?)network ?? backend);

        // Friends can talk where there is a game server.
        var games = new ApiClient(Connect().Configuration, new Web(backend));
        (games.Configuration.Username, games.Configuration.Password) = ("games", "gallery");
        new ServerAccount(games).Try(GameserverApi.PutGameServer.With(new() { Address = ":7777", VoicePort = 7778 })).Forget();
    }

    /// <summary>The backend's clock, which stands still unless somebody moves it.</summary>
    public ManualTime Time { get; } = new(Clock.UtcNow);

    /// <summary>Holds the backend's data and the app's files.</summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("gallery-").FullName;

    /// <summary>A new guest on another device.</summary>
    public async Task<ApiClient> SignUp(string name)
    {
        var app = Connect();
        var tokens = await app.Call(AuthApi.AuthGuestSignup);
        (app.Configuration.AccessToken, app.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await app.Call(UserApi.SetUserDisplayName.With(await Id(app), new() { DisplayName = name }));
        return app;
    }

    public static async Task<long> Id(ApiClient app) => (await app.Call(UserApi.GetCurrentUser)).UserId;

    public static async Task Befriend(ApiClient one, ApiClient other)
    {
        var (me, friend) = (await Id(one), await Id(other));
        await one.Call(UserApi.SendFriendRequest.With(me, friend));
        await other.Call(UserApi.RespondFriendRequest.With(friend, me, new() { Rsvp = true }));
    }

    /// <summary>The app of a new guest.</summary>
    public async Task Start() => await (await Start(Connect(), tokens: null)).Users.GuestRegister(CancellationToken.None);

    /// <summary>The app of somebody who has signed up.</summary>
    public Task<Bootstrap> Start(ApiClient somebody) =>
        Start(somebody, new(null, null, somebody.Configuration.AccessToken, somebody.Configuration.RefreshToken));

    /// <summary>With all that journeys find in the container.</summary>
    private async Task<Bootstrap> Start(ApiClient client, UserCredentialsData? tokens)
    {
        var app = new Bootstrap(new Preferences(), Folder, new BackendAccess(client, client, (_, _, ct) => AsyncUtil.Infinite(ct), web));
        Services.Register(new Preferences(), app);
        UserServices.Register(DI.StartScope("AppFlow"));
        await AppManager.Initialize(CancellationToken.None);
        if (tokens is not null)
            await app.Users.Login(tokens, CancellationToken.None);
        return app;
    }

    private ApiClient Connect() => new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);
}
