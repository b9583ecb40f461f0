/*
 * Exercises the peer, kcp and tcp transports in real time, from connecting to closing. Add builds
 * a transport by name, puts it into the scene of loop and notes its connects and disconnects in
 * told. Connect starts both ends and waits until each has reported. RunUntil runs frames until a
 * condition holds, which is how the tests wait, as the time that real sockets take is not known.
 */
using System.Diagnostics;
using System.Net.Sockets;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Tests.Transport;

/// <summary>A server and a client of each transport, over real sockets of this machine.</summary>
public sealed class LoopbackTests : IDisposable
{
    private readonly GameLoop loop = new();
    private readonly List<string> told = [];

    /// <summary>
    /// Sizes go up to the longest message of a transport, and most rows end with a short one to
    /// show that the connection still works after it. Only tcp gets an empty message.
    /// </summary>
    public static TheoryData<string, int[], Channel> Echoes => new()
    {
        { "peer", [1, 298449, 20], Channel.Reliable },
        { "peer", [1, 1195], Channel.Unreliable },
        { "kcp", [3, 1200, 20], Channel.Reliable },
        { "tcp", [0, 1, 16384, 20], Channel.Reliable },
    };

    [Theory]
    [MemberData(nameof(Echoes))]
    public void The_server_returns_what_it_gets(string name, int[] sizes, Channel channel)
    {
        var (client, server) = Connect(name);
        server.Received += (from, data, on) => server.Send(from, data, on);
        var echoes = new List<byte[]>();
        client.Received += (_, data, _) => echoes.Add(data.ToArray());
        // Bytes count up from 7 and go on with 0 after 255, so lost or shifted data shows in the
        // comparison.
        var messages = sizes.Select(size => Enumerable.Range(7, size).Select(i => (byte)i).ToArray()).ToArray();
        foreach (var message in messages)
            client.Send(-1, message, channel);
        RunUntil(() => echoes.Count == messages.Length);
        Assert.Equal(messages, echoes);

        client.Disconnect();
        // Connect has left two lines in told, and each end adds one when it closes.
        RunUntil(() => told.Count == 4);
        Assert.Equal(["client connected", "client disconnected", "server connected", "server disconnected"], told.Order());
        Assert.False(client.IsConnected);
    }

    [Theory]
    [InlineData("peer")]
    [InlineData("kcp")]
    [InlineData("tcp")]
    public void Messages_of_any_length_arrive_over_each_transport(string name)
    {
        var transport = Add(name, Ports.FindFree());
        var (client, server) = (new MessageHub(transport.Client), new MessageHub(transport.Server));
        // The hubs gather messages, and these listeners let them leave in each frame.
        loop.Sending += client.Flush;
        loop.Sending += server.Flush;
        var match = Guid.NewGuid();
        var echoes = new List<int>();
        server.Register<ByteMessage>((from, message) => from.Send(message));
        client.Register<ByteMessage>((_, message) => echoes.Add(message.Bytes.Length));
        client.Connected += connection =>
        {
            // 5000 is more than the 1200 bytes that kcp takes at once, and 290,000 more than the
            // 16,384 of tcp, so the hub has to split them. The 7 at the end shows that the order
            // is kept.
            foreach (var length in new[] { 0, 5000, 290_000, 7 })
                connection.Send(new ByteMessage(match, new byte[length]));
        };
        transport.Server.Start();
        transport.Client.Connect("localhost");
        RunUntil(() => echoes.Count == 4);
        Assert.Equal([0, 5000, 290_000, 7], echoes);
    }

    [Theory]
    [InlineData("peer")]
    [InlineData("kcp")]
    [InlineData("tcp")]
    public void A_port_without_a_server_ends_the_attempt_at_once(string name)
    {
        var transport = Add(name, Ports.FindFree());
        transport.Client.Connect("127.0.0.1");
        RunUntil(() => told.Count > 0);
        // Only the end of the attempt is told, with no "connected" before it. The second attempt
        // shows that the client can be used again.
        Assert.Equal(["client disconnected"], told);
        transport.Client.Connect("127.0.0.1");
        RunUntil(() => told.Count > 1);
    }

    [Theory]
    [InlineData("peer")]
    [InlineData("kcp")]
    public void A_server_that_is_gone_ends_the_connection_at_once_and_without_errors(string name)
    {
        var (client, server) = Connect(name);
        var errors = new List<string>();
        using var listening = Log.Listen(entry =>
        {
            if (entry.Message.Contains("Send failed"))
                errors.Add(entry.Message);
        });
        server.Stop();
        // With two messages in a frame, the second one is told that the first was refused.
        loop.Sending += () =>
        {
            // The first message can already end the connection, so it is checked again before the
            // second.
            for (var i = 0; i < 2 && client.IsConnected; i++)
                client.Send(-1, new byte[1100], Channel.Unreliable);
        };
        RunUntil(() => told.Contains("client disconnected"));
        Assert.Empty(errors);
    }

