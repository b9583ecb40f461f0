using System.Net;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Sends one request and makes a reply of whatever comes of it.</summary>
internal sealed class ServiceInvoker(Web web)
{
    /// <summary>Refusals that have something to say. All other errors fail the request itself.</summary>
    private static readonly HttpStatusCode[] CustomHandledErrorCodes =
        [HttpStatusCode.Unauthorized, HttpStatusCode.Forbidden, HttpStatusCode.Conflict];

    /// <exception cref="HttpRequestException">There was no reply, or one with another error status, which the exception tells.</exception>
    public async Task<ZorvikRestResponse> InvokeServiceAsync(HttpRequestMessage request)
    {
        using var reply = await web.Send(request);
        return (int)reply.StatusCode < 400 || CustomHandledErrorCodes.Contains(reply.StatusCode)
            ? ZorvikRestResponse.Of(reply)
            : throw new HttpRequestException($"The backend answered {(int)reply.StatusCode} {reply.ReasonPhrase}.", null, reply.StatusCode);
    }

    /// <summary>Blocks until there is a reply. A lost connection is one, too.</summary>
    public ZorvikRestResponse InvokeServiceSync(HttpRequestMessage request)
    {
        try
        {
            // On another thread, since this one can't go on with anything before the reply.
            using var reply = Task.Run(() => web.Send(request)).GetAwaiter().GetResult();
            return ZorvikRestResponse.Of(reply);
        }
        catch (HttpRequestException error)
        {
            return ZorvikRestResponse.ConnectionError(error.Message);
        }
    }
}
