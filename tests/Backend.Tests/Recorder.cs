using System.Net;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Backend.Tests;

/// <summary>A backend for tests. It notes each request, and replies as the test says.</summary>
internal sealed class Recorder : HttpMessageHandler
{
    /// <summary>The status and the text of the reply to a request.</summary>
    public Func<string, (HttpStatusCode Status, string Content)> Reply { get; init; } = _ => (HttpStatusCode.OK, "");

    /// <summary>Delays each reply until the task ends.</summary>
    public Func<Task> Delay { get; init; } = () => Task.CompletedTask;

    /// <summary>Each request in one line: method, path, authorization, "Accept", content type and body.</summary>
    public List<string> Requests { get; } = [];

    public ApiClient Client(Action<Configuration>? change = null)
    {
        var configuration = new Configuration { BasePath = "http://backend" };
        change?.Invoke(configuration);
        return new ApiClient(configuration, new Web(this));
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var content = request.Content ?? new ByteArrayContent([]);
        var line = $"{request.Method} {request.RequestUri!.AbsolutePath} {request.Headers.Authorization?.ToString() ?? "-"} " +
            $"{(request.Headers.Accept.Count == 0 ? "-" : request.Headers.Accept)} {content.Headers.ContentType} " +
            await content.ReadAsStringAsync(cancellationToken);
        Requests.Add(line.TrimEnd());
        var (status, text) = Reply(line);
        await Delay();
        return new HttpResponseMessage(status) { Content = new StringContent(text) };
    }
}
