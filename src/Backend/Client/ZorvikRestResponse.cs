/*
 * Holds a reply as plain data, so it stays usable after the HTTP message is disposed. Failures
 * without a body are given the same shape as errors that the backend explains, so callers can read
 * a ServiceExceptionDTO from either.
 */
using System.Text;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>The backend's reply to a request.</summary>
public sealed record ZorvikRestResponse(int StatusCode, byte[] RawBytes, IReadOnlyDictionary<string, string> Headers)
{
    public string Content => Encoding.UTF8.GetString(RawBytes);

    /// <summary>Reads a reply that has been received completely. An error without a text counts as a lost connection.</summary>
    internal static ZorvikRestResponse Of(HttpResponseMessage reply)
    {
        var body = reply.Content.ReadAsByteArrayAsync().GetAwaiter().GetResult();
        // An empty 401, for example, becomes a 409 whose text is "401 Unauthorized"; an empty 204
        // stays a 204 with no bytes.
        return body.Length == 0 && (int)reply.StatusCode >= 400
            ? ConnectionError($"{(int)reply.StatusCode} {reply.ReasonPhrase}")
            : new ZorvikRestResponse((int)reply.StatusCode, body, reply.Headers.Concat(reply.Content.Headers)
                .ToDictionary(header => header.Key, header => string.Join(", ", header.Value), StringComparer.OrdinalIgnoreCase));
    }

    internal static ZorvikRestResponse ConnectionError(string reason)
    {
        Log.Error($"[ServiceInvoker] Connection error: {reason}");
        var error = RecordJson.Write(new ServiceExceptionDTO("CONNECTION_ERROR", reason));
        return new ZorvikRestResponse(409, error, new Dictionary<string, string>());
    }
}
