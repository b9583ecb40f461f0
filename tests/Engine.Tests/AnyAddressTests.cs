using System.Net;
using System.Net.Sockets;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class AnyAddressTests : IDisposable
{
    private readonly TcpListener server = new(IPAddress.Loopback, 0);
    private readonly List<Socket> waiting = [];

    public AnyAddressTests() => server.Start();

    private int Port => ((IPEndPoint)server.LocalEndpoint).Port;

    public void Dispose()
    {
        waiting.ForEach(socket => socket.Dispose());
        server.Dispose();
    }

    [Fact]
    public async Task An_address_that_lets_nothing_in_holds_a_request_up_for_a_moment_only()
    {
        using var silent = new TcpListener(IPAddress.Parse("127.0.0.2"), Port);
        silent.Start(backlog: 1);
        // While so many connections wait for a server, some systems refuse the next ones. Others don't answer them at all.
        for (var i = 0; i < 20; i++)
        {
            waiting.Add(new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp));
            _ = waiting[i].ConnectAsync(silent.LocalEndpoint);
        }
        using var limit = new CancellationTokenSource(TimeSpan.FromSeconds(10));
        using var way = await AnyAddress.Connect([IPAddress.Parse("127.0.0.2"), IPAddress.Loopback], Port, limit.Token);
        Assert.Equal(server.LocalEndpoint, way.RemoteEndPoint);
    }

    [Fact]
    public async Task After_an_address_that_refuses_the_next_is_tried_and_if_none_answers_the_last_failure_is_told()
    {
        var port = Port;
        using (var way = await Connect())
            Assert.Equal(server.LocalEndpoint, way.RemoteEndPoint);
        server.Stop();
        var failure = await Assert.ThrowsAsync<SocketException>(Connect);
        Assert.Equal(SocketError.ConnectionRefused, failure.SocketErrorCode);

        Task<Socket> Connect() => AnyAddress.Connect([IPAddress.Parse("127.0.0.2"), IPAddress.Loopback], port, default);
    }

    [Fact]
    public async Task A_server_whose_addresses_are_all_of_a_network_that_this_machine_lacks_is_a_failure() =>
        await Assert.ThrowsAsync<SocketException>(() => AnyAddress.Connect([], Port, default).WaitAsync(TimeSpan.FromSeconds(10)));
}
