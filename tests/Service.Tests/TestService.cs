using Dapper;
using Microsoft.AspNetCore.Builder;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Server;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>How requests reach the service. Most tests run in process and over HTTP.</summary>
public enum Door
{
    InProcess,
    Http,
}

/// <summary>A user and the client of the user's app.</summary>
internal sealed record Person(ApiClient App, long Id);

/// <summary>The backend's numbers of the games.</summary>
internal static class Games
{
    public const long Spades = 11, Hearts = 12, Euchre = 13, GinRummy = 14, Solitaire = 15;
}

/// <summary>A service with an empty database, a clock moved by hand, and a list of its letters.</summary>
internal sealed class TestService : IAsyncDisposable
{
    private static readonly string Texts = ReadTexts();

    private ServiceSettings settings;
    private WebApplication? server;
    private ZorvikService? inProcess;
    private string address = InProcess.Server;
    private HttpMessageInvoker way = null!;

    private TestService(Func<ServiceSettings, ServiceSettings>? change)
    {
        settings = new ServiceSettings(Directory.CreateTempSubdirectory("service").FullName)
        {
            Time = Time,
            Mail = Send,
            GameServer = "games:secret",
            PasswordRounds = 1,
            // As many requests run at a time on every machine.
            Processors = 8,
        };
        settings = change?.Invoke(settings) ?? settings;
        Web = new Web(new Recorder(this));
    }

    public ManualTime Time { get; } = new();

    public List<Letter> Letters { get; } = [];

    /// <summary>Whether sending a letter fails.</summary>
    public bool HasNoOutbox { get; set; }

    /// <summary>What happens while a letter is being sent.</summary>
    public Action? Sending { get; set; }

    /// <summary>Each request and the status of its reply, such as "GET /user/me 200".</summary>
    public List<string> Wire { get; } = [];

    /// <summary>The path whose replies get lost.</summary>
    public string? Lost { get; set; }

    public string Folder => settings.Folder;

    public Web Web { get; }

    public string BasePath => new ZorvikRemoteConfig(address).BasePath;

    public static async Task<TestService> Start(Door way, Func<ServiceSettings, ServiceSettings>? change = null)
    {
        var service = new TestService(change);
        await service.Open(way, "http://127.0.0.1:0");
        return service;
    }

    /// <summary>Starts the service anew in the same folder.</summary>
    public async Task Restart(Func<ServiceSettings, ServiceSettings>? change = null)
    {
        settings = change?.Invoke(settings) ?? settings;
        if (server is not null)
            await server.StopAsync();
        await Open(server is null ? Door.InProcess : Door.Http, address);
    }

    /// <summary>Opens the service's database, as another program can.</summary>
    public SqliteConnection OpenDatabase()
    {
        var database = new SqliteConnection($"Data Source={Path.Combine(Folder, "backend.db")};Foreign Keys=True;Pooling=False");
        database.Open();
        return database;
    }

    public ApiClient App() => new(new Configuration { BasePath = BasePath }, Web);

