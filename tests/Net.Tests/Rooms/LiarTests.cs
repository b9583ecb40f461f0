/*
 * Lets one connection, the liar, send the server whatever it likes, while ann, bob and olga use
 * ordinary devices. The constructor seats ann, the liar and bob in Match and olga in OtherMatch,
 * then empties what they have heard. The liar has a bare MessageHub in place of a network manager,
 * so that nothing on its side holds back a forged message. Answers to it land in Told, and what
 * the others notice lands in their Heard. Connect has to come before Tell, which looks up the open
 * connection.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Tests.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>A device with a changed app, in one room or in none, while others play.</summary>
public sealed class LiarTests : RoomsTest
{
    private static readonly Guid OtherMatch = Guid.NewGuid();

    private readonly Device ann;
    private readonly Device bob;
    private readonly Device other;
    private readonly ZorvikKcpPeerTransport transport;
    private readonly MessageHub liar;

    public LiarTests()
    {
        Server.Network.StartAsServer();
        ann = Join(Wish("ann", isHost: true, bots: 1));
        other = Join(Wish("olga", isHost: true, bots: 3, match: OtherMatch));
        transport = new SceneObject("liar", Loop.Scene.Root).Add(new ZorvikKcpPeerTransport { Port = Server.Transport.Port });
        liar = new MessageHub(transport.Client);
        // The liar has no network manager, so its hub must be flushed from the loop's Sending
        // event, or its messages would stay queued.
        Loop.Sending += liar.Flush;
        liar.Register<ZorvikClientErrorMessage>((_, error) => Told.Add($"error {error.ErrorCode}"));
        liar.Register<ActionMessage>((_, action) => Told.Add(action.Message));
        Connect();
        Tell(AddZorvikClientMessage.Of(Wish("liar")));
        bob = Join(Wish("bob"));
        // Runs past the announcement that all have joined, so that the Hear calls below clear it
        // and each test starts with empty lists.
        Loop.Step(1.1);
        foreach (var device in new[] { ann, bob, other, Server })
            Hear(device);
    }

    [Fact]
    public void A_device_can_not_speak_for_another_player_or_in_another_match()
    {
        // The forged messages depend on these ids. The liar's own is checked first, because a
        // wrong one would make the later silence prove nothing.
        const uint Liar = 7, Ann = 1, Olga = 3;
        Assert.Equal(Liar, Server.Match!.ClientsConnectedData.UserIds.Single(player => player.Value == "liar").Key);
        // Pauses aren't written to Heard by default. Listening for both matches on each device
        // makes a forged pause show up in the Assert.Empty below.
        foreach (var device in new[] { ann, bob, other, Server })
        {
            foreach (var match in new[] { Match, OtherMatch })
                device.Network.AddGamePausedListener(match, (user, isPaused) => device.Heard.Add($"{user} pauses {isPaused}"));
        }

        Tell(new ZorvikClientDisconnectMessage("ann", Match, "", Ann, [1, 1, 0, 0, 0, 1]));
        Tell(new ZorvikClientDisconnectMessage("olga", OtherMatch, "", Olga, null));
        Tell(new ZorvikClientPausedGameMessage("ann", Match, true));
        Tell(new ZorvikClientPausedGameMessage("liar", Match, true));
        Tell(new ZorvikClientPausedGameMessage("olga", OtherMatch, true));
        Tell(new ZorvikPublicChatMessage(Match, Ann, "I am Ann"));
        Tell(new ZorvikPublicChatMessage(OtherMatch, Liar, "I am here, too"));
        Tell(new ZorvikPublicChatMessage(Match, Liar, new string('x', 3000)));
        Tell(new SpawnMessage(Ann, true, [1, 2]));
        Tell(new ZorvikClientAllJoinedMessage(default, Match, [], true, [Liar]));
        Tell(AddZorvikClientMessage.Of(Wish("liar", match: Guid.NewGuid())));
        Loop.Step(0.1);
        foreach (var device in new[] { ann, bob, other, Server })
            Assert.Empty(device.Heard);
        // Eleven messages have brought a single answer in all, and no other device has noticed any
        // of them.
        Assert.Equal(["error 4"], Told);

        // An honest message over the same connection still arrives, so the silence before came
        // from refusals and not from a broken link.
        Tell(new ZorvikPublicChatMessage(Match, Liar, "I give up"));
        Loop.Step(0.1);
        Assert.Equal(["7 says I give up"], ann.Heard);
        Assert.Empty(other.Heard);
    }

    [Fact]
    public void A_device_can_not_flood_the_table()
    {
        // Each Tell takes 0.05 seconds, so 600 messages take 30 seconds. Of all these, ann may
        // hear between 5 and 20 lines.
        for (var i = 0; i < 200; i++)
        {
            Tell(new ZorvikPublicChatMessage(Match, 7, "emote.laugh"));
            Tell(new ZorvikClientDisconnectMessage("liar", Match, "", 7, new byte[3000]));
            Tell(default(ZorvikClientHighLatencyMessage));
        }
        Assert.InRange(Hear(ann).Length, 5, 20);

        // Ten quiet seconds are enough for the next message to pass. It also shows that the liar
        // still has its seat, although it announced its own departure 200 times.
        Loop.Step(10);
        Tell(new ZorvikPublicChatMessage(Match, 7, "emote.sorry"));
        Assert.Equal(["7 says emote.sorry"], Hear(ann));
    }

    [Fact]
    public void A_device_can_not_flood_the_log()
    {
        Assert.InRange(CountLinesAbout(200), 1, 15);
        // A quiet minute comes first, so that the zero below is due to the missing seat and not to
        // the 200 reports just made.
        Loop.Step(60);
        // Without a seat there is nothing to report.
        transport.Client.Disconnect();
        Loop.Step(0.1);
        Connect();
        Assert.Equal(0, CountLinesAbout(10));
        Tell(AddZorvikClientMessage.Of(Wish(new string('x', 1000), game: GameMode.DEFAULT)));
        // The name alone has 1000 characters, so a line of at most 300 shows that it was
        // shortened. Assert.Single also demands that there is just one such line.
        Assert.InRange(Assert.Single(Logged, line => line.Contains("xxx")).Length, 100, 300);

        int CountLinesAbout(int reports)
        {
            Logged.Clear();
            for (var i = 0; i < reports; i++)
                Tell(new ZorvikClientErrorMessage(9, "All is lost"));
            return Logged.Count(line => line.StartsWith("Client error!"));
        }
    }

    [Fact]
    public void Damaged_messages_harm_only_their_sender()
    {
        // The fixed seed picks the same samples and the same damage in each run.
        var random = new Random(3);
        var samples = Samples();
        for (var attempt = 0; attempt < 1000; attempt++)
        {
            Connect();
            // The bytes go straight to the transport, because the hub would only write well-formed
            // messages.
            for (var i = 0; i < 100; i++)
                transport.Client.Send(ITransportClient.Connection, Damage(samples[random.Next(samples.Length)], random), Channel.Reliable);
            Loop.Step(3 / 60.0);
            transport.Client.Disconnect();
        }
        Loop.Step(1);

        // The liar's seat is lost with the first disconnect. Nothing else may reach ann in 1000
        // connections with 100 damaged messages each.
        Assert.Equal(["7 is gone"], Hear(ann));
        Assert.Empty(other.Heard);
        other.Network.SendChatMessage("What a nice game");
        Loop.Step(0.1);
        Assert.Equal(["3 says What a nice game"], Hear(other));
        Assert.DoesNotContain(Logged, line => line.Contains("Exception:", StringComparison.Ordinal));
        Assert.Equal(2, Server.Network.Rooms.Count);
    }

    private static byte[] Damage(byte[] message, Random random)
    {
        // One message in four is cut to between 2 and Length - 1 bytes, so 40 bytes become 2 to
        // 39. The range makes a copy in either case, which keeps the sample intact for the next
        // attempt.
        var damaged = message[..(random.Next(4) == 0 ? random.Next(2, message.Length) : message.Length)];
        // Writes one to three bytes with values from 1 to 255. A write can hit the same place
        // twice or repeat the old value, so now and then a message stays correct.
        for (var i = random.Next(1, 4); i > 0; i--)
            damaged[random.Next(damaged.Length)] = (byte)random.Next(1, 256);
        return damaged;
    }

    /// <summary>Correct messages, in bytes.</summary>
    private byte[][] Samples()
    {
        var link = new Link();
        var hub = new MessageHub(link);
        link.Connect(1);
        Add(AddZorvikClientMessage.Of(Wish("eve", bots: 2)));
        Add(AddZorvikClientMessage.Of(Wish("eve", isHost: true, match: OtherMatch)));
        Add(new ZorvikClientDisconnectMessage("olga", OtherMatch, "", 3, [1, 3, 0, 0, 0, 1]));
        Add(new ZorvikPublicChatMessage(OtherMatch, 3, "boo"));
        Add(new ByteMessage(OtherMatch, [6, 4, 0, 0, 0]));
        Add(default(ZorvikClientHighLatencyMessage));
        return [.. link.Sent];

        void Add<T>(T message)
            where T : struct
        {
            // Flushing after each message keeps it apart from the next, so that each sample can be
            // damaged on its own.
            hub.Connections[1].Send(message);
            hub.Flush();
        }
    }

    private void Connect()
    {
        transport.Client.Connect("127.0.0.1");
        // Gives up after 100 steps without an error. If the hub already lists a connection, it
        // doesn't wait at all.
        for (var i = 0; i < 100 && liar.Connections.Count == 0; i++)
            Loop.Step();
    }

    private void Tell<T>(T message)
        where T : struct
    {
        liar.Connections[ITransportClient.Connection].Send(message);
        Loop.Step(0.05);
    }
}
