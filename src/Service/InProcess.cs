using System.Net;
using System.Net.Http.Headers;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Service;

/// <summary>
/// Sends an app's requests to a backend in the same process, without a server or a port. Requests to other addresses go out to the
/// network.
/// </summary>
/// <param name="service">The backend, which is made for the first request.</param>
public sealed class InProcess(Lazy<ZorvikService> service) : DelegatingHandler(new SocketsHttpHandler { ConnectCallback = AnyAddress.Open })
{
    /// <summary>The address of the server, as such an app knows it.</summary>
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
            Query = request.RequestUri.Query,
            FriendLink = request.Headers.TryGetValues(Configuration.FriendLinkHeader, out var links) ? links.First() : null,
        }, cancellationToken);
        var body = new MemoryStream();
        await foreach (var piece in reply.Pieces.WithCancellation(cancellationToken))
            body.Write(piece.Span);
        return new HttpResponseMessage((HttpStatusCode)reply.Status)
        {
            RequestMessage = request,
            Content = new ByteArrayContent(body.GetBuffer(), 0, (int)body.Length)
            {
                Headers = { ContentType = new MediaTypeHeaderValue(reply.ContentType) },
            },
        };
    }
}
