using System.Net;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Sends one request, and turns the result into a reply.</summary>
internal sealed class ServiceInvoker(Web web)
{
    /// <summary>Errors whose reply gives the reason. All other errors make the request fail.</summary>
    private static readonly HttpStatusCode[] CustomHandledErrorCodes =
        [HttpStatusCode.Unauthorized, HttpStatusCode.Forbidden, HttpStatusCode.Conflict];

    /// <exception cref="HttpRequestException">There was no reply, or one with another error status, which the exception names.</exception>
    public async Task<ZorvikRestResponse> InvokeServiceAsync(HttpRequestMessage request)
    {
        using var reply = await web.Send(request);
        return reply.IsSuccessStatusCode || CustomHandledErrorCodes.Contains(reply.StatusCode)
            ? ZorvikRestResponse.Of(reply)
            : throw new HttpRequestException(
                $"The backend answered {(int)reply.StatusCode} {reply.ReasonPhrase} {reply.Headers.Location}".TrimEnd(), null, reply.StatusCode);
    }

    /// <summary>Blocks the thread until there is a reply. A lost connection also counts as a reply.</summary>
    public ZorvikRestResponse InvokeServiceSync(HttpRequestMessage request)
    {
        try
        {
            // The request runs on another thread, since this one is blocked until the reply.
            using var reply = Task.Run(() => web.Send(request)).GetAwaiter().GetResult();
            return ZorvikRestResponse.Of(reply);
        }
        catch (HttpRequestException error)
        {
            return ZorvikRestResponse.ConnectionError(error.Message);
        }
    }
}
