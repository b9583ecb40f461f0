using System.Net;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>
/// Connects to a server whose name has several addresses. Some may let nothing in, such as the IPv6 address of a home whose router only
/// forwards IPv4. So the next address is tried before the last one has failed, and the first to answer is used.
/// </summary>
public static class AnyAddress
{
    private static readonly TimeSpan HeadStart = TimeSpan.FromMilliseconds(250);

    /// <summary>The <see cref="SocketsHttpHandler.ConnectCallback"/> of all requests.</summary>
    public static async ValueTask<Stream> Open(SocketsHttpConnectionContext context, CancellationToken ct) =>
        new NetworkStream(await Connect(context.DnsEndPoint, ct), ownsSocket: true);

    /// <exception cref="SocketException">No address has answered.</exception>
    public static async Task<Socket> Connect(DnsEndPoint server, CancellationToken ct) =>
        await Connect(await Dns.GetHostAddressesAsync(server.Host, ct), server.Port, ct);

    /// <inheritdoc cref="Connect(DnsEndPoint, CancellationToken)"/>
    public static async Task<Socket> Connect(IEnumerable<IPAddress> addresses, int port, CancellationToken ct)
    {
        var left = new Queue<IPAddress>(addresses);
        // The system leaves out the addresses of networks that this machine doesn't have.
        if (left.Count == 0)
            throw new SocketException((int)SocketError.AddressFamilyNotSupported);
        var attempts = new List<Task<Socket>>();
        using var end = CancellationTokenSource.CreateLinkedTokenSource(ct);
        try
        {
            while (true)
            {
                if (left.TryDequeue(out var address))
                    attempts.Add(Connect(new IPEndPoint(address, port), end.Token));
                var pause = Task.Delay(left.Count > 0 ? HeadStart : Timeout.InfiniteTimeSpan, TimeProvider.System, end.Token);
                if (await Task.WhenAny(attempts.Append(pause)) is not Task<Socket> attempt)
                {
                    // This fails if the caller has given up.
                    await pause;
                    continue;
                }
                attempts.Remove(attempt);
                if (attempt.IsCompletedSuccessfully || (attempts.Count == 0 && left.Count == 0))
                    return await attempt;
            }
        }
        finally
        {
            end.Cancel();
            // Another address may have answered at the same time.
            foreach (var attempt in attempts)
                _ = attempt.ContinueWith(late => late.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        }
    }

    private static async Task<Socket> Connect(IPEndPoint server, CancellationToken ct)
    {
        while (true)
        {
            var socket = new Socket(server.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            AddressWatch.Add(socket);
            try
            {
                await socket.ConnectAsync(server, ct);
                return socket;
            }
            catch (Exception error) when (error is ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted })
            {
                // The addresses of this machine have changed meanwhile, so it tries again, perhaps from another.
            }
            catch
            {
                socket.Dispose();
                throw;
            }
        }
    }
}
