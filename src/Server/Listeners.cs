using System.Net;
using Microsoft.AspNetCore.Connections;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Accepts a connection only while this process has a file for it, since devices can connect faster than <see cref="Connections"/> turns them
/// away. Until then, they wait in the system's own queue.
/// </summary>
/// <param name="sockets">Kestrel's own listeners.</param>
/// <param name="most">How many connections can be open, those included that are being turned away.</param>
internal sealed class Listeners(IConnectionListenerFactory sockets, int most) : IConnectionListenerFactory, IConnectionListenerFactorySelector
{
    private readonly SemaphoreSlim places = new(most);

    public bool CanBind(EndPoint endpoint) => sockets is not IConnectionListenerFactorySelector selector || selector.CanBind(endpoint);

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) =>
        new Listener(await sockets.BindAsync(endpoint, cancellationToken), places);

    private sealed class Listener(IConnectionListener listener, SemaphoreSlim places) : IConnectionListener
    {
        private readonly CancellationTokenSource end = new();

        public EndPoint EndPoint => listener.EndPoint;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default)
        {
            try
            {
                await places.WaitAsync(end.Token);
            }
            catch (OperationCanceledException)
            {
                return null;
            }
            var connection = await listener.AcceptAsync(cancellationToken);
            if (connection is null)
                places.Release();
            else
                connection.ConnectionClosed.Register(() => places.Release());
            return connection;
        }

        public ValueTask UnbindAsync(CancellationToken cancellationToken = default)
        {
            end.Cancel();
            return listener.UnbindAsync(cancellationToken);
        }

        public ValueTask DisposeAsync() => listener.DisposeAsync();
    }
}
