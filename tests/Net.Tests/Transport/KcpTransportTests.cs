/*
 * Drives both KCP transports through the game loop over a BadNetwork, whose loss, delay and
 * doubling a test changes between steps. Connect adds a server and a client, starts them and steps
 * the loop until both ends know of the connection. Add writes the events of a transport to Told as
 * lines such as "server: disconnected", which tests clear and later compare in full, so an
 * unexpected event fails them too. Some tests also use network.Connect to send raw datagrams as a
 * stranger, or network.Sent to look at the bytes that went out.
 */
using System.Collections.Concurrent;
using System.Net;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Tests.Transport;

/// <summary>
/// Chooses what Add builds: Peer gives a ZorvikKcpPeerTransport, which also gets the budget, and
/// Connection gives a ZorvikKcpTransport.
/// </summary>
public enum Generation
{
    Peer,
    Connection,
}

/// <summary>A server and a client of either generation over a network within the test.</summary>
public sealed class KcpTransportTests : LoopTest
{
    private readonly BadNetwork network = new();
    private KcpTransport client = null!;
    private KcpTransport server = null!;

    /// <summary>
    /// With long.MaxValue there is practically no limit. Add hands over the object that is here at
    /// that moment, so a test that wants a smaller budget has to replace it before Connect.
    /// </summary>
    private Budget budget = new(long.MaxValue, TimeProvider.System);

    /// <summary>The id of the client's connection at the server.</summary>
    private int connection;

    [Theory]
    [InlineData(Generation.Peer)]
    [InlineData(Generation.Connection)]
    public void Messages_arrive_once_and_in_order_over_a_network_that_loses_a_third(Generation generation)
    {
        (network.Loss, network.Doubling, network.Delay) = (1 / 3.0, 0.1, 0.08);
        // Parts of the handshake get lost as well and have to be repeated, so the usual second may
        // not be enough.
        Connect(generation, atMostSeconds: 20);
        var sent = Enumerable.Range(0, 200).Select(i => $"{i}").ToArray();
        var (atServer, atClient) = (Listen(server.Server), Listen(client.Client));
        foreach (var text in sent)
        {
            client.Client.Send(-1, Bytes(text), Channel.Reliable);
            server.Server.Send(connection, Bytes(text), Channel.Reliable);
        }
        Loop.Step(60);
        Assert.Equal(sent, atServer);
        Assert.Equal(sent, atClient);

        // The notice of the disconnect has to get through, otherwise the server would not report
        // it within the one second below.
        network.Loss = 0;
        client.ClientDisconnect();
        Loop.Step(1);
        Assert.Equal(["client: connected", "client: disconnected", "server: connected", "server: disconnected"], Told.Order());
        Assert.Equal("", server.Server.GetClientAddress(connection));
    }

    [Theory]
    [InlineData(Generation.Peer)]
    [InlineData(Generation.Connection)]
    public void Silence_is_reported_as_away_and_then_as_a_timeout_again_and_again(Generation generation)
    {
        Connect(generation);
        // The test sends nothing for 30 seconds, far more than the 4 after which an end counts as
        // away, and still nobody may be reported.
        Loop.Step(30);
        Assert.DoesNotContain(Told, line => line.Contains("away"));
        Told.Clear();

        var cut = Clock.Time;
        foreach (var (name, end) in new[] { ("client", client), ("server", server) })
        {
            end.OnAfk += (_, away) => Told.Add($"{name}: {(away ? "away" : "back")} after {Clock.Time - cut:0}");
            end.OnTimedOut += (_, _, reason) => Told.Add($"{name}: {reason} after {Clock.Time - cut:0}");
        }
        network.Loss = 1;
        Loop.Step(21.5);
        foreach (var end in new[] { "client", "server" })
        {
            // The count starts again at each timeout: 10 + 4 = 14 and 10 + 10 = 20. The steps end
            // at 21.5, before the next report would be due at 24. The filter on "after" leaves out
            // the lines that Add writes.
            Assert.Equal(
                [$"{end}: away after 4", $"{end}: Timeout after 10", $"{end}: away after 14", $"{end}: Timeout after 20"],
                Told.Where(line => line.StartsWith(end) && line.Contains("after")));
        }

        Told.Clear();
        network.Loss = 0;
        Loop.Step(10);
        // A timeout is only reported. The connection stays until someone closes it, so it has to
        // survive the cut.
        Assert.DoesNotContain(Told, line => line.Contains("disconnected"));
    }

