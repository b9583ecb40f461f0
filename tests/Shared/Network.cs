using System.Collections.Concurrent;
using System.Net;
using System.Text;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Tests;

/// <summary>Leads to a real backend within the test. Requests that contain a given text can get lost, be refused or wait.</summary>
internal sealed class Network : HttpMessageHandler
{
    private readonly string folder = Directory.CreateTempSubdirectory("backend-").FullName;
    private readonly HttpMessageInvoker door;
    private readonly HeldReplies held = new();

    /// <param name="mail">Receives the backend's letters. Without it, users need not confirm their addresses.</param>
    /// <param name="time">The clock of the backend; by default <see cref="Time"/>.</param>
    /// <param name="content">The folder with the host's own items; null if there are none.</param>
    public Network(Action<Letter>? mail = null, TimeProvider? time = null, string? content = null)
    {
        Service = new ZorvikService(new ServiceSettings(folder)
        {
            PasswordRounds = 1,
            GameServer = "games:secret",
            Time = time ?? Time,
            Mail = mail,
            Content = content,
        });
        door = new HttpMessageInvoker(new InProcess(Service));
    }

    /// <summary>The clock of the backend.</summary>
    public ManualTime Time { get; } = new();

    public ZorvikService Service { get; }

    /// <summary>Each request that was sent, such as "GET /user/me".</summary>
    public ConcurrentQueue<string> Requests { get; } = [];

    /// <summary>The body of the last request.</summary>
    public string LastBody { get; private set; } = "";

    /// <summary>Called as soon as a request has reached the backend.</summary>
    public Action? Reached { get; set; }

    /// <summary>Requests with this text never reach the backend.</summary>
    public string? Lost { get; set; }

    /// <summary>Requests with this text reach the backend, but their replies get lost.</summary>
    public string? Unanswered { get; set; }

    /// <summary>Requests with this text are refused.</summary>
    public string? Refused { get; set; }

    /// <summary>The status of these refusals.</summary>
    public HttpStatusCode Refusal { get; set; } = HttpStatusCode.Unauthorized;

    /// <summary>The backend's word for the error in these refusals.</summary>
    public string RefusalError { get; set; } = "NO";

    /// <summary>The replies to requests with this text wait for <see cref="LetGo"/>.</summary>
    public string? Held { get; set; }

    /// <summary>How long all other replies take, in seconds. Without it they come within the call, where a forgotten "await" does no harm.</summary>
    public double Delay { get; set; }

    /// <summary>The date that each reply tells, as those of a server do. Without it, the app goes by the device's clock.</summary>
    public Func<DateTimeOffset>? Date { get; set; }

    /// <summary>An app's client for the backend, signed in with these tokens.</summary>
    public ApiClient App(Oauth2TokensDTO? tokens = null) => new(
        new Configuration
        {
            BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath,
            AccessToken = tokens?.AccessToken,
            RefreshToken = tokens?.RefreshToken,
        },
        new Web(this));

    /// <summary>Registers a new user.</summary>
    public async Task<Oauth2TokensDTO> SignUp()
    {
        var email = $"{Guid.NewGuid()}@example.org";
        await App().Call(AuthApi.AuthSignup.With(new(email, "pw")));
        return await App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "pw" }));
    }

    /// <summary>A game server's client for the backend. It gets a new token with its first request.</summary>
    public ApiClient GameServer()
    {
        var client = App(new() { AccessToken = "expired" });
        (client.Configuration.Username, client.Configuration.Password) = ("games", "secret");
        return client;
    }

    /// <summary>Changes what the backend tells all apps.</summary>
    public void Tell(string notices) => File.WriteAllText(Path.Combine(folder, "notices.json"), notices);

    public void LetGo()
    {
        lock (held)
        {
            Held = null;
            held.LetGo();
        }
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var line = $"{request.Method} {request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..]}";
        Requests.Enqueue(line);
        LastBody = request.Content is { } body ? await body.ReadAsStringAsync(cancellationToken) : "";
        if (Is(Refused))
            return new(Refusal) { Content = new StringContent($$"""{"error":"{{RefusalError}}"}""", Encoding.UTF8, "application/json") };
        if (Is(Lost))
            throw new HttpRequestException("The connection was lost.");
        // The test may let the reply go before it is there.
        var letGo = HoldBack();
        var reply = await door.SendAsync(request, cancellationToken);
        reply.Headers.Date = Date?.Invoke();
        Reached?.Invoke();
        if (Is(Unanswered))
            throw new HttpRequestException("The connection was lost.");
        if (letGo is not null)
            await letGo.ConfigureAwait(false);
        else if (Delay > 0 && SynchronizationContext.Current is not null)
        {
            var late = new HeldReplies();
            GameLoop.Current.After(Delay, late.LetGo);
            await late.Wait().ConfigureAwait(false);
        }
        return reply;

        Task? HoldBack()
        {
            // Some requests come from other threads, perhaps in the moment in which the test lets them go.
            lock (held)
                return Is(Held) ? held.Wait() : null;
        }

        bool Is(string? part) => part is not null && line.Contains(part, StringComparison.Ordinal);
    }
}
