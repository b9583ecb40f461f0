using System.Net;
using System.Net.Sockets;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class AnyAddressTests : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose a free port, which can be read only after Start. The
    /// constructor therefore starts the listener before a test asks for Port.
    /// </summary>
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
        using var silent = LetNothingIn("127.0.0.2");
        using var limit = new CancellationTokenSource(TimeSpan.FromSeconds(10));
        using var way = await AnyAddress.Connect([IPAddress.Parse("127.0.0.2"), IPAddress.Loopback], Port, limit.Token);
        Assert.Equal(server.LocalEndpoint, way.RemoteEndPoint);
    }

    [Fact]
    public async Task After_an_address_that_refuses_the_next_is_tried_and_if_none_answers_the_last_failure_is_told()
    {
        // The port is read while the server listens, because a stopped TcpListener reports the
        // endpoint it was made with, which has port 0.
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

    [Fact]
    public async Task When_this_machine_loses_an_address_the_connections_from_there_end_and_no_others()
    {
        using var lost = await ConnectFrom("127.0.0.3");
        using var kept = await ConnectFrom("127.0.0.4");
        // The server never sends, so these calls complete only when their connection ends. An end
        // shows as 0 bytes.
        var (end, noEnd) = (lost.ReceiveAsync(new byte[1]), kept.ReceiveAsync(new byte[1]));
        AddressWatch.EndLost(own => !own.Equals(IPAddress.Parse("127.0.0.3")));
        Assert.Equal(0, await end.WaitAsync(TimeSpan.FromSeconds(10)));
        Assert.False(noEnd.IsCompleted);

        async Task<Socket> ConnectFrom(string address)
        {
            var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            // Binding before connecting fixes the own address of the connection, by which EndLost
            // picks it.
            socket.Bind(new IPEndPoint(IPAddress.Parse(address), 0));
            await socket.ConnectAsync(server.LocalEndpoint);
            AddressWatch.Add(socket);
            return socket;
        }
    }

    /// <summary>The last address belongs to a network device that is gone.</summary>
    [Theory]
    [InlineData("127.0.0.1", true)]
    [InlineData("192.0.2.1", false)]
    [InlineData("2001:db8::1", false)]
    [InlineData("fe80::1%4242", false)]
    public void The_machine_knows_its_own_addresses(string address, bool isOwn) =>
        Assert.Equal(isOwn, AddressWatch.IsOwn(IPAddress.Parse(address)));

    [Fact]
    public async Task A_connection_that_is_being_made_while_the_addresses_change_is_tried_again()
    {
        using var silent = LetNothingIn("127.0.0.2");
        using var limit = new CancellationTokenSource(TimeSpan.FromSeconds(1));
        // Not awaited yet, so that the addresses change while the attempt is under way. The
        // expected end is the cancellation after one second, not a failure caused by the change.
        var connecting = AnyAddress.Connect([IPAddress.Parse("127.0.0.2")], Port, limit.Token);
        AddressWatch.EndLost(_ => true);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => connecting);
    }

    private TcpListener LetNothingIn(string address)
    {
        var silent = new TcpListener(IPAddress.Parse(address), Port);
        silent.Start(backlog: 1);
        // While so many connections wait for a server, some systems refuse the next ones. Others don't answer them at all.
        for (var i = 0; i < 20; i++)
        {
            waiting.Add(new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp));
            // The tasks are dropped because some may never complete. The index fits only while the
            // list starts empty, so a test can call this method once.
            _ = waiting[i].ConnectAsync(silent.LocalEndpoint);
        }
        return silent;
    }
}