    [Fact]
    public void A_machine_without_IPv6_can_be_the_server()
    {
        var transport = (KcpTransport)Add("peer", Ports.FindFree());
        // Has to be set before the server starts and opens its socket. The address below must then
        // be plain IPv4, not one mapped into IPv6.
        transport.Config = transport.Config with { DualMode = false };
        transport.Server.Connected += id => told.Add(transport.Server.GetClientAddress(id));
        transport.Server.Start();
        transport.Client.Connect("127.0.0.1");
        RunUntil(() => told.Contains("127.0.0.1"));
    }

    [Fact]
    public void A_server_name_without_an_address_is_reported()
    {
        var client = Add("peer", Ports.FindFree()).Client;
        client.Failed += (_, code, text) => told.Add($"{code} {text}");
        // A host name cannot contain spaces, so the lookup fails. The reason has to be told before
        // the disconnect.
        client.Connect("no such host");
        RunUntil(() => told.Count > 1);
        Assert.Equal(["DnsResolve Failed to resolve host: no such host", "client disconnected"], told);
    }

    [Theory]
    [InlineData("peer")]
    [InlineData("kcp")]
    [InlineData("tcp")]
    public void A_client_that_disconnects_can_connect_again_at_once(string name)
    {
        var client = Connect(name).Client;
        client.Disconnect();
        client.Connect("127.0.0.1");
        // No frame runs between Disconnect and Connect. The first "server connected" is from the
        // helper, so only the second proves a new connection.
        RunUntil(() => client.IsConnected && told.Count(line => line == "server connected") == 2);
    }

    [Fact]
    public void A_listener_that_fails_over_tcp_ends_the_connection_of_the_message()
    {
        var (client, server) = Connect("tcp");
        server.Received += (_, _, _) => throw new FormatException("no such message");
        client.Send(-1, [1], Channel.Reliable);
        RunUntil(() => told.Contains("server disconnected") && told.Contains("client disconnected"));
    }

    [Fact]
    public void A_length_above_the_limit_ends_a_tcp_connection()
    {
        var transport = Add("tcp", Ports.FindFree());
        transport.Server.Start();
        using var stranger = new TcpClient("127.0.0.1", ((ZorvikTcpTransport)transport).Port);
        RunUntil(() => told.Contains("server connected"));
        Assert.Equal("127.0.0.1", transport.Server.GetClientAddress(1));
        // The length comes first, highest byte first: 64 * 256 + 1 = 16,385, one more than the
        // longest message of 16,384. Only one byte of content follows, so the server has to act on
        // the length alone.
        stranger.GetStream().Write([0, 0, 64, 1, 7]);
        RunUntil(() => told.Contains("server disconnected"));
    }

    /// <summary>
    /// xUnit creates and disposes an instance for each case, so no case sees the loop or the lines
    /// of another.
    /// </summary>
    public void Dispose() => loop.Dispose();

    private (ITransportClient Client, ITransportServer Server) Connect(string name)
    {
        var transport = Add(name, Ports.FindFree());
        transport.Server.Start();
        transport.Client.Connect("127.0.0.1");
        // Counts on told being empty before, so a test calls this once and adds its own listeners
        // afterwards.
        RunUntil(() => told.Count == 2);
        return (transport.Client, transport.Server);
    }

    private ITransport Add(string name, ushort port)
    {
        var place = new SceneObject(name, loop.Scene.Root);
        ITransport transport = name switch
        {
            "peer" => place.Add(new ZorvikKcpPeerTransport { Port = port }),
            "kcp" => place.Add(new ZorvikKcpTransport { Port = port }),
            _ => place.Add(new ZorvikTcpTransport { Port = port }),
        };
        foreach (var (end, role) in new (ITransportEnd, string)[] { (transport.Client, "client"), (transport.Server, "server") })
        {
            end.Connected += _ => told.Add($"{role} connected");
            end.Disconnected += _ => told.Add($"{role} disconnected");
        }
        return transport;
    }

    private void RunUntil(Func<bool> condition)
    {
        // Asks before the first frame, so a condition that already holds runs none. The pause
        // gives the sockets time between frames, and after 20 seconds the test fails with the
        // lines told so far.
        for (var watch = Stopwatch.StartNew(); !condition(); Thread.Sleep(1))
        {
            Assert.True(watch.Elapsed.TotalSeconds < 20, $"Nothing more happens after: {string.Join(", ", told)}");
            loop.RunFrame();
        }
    }
}