    [Fact]
    public void After_a_silent_connection_is_closed_nothing_more_is_reported()
    {
        Connect(Generation.Peer);
        // Closes the connection from within the report of the timeout. In 30 seconds a connection
        // that stayed open would report more of them.
        client.OnTimedOut += (_, _, _) => client.ClientDisconnect();
        network.Loss = 1;
        Told.Clear();
        Loop.Step(30);
        Assert.Equal(["client: disconnected"], Told.Where(line => line.StartsWith("client")));
        Assert.False(client.HasClientConnection());
    }

    [Fact]
    public void A_client_without_an_answer_reports_a_missing_handshake()
    {
        client = Add(Generation.Peer, "client");
        client.OnTimedOut += (id, identity, reason) => Told.Add($"{id} {identity?.UserId} {identity?.RoomId} {reason}");
        client.ClientConnect("127.0.0.1");
        Loop.Step(10.1);
        // The -1 is formatted in the same way as the id in the listener, so the texts agree even
        // in a culture with another minus sign. 42 and 7 come from the functions that Add sets.
        Assert.Equal($"{-1} 42 7 ServerDidNotReturnHandshake", Told[0]);
        Assert.True(client.HasClientConnection());
        client.DisconnectClientImmediate();
        Assert.Equal("client: disconnected", Told[^1]);
    }

    [Fact]
    public void A_new_attempt_to_connect_takes_the_place_of_one_without_an_answer()
    {
        client = Add(Generation.Peer, "client");
        server = Add(Generation.Peer, "server");
        server.Server.Start();
        // No server listens at 7778, so this attempt is still waiting when the next one starts.
        // The first one must end without a "disconnected" line.
        client.Client.Connect(new Uri("kcp://127.0.0.1:7778"));
        Loop.Step(1);
        client.ClientConnect("127.0.0.1");
        Loop.Step(1);
        Assert.Equal(["client: connected", "server: connected"], Told.Order());
    }

    [Fact]
    public void A_client_that_does_not_return_the_cookie_gets_only_the_answer_and_is_dropped()
    {
        Connect(Generation.Peer);
        // The first datagram on the network is the handshake of the client, as the server sends
        // only in answer.
        var handshake = network.Sent[0].Bytes;
        Told.Clear();
        network.Sent.Clear();

        var stranger = network.Connect(new IPEndPoint(IPAddress.IPv6Loopback, 7777), client.Config);
        stranger.Send(handshake, null!);
        Loop.Step(1);
        stranger.Send(handshake, null!);
        stranger.Send([2, 0, 0, 0, 0, 77], null!);
        Loop.Step(9.1);
        var answers = Received(stranger);
        // Two handshakes and one short datagram within 10.1 seconds bring three answers of at most
        // 63 bytes. Twenty seconds later nothing more has come, and Told is empty because the
        // server reported no connection.
        Assert.Equal(3, answers.Count);
        Assert.All(answers, answer => Assert.InRange(answer.Length, 34, 63));
        Loop.Step(20);
        Assert.Empty(Received(stranger));
        Assert.Empty(Told);

        List<byte[]> Received(IDatagrams at)
        {
            var (all, buffer) = (new List<byte[]>(), new byte[2000]);
            // The range makes a new array, so the next datagram can overwrite the buffer.
            while (at.TryReceive(buffer, new IPEndPoint(IPAddress.IPv6Any, 0).Serialize(), out var length))
                all.Add(buffer[..length]);
            return all;
        }
    }

