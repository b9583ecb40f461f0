using System.Globalization;
using System.Net;
using Microsoft.AspNetCore.Connections;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Accepts a connection only while this process has a file for it, since devices can connect faster than the server closes connections. Until
/// then, they wait in the system's own queue.
/// </summary>
/// <param name="sockets">Kestrel's own listeners.</param>
/// <param name="most">How many connections can be open, those included that are being closed.</param>
internal sealed class Listeners(IConnectionListenerFactory sockets, int most) : IConnectionListenerFactory, IConnectionListenerFactorySelector
{
    private readonly SemaphoreSlim places = new(most);

    /// <summary>
    /// How many connections this process has files for. .NET has raised the number of files as far as the system allows. Without a free one, it
    /// ends the process.
    /// </summary>
    public static int FindFreeFiles()
    {
        const string Limits = "/proc/self/limits", Line = "Max open files";
        // Other systems than Linux allow at least as many files. Some 230 are the program's own, most of them libraries.
        const int Usual = 10_240, Own = 300;
        var most = File.Exists(Limits)
            && File.ReadLines(Limits).FirstOrDefault(line => line.StartsWith(Line, StringComparison.Ordinal)) is { } line
            && int.TryParse(line[Line.Length..].Split(' ', StringSplitOptions.RemoveEmptyEntries)[0], CultureInfo.InvariantCulture, out var found)
                ? found
                : Usual;
        // A connection may need a second one, such as for a photo that arrives.
        return Math.Max(1, (most - Own) / 2);
    }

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
