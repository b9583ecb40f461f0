using System.Net;
using System.Net.Http.Headers;

namespace Tavorin.Zorvik.Service;

/// <summary>
/// The door for an app that has its backend within: no server, no port and nothing to set up. What isn't meant for the backend goes out
/// into the world.
/// </summary>
/// <param name="service">Is made for the first request.</param>
public sealed class InProcess(Lazy<ZorvikService> service) : DelegatingHandler(new SocketsHttpHandler())
{
    /// <summary>What such an app uses for the address of its server.</summary>
    public const string Server = "http://localhost";

    public InProcess(ZorvikService service)
        : this(new Lazy<ZorvikService>(service))
    {
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        if (request.RequestUri!.GetLeftPart(UriPartial.Authority) != Server)
            return await base.SendAsync(request, cancellationToken);
        var content = request.Content ?? new ByteArrayContent([]);
        var reply = await service.Value.Answer(new Request(
            request.Method, Server, request.RequestUri.AbsolutePath,
            request.Headers.Authorization?.ToString(), content.Headers.ContentType?.ToString(),
            await content.ReadAsByteArrayAsync(cancellationToken))
        {
            FriendLink = request.Headers.TryGetValues(Configuration.FriendLinkHeader, out var links) ? links.First() : null,
        }, cancellationToken);
        return new HttpResponseMessage((HttpStatusCode)reply.Status)
        {
            RequestMessage = request,
            Content = new ByteArrayContent(reply.Body) { Headers = { ContentType = new MediaTypeHeaderValue(reply.ContentType) } },
        };
    }
}