    [Theory]
    [InlineData(Generation.Peer)]
    [InlineData(Generation.Connection)]
    public void A_flood_of_damaged_datagrams_does_not_disturb_other_connections(Generation generation)
    {
        Connect(generation);
        var random = new Random(3);
        // ToArray takes the samples before the flood, which would otherwise add its own damaged
        // datagrams to network.Sent.
        var samples = network.Sent.Select(sent => sent.Bytes).ToArray();
        var attacker = network.Connect(new IPEndPoint(IPAddress.IPv6Loopback, 7777), client.Config);
        for (var i = 0; i < 20_000; i++)
        {
            var damaged = (byte[])samples[random.Next(samples.Length)].Clone();
            for (var damage = random.Next(10); damage > 0; damage--)
                damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
            // The length runs from 0 to the whole datagram, and up to nine bytes are changed
            // before, so empty, cut and unharmed ones occur as well.
            attacker.Send(damaged.AsSpan(0, random.Next(damaged.Length + 1)), null!);
            if (i % 2000 == 0)
                Loop.Step();
        }
        var arrived = Listen(server.Server);
        // No step has run since i was 18,000, so 1,999 damaged datagrams went out before this
        // message.
        client.Client.Send(-1, Bytes("still there"), Channel.Reliable);
        Loop.Step(2);
        Assert.Equal(["still there"], arrived);
    }

    [Theory]
    [InlineData(Channel.Reliable)]
    [InlineData(Channel.Unreliable)]
    public void A_listener_that_fails_ends_only_the_connection_of_the_message(Channel channel)
    {
        Connect(Generation.Peer);
        var other = Add(Generation.Peer, "other");
        other.ClientConnect("127.0.0.1");
        Loop.Step(1);
        var arrived = Listen(server.Server);
        // Added after Listen, so the text is already in arrived when this throws. That is why "x"
        // appears in the list below.
        server.Server.Received += (_, data, _) => _ = data[0] == 'x' ? throw new FormatException("no x") : 0;
        Told.Clear();

        client.Client.Send(-1, Bytes("x"), channel);
        Loop.Step(0.1);
        other.Client.Send(-1, Bytes("y"), channel);
        Loop.Step(0.1);
        Assert.Equal(["server: Unexpected", "server: disconnected", "client: disconnected"], Told);
        Assert.Equal(["x", "y"], arrived);
    }

    [Fact]
    public void Two_clients_whose_addresses_have_the_same_hash_are_both_served()
    {
        // The first two clients have these ports.
        var byHash = new Dictionary<int, IPAddress>();
        // Looks for a number whose address at port 50001 has the hash of some address at port
        // 50000. If hashes spread evenly over 2^31 values, about one number in 21,500 meets one of
        // the 100,000 stored.
        for (var i = 0; i < 100_000; i++)
            byHash[HashOf(i, port: 50000)] = Place(i);
        var match = 0;
        while (!byHash.ContainsKey(HashOf(match, port: 50001)))
            match++;
        (network.Places[50000], network.Places[50001]) = (byHash[HashOf(match, port: 50001)], Place(match));

        // The places have to be set before this, as the client gets port 50000 here and the other
        // one 50001 below.
        Connect(Generation.Peer);
        var other = Add(Generation.Peer, "other");
        other.ClientConnect("127.0.0.1");
        Loop.Step(1);
        Assert.True(other.IsConnected());

        // The second one keeps its connection when the first has gone.
        client.ClientDisconnect();
        Loop.Step(1);
        Told.Clear();
        var arrived = Listen(server.Server);
        other.Client.Send(-1, Bytes("x"), Channel.Reliable);
        Loop.Step(1);
        Assert.Equal(["x"], arrived);
        Assert.Empty(Told);

        static IPAddress Place(int number) => new IPAddress(number).MapToIPv6();
        // The mask clears the sign, so hashes that differ only in the highest bit count as equal:
        // -1 becomes 2147483647.
        static int HashOf(int number, int port) => new IPEndPoint(Place(number), port).Serialize().GetHashCode() & int.MaxValue;
    }

