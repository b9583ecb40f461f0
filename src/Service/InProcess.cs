using System.Net;
using System.Net.Http.Headers;

namespace Tavorin.Zorvik.Service;

/// <summary>The door for an app that has its backend within: no server, no port and nothing to set up.</summary>
public sealed class InProcess(ZorvikService service) : HttpMessageHandler
{
    /// <summary>What such an app uses for the address of its server.</summary>
    public const string Server = "http://localhost";

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var content = request.Content ?? new ByteArrayContent([]);
        var reply = service.Answer(new Request(
            request.Method, request.RequestUri!.GetLeftPart(UriPartial.Authority), request.RequestUri.AbsolutePath,
            request.Headers.Authorization?.ToString(), content.Headers.ContentType?.ToString(),
            await content.ReadAsByteArrayAsync(cancellationToken)));
        return new HttpResponseMessage((HttpStatusCode)reply.Status)
        {
            RequestMessage = request,
            Content = new ByteArrayContent(reply.Body) { Headers = { ContentType = new MediaTypeHeaderValue(reply.ContentType) } },
        };
    }
}
