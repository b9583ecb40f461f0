using System.Reflection;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>A real backend within the test, and a network to it that fails or dawdles on demand.</summary>
internal sealed class TestBackend : HttpMessageHandler
{
    private readonly ZorvikService service;
    private readonly HttpMessageInvoker door;
    private readonly HeldReplies held = new();

    /// <param name="time">The real one unless told otherwise.</param>
    public TestBackend(TimeProvider? time = null)
    {
        service = new ZorvikService(new ServiceSettings(Directory.CreateTempSubdirectory("backend-").FullName)
        {
            Time = time ?? TimeProvider.System,
            GameServer = "games:secret",
        });
        door = new HttpMessageInvoker(new InProcess(service));
    }

    /// <summary>Each request that has reached the backend, such as "GET /room/1", when it was sent and what with.</summary>
    public List<(string Line, double Time, string Body)> Requests { get; } = [];

    /// <summary>Which requests get lost.</summary>
    public Func<string, bool> IsLost { get; set; } = _ => false;

    /// <summary>The replies that are held back, until <see cref="LetGo"/>.</summary>
    public Func<string, bool> IsHeld { get; set; } = _ => false;

    /// <summary>The app of a new guest, signed in.</summary>
    public async Task<TestApp> SignUp(string name)
    {
        var client = Connect();
        var tokens = await client.Call(AuthApi.AuthGuestSignup);
        return await SignIn(client, name, tokens.AccessToken, tokens.RefreshToken);
    }

    /// <summary>The app of the same person on another device.</summary>
    public Task<TestApp> Second(TestApp first, string name) =>
        SignIn(Connect(), name, first.Client.Configuration.AccessToken, first.Client.Configuration.RefreshToken);

    /// <summary>The account of a game server.</summary>
    public ApiClient GameServer()
    {
        var client = Connect();
        (client.Configuration.Username, client.Configuration.Password) = ("games", "secret");
        return client;
    }

    /// <summary>From now on the managers hear at once what the backend tells this app.</summary>
    public async Task Push(TestApp app)
    {
        await app.Client.Call(PushApi.SaveClientDeviceToken.With(new(app.Name)));
        var loop = SynchronizationContext.Current!;
        service.Listen(app.Name, null, one => loop.Post(_ => Raise(one.Event), null));
    }

    /// <summary>Hands out all replies that were held back.</summary>
    public void LetGo()
    {
        IsHeld = _ => false;
        held.LetGo();
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var line = $"{request.Method} {request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..]}";
        if (IsLost(line))
            throw new HttpRequestException("The network is down.");
        Requests.Add((line, Clock.Time, await request.Content!.ReadAsStringAsync(cancellationToken)));
        var reply = await door.SendAsync(request, cancellationToken);
        if (IsHeld(line))
            await held.Wait().ConfigureAwait(false);
        return reply;
    }

    private static async Task<TestApp> SignIn(ApiClient client, string name, string? accessToken, string? refreshToken)
    {
        var app = new TestApp(client, name);
        await app.Users.Login(new(null, null, accessToken, refreshToken), CancellationToken.None);
        return app;
    }

    private ApiClient Connect() =>
        new(new Configuration { BasePath = $"{InProcess.Server}{ZorvikRemoteConfig.ServicePath}" }, new Web(this));

    private static void Raise(string name) => typeof(EventController)
        .GetMethod($"Invoke{name[1..]}", BindingFlags.IgnoreCase | BindingFlags.Static | BindingFlags.Public)!.Invoke(null, null);
}