    [Fact]
    public void A_flood_of_nonsense_hides_no_other_problems_from_the_log()
    {
        server = Add(Generation.Peer, "server");
        server.Server.Start();
        var written = new ConcurrentQueue<string>();
        // Kept in a variable because the same delegate has to be taken off again below. The queue
        // is a concurrent one since other threads may write to the log too.
        Action<LogEntry> write = entry => written.Enqueue(entry.Message);
        Log.Output += write;
        var stranger = network.Connect(new IPEndPoint(IPAddress.IPv6Loopback, 7777), server.Config);
        for (var i = 0; i < 100; i++)
            stranger.Send([1, 0, 0, 0, 0, 77], null!);
        // A different kind of nonsense after 100 equal ones. If they shared one limit on log
        // lines, this one would be missing.
        stranger.Send([9, 0, 0, 0, 0, 77], null!);
        Loop.Step();
        Log.Output -= write;
        Assert.Contains(written, line => line.Contains("invalid channel header: 9"));
    }

    /// <summary>A client that leaves out the first piece makes the server keep all others.</summary>
    [Fact]
    public void A_server_stores_no_more_for_a_client_than_the_longest_message()
    {
        Connect(Generation.Peer);
        client.Client.Send(-1, [1], Channel.Reliable);
        Loop.Step(0.1);
        var answer = network.Sent.Last(sent => sent.From == 7777).Bytes;
        // Each datagram of the server tells how many pieces it has room for.
        Assert.Equal(256, BitConverter.ToUInt16(answer, 11));
    }

    /// <summary>One device reads nothing, and another never sends the first piece of a message.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_device_for_which_too_much_waits_is_closed_and_its_memory_is_free_again(bool comesIn)
    {
        // Has to come before Connect, which hands the budget to both ends.
        budget = new Budget(200_000, TimeProvider.System);
        Connect(Generation.Peer);
        // The listener in Connect sets connection again for each client that arrives, so the id of
        // the first is kept here before the other one connects.
        var deaf = connection;
        var other = Add(Generation.Peer, "other");
        other.ClientConnect("127.0.0.1");
        Loop.Step(1);
        // Each of the two connections takes 20,000 from the start. At the end only the share of
        // the other client may be left.
        Assert.Equal(2 * 20_000, budget.Taken);
        Told.Clear();

        if (comesIn)
        {
            // The first of 250 pieces says that 249 follow.
            network.Loses = (_, datagram) => datagram.Length > 1000 && datagram[10] == 249;
            // Repeats of the first piece are lost as well, so the server has to keep the other
            // 249. With about 1170 bytes each they make some 291,000, above the budget of 200,000.
            client.Client.Send(-1, new byte[250 * 1170], Channel.Reliable);
        }
        else
        {
            // The port of the first client.
            network.Loses = (to, _) => to == 50000;
            // 200 messages of 1000 bytes are 200,000 on their own, and the 40,000 of the two
            // connections come on top.
            for (var i = 0; i < 200; i++)
                server.Server.Send(deaf, new byte[1000], Channel.Reliable);
        }
        Loop.Step(1);
        Assert.Contains("server: disconnected", Told);
        Assert.True(other.IsConnected());
        Assert.Equal(20_000, budget.Taken);
    }

    [Fact]
    public void More_data_than_the_connection_can_carry_is_thrown_away_and_reported()
    {
        Connect(Generation.Peer);
        Told.Clear();
        network.Loss = 1;
        client.OnChocked += id => Told.Add($"choked {id}");
        // Nothing is acknowledged while all is lost, so the messages pile up until the client
        // gives up on them. Both reports come once, and the queue is empty afterwards.
        for (var i = 0; i < 10_001; i++)
            client.Client.Send(-1, [1], Channel.Reliable);
        Loop.Step();
        Assert.Equal([$"choked {-1}", "client: Congestion"], Told);
        Assert.Equal(0, client.GetSendQueueCount());
    }

    [Theory]
    [InlineData(Generation.Peer, Channel.Reliable, 298449, "client: InvalidSend")]
    [InlineData(Generation.Peer, Channel.Unreliable, 1195, "")]
    [InlineData(Generation.Connection, Channel.Reliable, 1200, "client: InvalidSend")]
    public void One_byte_too_many_is_not_sent(Generation generation, Channel channel, int largest, string told)
    {
        Connect(generation);
        Told.Clear();
        var arrived = Listen(server.Server);
        Assert.Equal(largest, client.Client.GetLargestMessage(channel));
        // The message that is too long goes first. The one of the allowed length must still
        // arrive, so the refusal may not cost the connection. The last column shows that the
        // unreliable channel of Peer refuses without a report.
        client.Client.Send(-1, new byte[largest + 1], channel);
        client.Client.Send(-1, Bytes(new string('x', largest)), channel);
        Loop.Step(1);
        Assert.Equal([new string('x', largest)], arrived);
        Assert.Equal(told, string.Concat(Told));
    }

