using System.Diagnostics.CodeAnalysis;
using System.Net;
using System.Security.Authentication;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>A download failed. The message names the address and the reason.</summary>
public sealed class DownloadException(string address, string reason, Exception inner)
    : Exception($"{address} could not be loaded: {reason}", inner)
{
    public string Reason => reason;
}

/// <summary>A server could not prove who it is, so nothing was sent to it.</summary>
public sealed class UntrustedServerException(Uri? address, Exception inner)
    : HttpRequestException($"{address?.Authority} has no certificate that this machine trusts: {inner.Message}", inner);

public static class RequestFailures
{
    extension(HttpRequestException failure)
    {
        /// <summary>Whether the server is away. If there is a proxy in front of it, that answers in its place.</summary>
        public bool IsServerAway =>
            failure.StatusCode is null or HttpStatusCode.BadGateway or HttpStatusCode.ServiceUnavailable or HttpStatusCode.GatewayTimeout;
    }
}

/// <summary>
/// Downloads from the internet, or from a handler that stands for it. The work is done on other threads. After it
/// the caller continues on its own thread.
/// </summary>
public sealed class Web(HttpMessageHandler? handler = null) : IDisposable
{
    /// <summary>The most bytes of an answer. The app shows nothing that large, and an answer without an end must not fill the memory.</summary>
    private const int LongestAnswer = 32 * 1024 * 1024;

    private readonly HttpClient client = new(handler ?? new OtherThread(new SocketsHttpHandler { ConnectCallback = AnyAddress.Open }))
    {
        Timeout = TimeSpan.FromSeconds(30),
        MaxResponseContentBufferSize = LongestAnswer,
    };

    /// <summary>How long an answer may take, to its last byte.</summary>
    public TimeSpan Timeout
    {
        get => client.Timeout;
        init => client.Timeout = value;
    }

    private string TooLate => $"no answer came within {Timeout.TotalSeconds:0.#} s.";

    public Task<byte[]> Bytes(string address, CancellationToken ct = default) =>
        Get(address, () => client.GetByteArrayAsync(address, ct), ct);

    public Task<string> Text(string address, CancellationToken ct = default) =>
        Get(address, () => client.GetStringAsync(address, ct), ct);

    /// <summary>Null if the answer isn't a picture, or one with too many pixels.</summary>
    public Task<Picture?> Picture(string address, int mostPixels = Drawing.Picture.MostPixels, CancellationToken ct = default) =>
        Get(address, async () => Drawing.Picture.Decode(await client.GetByteArrayAsync(address, ct), mostPixels), ct);

    /// <summary>Sends any request. The reply has arrived completely, whatever its status.</summary>
    /// <exception cref="HttpRequestException">There was no reply, or it came too late.</exception>
    /// <exception cref="UntrustedServerException">The request was not sent.</exception>
    public async Task<HttpResponseMessage> Send(HttpRequestMessage request)
    {
        try
        {
            return await client.SendAsync(request);
        }
        catch (OperationCanceledException error)
        {
            throw new HttpRequestException(TooLate, error);
        }
        catch (HttpRequestException error) when (error.InnerException is AuthenticationException reason)
        {
            throw new UntrustedServerException(request.RequestUri, reason);
        }
    }

    /// <summary>Whether a text is the full address of something on the web.</summary>
    public static bool IsAddress([NotNullWhen(true)] string? text, [NotNullWhen(true)] out Uri? address) =>
        Uri.TryCreate(text, UriKind.Absolute, out address) && address.Scheme is "http" or "https";

    public void Dispose() => client.Dispose();

    private async Task<T> Get<T>(string address, Func<Task<T>> get, CancellationToken ct)
    {
        try
        {
            return await Task.Run(get, ct);
        }
        catch (Exception) when (ct.IsCancellationRequested)
        {
            throw new OperationCanceledException(ct);
        }
        catch (OperationCanceledException error)
        {
            throw new DownloadException(address, TooLate, error);
        }
        catch (Exception error)
        {
            throw new DownloadException(address, error.Message, error);
        }
    }
}

/// <summary>
/// Moves a handler's work to other threads. Without it, <see cref="Web.Send"/> calls the handler on its own
/// thread, which gives a test its replies at once.
/// </summary>
public sealed class OtherThread(HttpMessageHandler handler) : DelegatingHandler(handler)
{
    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken) =>
        Task.Run(() => base.SendAsync(request, cancellationToken), cancellationToken);
}

/// <summary>
/// Sends a GET again if its connection has ended before the answer, such as after a change of the network. Other requests may have changed
/// something already, so they fail. .NET does the same, but only for requests without any body, not even an empty one.
/// </summary>
public sealed class SecondTry(HttpMessageHandler handler) : DelegatingHandler(handler)
{
    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        try
        {
            return await base.SendAsync(request, cancellationToken);
        }
        catch (HttpRequestException error) when (request.Method == HttpMethod.Get && error.HttpRequestError == HttpRequestError.ResponseEnded)
        {
            return await base.SendAsync(request, cancellationToken);
        }
    }
}
