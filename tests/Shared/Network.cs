using System.Net;
using System.Text;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Tests;

/// <summary>The way to a real backend within the test. It fails, refuses or dawdles on demand, by a part of the request.</summary>
internal sealed class Network : HttpMessageHandler
{
    private readonly string folder = Directory.CreateTempSubdirectory("backend-").FullName;
    private readonly HttpMessageInvoker backend;
    private readonly HeldReplies held = new();

    /// <param name="mail">Gets the backend's letters. Without it nobody has to confirm an address.</param>
    public Network(Action<Letter>? mail = null) =>
        backend = new(new InProcess(new ZorvikService(new ServiceSettings(folder) { Time = Time, Mail = mail })));

    /// <summary>That of the backend.</summary>
    public ManualTime Time { get; } = new();

    /// <summary>Each request that was sent, such as "GET /user/me".</summary>
    public List<string> Requests { get; } = [];

    /// <summary>These get no reply.</summary>
    public string? Lost { get; set; }

    /// <summary>These reach the backend, but their replies get lost.</summary>
    public string? Unanswered { get; set; }

    /// <summary>These are turned down with status 401.</summary>
    public string? Refused { get; set; }

    /// <summary>The replies to these wait for <see cref="LetGo"/>.</summary>
    public string? Held { get; set; }

    public ApiClient App() => new(new Configuration { BasePath = $"{InProcess.Server}{ZorvikRemoteConfig.ServicePath}" }, new Web(this));

    /// <summary>What the backend tells all apps from now on.</summary>
    public void Tell(string notices) => File.WriteAllText(Path.Combine(folder, "notices.json"), notices);

    public void LetGo()
    {
        Held = null;
        held.LetGo();
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var line = $"{request.Method} {request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..]}";
        Requests.Add(line);
        if (Is(Refused))
            return new(HttpStatusCode.Unauthorized) { Content = new StringContent("""{"error":"NO"}""", Encoding.UTF8, "application/json") };
        if (Is(Lost))
            throw new HttpRequestException("The connection was lost.");
        var isHeld = Is(Held);
        var reply = await backend.SendAsync(request, cancellationToken);
        if (Is(Unanswered))
            throw new HttpRequestException("The connection was lost.");
        if (isHeld)
            await held.Wait().ConfigureAwait(false);
        return reply;

        bool Is(string? part) => part is not null && line.Contains(part, StringComparison.Ordinal);
    }
}