    [Fact]
    public void The_older_generation_introduces_itself_with_21_bytes()
    {
        Connect(Generation.Connection);
        // Skips the KCP header of 24 bytes. What follows is one byte of 0, four of the client id,
        // eight of the user id and eight of the room id, lowest byte first: 1 + 4 + 8 + 8 = 21.
        var handshake = network.Sent[0].Bytes[24..];
        Assert.Equal([0], handshake[..1]);
        Assert.Equal([42, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0, 0, 0, 0, 0], handshake[5..]);

        server.OnTimedOut += (_, identity, _) => Told.Add(identity!.ToString());
        network.Loss = 1;
        Loop.Step(10.1);
        Assert.Contains($"[clientId: {BitConverter.ToInt32(handshake, 1)}, userId: 42, roomId: 7]", Told);
    }

    [Fact]
    public void The_debug_panel_can_be_shown_and_hidden_again()
    {
        client = Add(Generation.Connection, "client");
        var helper = new NetworkDebugHelper(client.Object.Add(new MatchNetworkManager(client)));
        // The panel starts hidden, so the first toggle shows it.
        foreach (var shown in new[] { true, false, true })
        {
            helper.ToggleRuleDebugConsole();
            Loop.Step();
            Assert.Equal(shown, client.DebugGUI);
        }
    }

    [Fact]
    public void Only_addresses_of_its_own_kind_are_accepted()
    {
        client = Add(Generation.Peer, "client");
        var error = Assert.Throws<ArgumentException>(() => client.Client.Connect(new Uri("udp://127.0.0.1:7777")));
        // Compares only the start, as ArgumentException can append the name of the parameter to
        // its message.
        Assert.StartsWith("Invalid url udp://127.0.0.1:7777/, use kcp://host:port instead", error.Message);
        Assert.False(client.HasClientConnection());
    }

    private static byte[] Bytes(string text) => System.Text.Encoding.ASCII.GetBytes(text);

    /// <summary>
    /// Returns the list at once and fills it while the loop runs. The text is made within the
    /// event, so data is not needed afterwards.
    /// </summary>
    private static List<string> Listen(IConnections end)
    {
        var heard = new List<string>();
        end.Received += (_, data, _) => heard.Add(System.Text.Encoding.ASCII.GetString(data));
        return heard;
    }

    private void Connect(Generation generation, double atMostSeconds = 1)
    {
        server = Add(generation, "server");
        client = Add(generation, "client");
        server.Server.Connected += id => connection = id;
        server.Server.Start();
        client.ClientConnect("127.0.0.1");
        // The two ends learn of the connection at different times, so both are asked. A connection
        // of 0 means that the server has not reported one yet.
        for (var end = Clock.Time + atMostSeconds; Clock.Time < end && !(client.IsConnected() && connection != 0);)
            Loop.Step();
        Assert.True(client.IsConnected());
        Assert.NotEqual(0, connection);
    }

    private KcpTransport Add(Generation generation, string name)
    {
        KcpTransport transport = generation == Generation.Peer
            ? new ZorvikKcpPeerTransport { Network = network, Budget = budget, FindUserId = () => 42, FindRoomId = () => 7 }
            : new ZorvikKcpTransport { Network = network, FindUserId = () => 42, FindRoomId = () => 7 };
        // The transport has to be in the scene for the loop to run it.
        new SceneObject(name, Loop.Scene.Root).Add(transport);
        foreach (var end in new ITransportEnd[] { transport.Client, transport.Server })
        {
            end.Connected += _ => Told.Add($"{name}: connected");
            end.Disconnected += _ => Told.Add($"{name}: disconnected");
            end.Failed += (_, code, _) => Told.Add($"{name}: {code}");
        }
        return transport;
    }
}