    public ApiClient App(Oauth2TokensDTO tokens)
    {
        var app = App();
        (app.Configuration.AccessToken, app.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        return app;
    }

    public async Task<ApiClient> Guest() => App(await App().Call(AuthApi.AuthGuestSignup));

    /// <summary>A new user with a confirmed address.</summary>
    public Task<Person> Person() => Member($"{Guid.NewGuid()}@example.org");

    /// <param name="person">The user whose account is closed.</param>
    /// <param name="byHost">Whether the host does that in the database, as HOSTING.md tells, or the user.</param>
    public async Task CloseAccount(Person person, bool byHost)
    {
        if (!byHost)
        {
            await person.App.Call(AuthApi.DisableAccount.With(person.Id));
            return;
        }
        using var data = OpenDatabase();
        data.Execute("UPDATE user SET enabled = 0 WHERE id = @Id", new { person.Id });
        Time.Advance(5);
        await App().Call(GameApi.GetGamesList);
    }

    public static Picture Photo(int width, int height) => Picture.Draw(width, height, _ => { });

    /// <summary>Makes two users friends: each sends the other a request.</summary>
    public static async Task Befriend(Person one, Person other)
    {
        await one.App.Call(UserApi.SendFriendRequest.With(one.Id, other.Id));
        await other.App.Call(UserApi.SendFriendRequest.With(other.Id, one.Id));
    }

    /// <summary>A new user with this address, which is confirmed.</summary>
    public async Task<Person> Member(string email)
    {
        var app = await User(email, "pw");
        await Confirm(email);
        return await Of(app);
    }

    /// <summary>Opens the last letter to an address, if there is one.</summary>
    public async Task Confirm(string email)
    {
        if (Letters.FindLast(letter => letter.Address == email) is { } letter)
            await App().Call(AuthApi.ActivateUserEmail.With(new() { UserId = letter.UserId, ActivationCode = letter.Code }));
    }

    /// <summary>The user of a signed-in client.</summary>
    public static async Task<Person> Of(ApiClient app) => new(app, (await app.Call(UserApi.GetCurrentUser)).UserId);

    /// <summary>A client of a game server. It gets a new token with its first request.</summary>
    public ApiClient GameServer()
    {
        var server = App();
        (server.Configuration.Username, server.Configuration.Password) = ("games", "secret");
        server.Configuration.AccessToken = "expired";
        return server;
    }

    /// <summary>Sends a request from a network address, which only works in process. Yields the error of the reply, or "OK".</summary>
    /// <param name="network">The network address.</param>
    /// <param name="request">The request.</param>
    /// <param name="token">The access token of the sender.</param>
    /// <param name="length">The announced length of the body.</param>
    /// <param name="admitted">Is called when the sender is known, before anything changes.</param>
    public async Task<string> Ask<T>(string network, IRequest<T> request, string? token = null, int length = 0, Action<long>? admitted = null)
    {
        var (operation, arguments) = (request.Operation, request.Arguments);
        var head = new Request(
            operation.Route.Method, InProcess.Server, ZorvikRemoteConfig.ServicePath + operation.PathWith(arguments), $"Bearer {token}",
            "application/json", [])
        {
            Sender = network,
            Admitted = admitted ?? (_ => { }),
        };
        var body = operation.Body is null || arguments[^1] is not { } record ? [] : RecordJson.Write(record);
        var reply = await inProcess!.Answer(head, length, _ => new MemoryStream(body), CancellationToken.None);
        return reply.Status == 200 ? "OK" : RecordJson.Read<ServiceExceptionDTO>(reply.Body).Error!;
    }

    /// <summary>Begins to collect the events of a device.</summary>
    public async Task<EventListener> Listen(string pushToken, long? last = null)
    {
        var listener = new EventListener();
        if (inProcess is not null)
            listener.End = inProcess.Listen(pushToken, last, listener.Hear);
        else
            listener.End = await listener.Read($"{BasePath}/message/events/{Uri.EscapeDataString(pushToken)}", last);
        return listener;
    }

    /// <summary>Receives the events of a device, within the request that causes them. This only works in process.</summary>
    public IDisposable Listen(string pushToken, Action<ServiceEvent> tell) => inProcess!.Listen(pushToken, last: null, tell);

    /// <summary>A client of a new user, whose address is not confirmed.</summary>
    public async Task<ApiClient> User(string email, string password)
    {
        await App().Call(AuthApi.AuthSignup.With(new(email, password)));
        return App(await App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = password })));
    }

    /// <summary>The error with which a request is refused. It fails if the app has no text for this error.</summary>
    public static async Task<string> Refusal(Task request)
    {
        var refusal = await Assert.ThrowsAsync<ApiException>(() => request);
        var error = Assert.IsType<ServiceExceptionDTO>(refusal.ErrorContent).Error!;
        CheckText($"serviceexception.{error.ToLowerInvariant()}.title");
        CheckText($"serviceexception.{error.ToLowerInvariant()}.message");
        return error;
    }

    /// <summary>Fails if the app has no text with this key.</summary>
    public static void CheckText(string key) => Assert.Contains($"\"{key}\"", Texts);

    public async ValueTask DisposeAsync()
    {
        if (server is not null)
            await server.DisposeAsync();
    }

    private void Send(Letter letter)
    {
        if (HasNoOutbox)
            throw new IOException("The disk is full.");
        Sending?.Invoke();
        lock (Letters)
        {
            if (!letter.IsForNobody)
                Letters.Add(letter);
        }
    }

    private static string ReadTexts()
    {
        Packaged.Register(typeof(ApiException).Assembly);
        return Packaged.Text("texts/framework/en_US.json");
    }

    private async Task Open(Door door, string url)
    {
        if (door == Door.Http)
        {
            server = BackendHost.Create(["--urls", url, "--only", "backend"], settings);
            await server.StartAsync();
            address = server.Urls.Single();
        }
        else
            inProcess = new ZorvikService(settings);
        // A busy machine may take a while to refuse a body before it is sent.
        way = new HttpMessageInvoker(
            inProcess is null ? new SocketsHttpHandler { Expect100ContinueTimeout = TimeSpan.FromSeconds(30) } : new InProcess(inProcess));
    }

    private sealed class Recorder(TestService service) : HttpMessageHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            var reply = await service.way.SendAsync(request, cancellationToken);
            var path = request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..];
            service.Wire.Add($"{request.Method} {path} {(int)reply.StatusCode}");
            return path == service.Lost ? throw new HttpRequestException("The connection was lost.") : reply;
        }
    }
}
