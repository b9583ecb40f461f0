/*
 * Drives a message hub through a link in memory and checks how it batches, splits, refuses and
 * times messages. Bytes given to the link's Receive go to the hub's handlers, which write to Told;
 * what the hub sends stays in the link's Sent unless another link is attached. Send only queues,
 * so a test must call Flush before it looks at the output. Logged holds the lines that the hub
 * logs on this thread.
 */
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Tests.Messages;

public sealed class MessageHubTests : LoopTest
{
    /// <summary>A correct message: player 7 is away.</summary>
    private static readonly byte[] Away = Hex.Read("01 07 00 00 00 99 12 01 07 00 00 00");

    private static readonly Guid Match = new("00112233-4455-6677-8899-aabbccddeeff");

    private readonly Link server = new();
    private readonly MessageHub hub;

    public MessageHubTests()
    {
        // The hub is created before Connect is called below; otherwise it would miss the event and
        // have no connections 1 and 2.
        hub = new MessageHub(server);
        hub.Disconnected += connection => Told.Add($"{connection.Id} is gone");
        hub.Register<ZorvikClientAfkMessage>((from, message) => Told.Add($"{from.Id} says {message.AfkClientID}"));
        hub.Register<ZorvikClientErrorMessage>((from, message) => Told.Add($"{from.Id} says {message.ErrorMessage}"));
        hub.Register<AddZorvikClientMessage>((from, _) => Told.Add($"{from.Id} joins"));
        server.Connect(1);
        server.Connect(2);
    }

    [Fact]
    public void A_frame_sends_its_messages_together_each_after_its_length()
    {
        var connection = hub.Connections[1];
        connection.Send(new ZorvikClientErrorMessage(5, "ab"));
        connection.Send(new ZorvikClientAfkMessage(true, 7));
        // Send has only queued both messages. The first Flush sends them as one frame and the
        // second finds nothing left, which is why a single frame is expected.
        Assert.Empty(server.Sent);

        hub.Flush();
        hub.Flush();
        // After the mark 01, each message follows its length. The first is 0A, or 10: two bytes of
        // id, four of number, two of text prefix and two of text. The second is 7: two of id, one
        // of bool and four of number.
        Assert.Equal("01 0A 00 00 00 37 59 05 00 00 00 03 00 61 62 07 00 00 00 99 12 01 07 00 00 00", Hex.Of(Assert.Single(server.Sent)));
    }

    /// <summary>The widest transport, one for short messages only, and one that is far too narrow.</summary>
    [Theory]
    [InlineData(298449, 1195, 4)]
    [InlineData(1200, 1200, 6)]
    [InlineData(8, 8, 554)]
    public void Long_messages_are_sent_alone_and_arrive_whole_over_any_transport(int largest, int threshold, int pieces)
    {
        // With its length, id, Guid and array prefix a message takes 26 bytes more than its
        // content. At a threshold of 1195, 5 and 600 share a frame (1 + 31 + 626 = 658), the next
        // 600 would make it 1284 and starts another, 2487 goes alone, and 3 and 4 share the last:
        // four frames. At 8 bytes a piece carries 7 after its mark, so the messages need 5 + 90 +
        // 90 + 359 + 5 + 5 = 554.
        var client = new Link { LargestMessage = largest, Threshold = threshold };
        var sender = new MessageHub(client);
        client.Connect(1);
        var sizes = new List<int>();
        var receiver = new Link { LargestMessage = largest };
        new MessageHub(receiver).Register<ByteMessage>((_, message) =>
        {
            // The pattern depends on the position, so lost or swapped pieces show up even when the
            // length is right.
            Assert.Equal(Bytes(message.Bytes.Length), message.Bytes);
            sizes.Add(message.Bytes.Length);
        });

        foreach (var size in new[] { 5, 600, 600, 2487, 3, 4 })
            sender.Connections[1].Send(new ByteMessage(Match, Bytes(size)));
        sender.Flush();
        // The client has no other end, so its pieces were kept and are replayed here in the order
        // in which they were sent.
        receiver.Connect(1);
        foreach (var piece in client.Sent)
            receiver.Receive(1, piece);

        Assert.Equal([5, 600, 600, 2487, 3, 4], sizes);
        Assert.Equal(pieces, client.Sent.Count);
        // At least two bytes: a mark with nothing behind it would make no progress.
        Assert.All(client.Sent, piece => Assert.InRange(piece.Length, 2, largest));

        static byte[] Bytes(int count) => [.. Enumerable.Range(0, count).Select(i => (byte)i)];
    }

    /// <summary>
    /// Each case breaks one step of reading: mark, length, id, fields, and at last the counts that
    /// claim far more than the message holds. A text prefix of FF FF claims 65534 bytes where none
    /// follow.
    /// </summary>
    [Theory]
    [InlineData("", "nothing at all")]
    [InlineData("00 02 00 00 00 37 59", "an unknown mark")]
    [InlineData("01 02 00", "half a length")]
    [InlineData("01 00 00 00 00", "a message without an id")]
    [InlineData("01 FF FF FF FF 37 59", "a length beyond the end")]
    [InlineData("01 02 00 00 00 01 00", "an unknown id")]
    [InlineData("01 06 00 00 00 37 59 05 00 00 00", "a message that ends before its text")]
    [InlineData("01 08 00 00 00 37 59 05 00 00 00 FF FF", "a text longer than the message")]
    [InlineData("01 0A 00 00 00 37 59 05 00 00 00 03 00 C3 28", "a text that is not in UTF-8")]
    [InlineData("01 16 00 00 00 4C 42 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 FF FF FF FF", "bytes of 4 GB")]
    [InlineData(
        "01 1D 00 00 00 B5 E0 01 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00", "a list of 16777216 rules")]
    public void A_message_that_cannot_be_read_ends_its_connection_with_one_line_in_the_log(string bytes, string what)
    {
        // A handler's exception would only be logged by the hub, so reaching this one shows up
        // below: connection 1 would not be gone.
        hub.Register<ByteMessage>((_, _) => Assert.Fail(what));
        hub.Register<ZorvikClientAllJoinedMessage>((_, _) => Assert.Fail(what));
        // The bound on memory proves that a claimed count is checked against the bytes present
        // before an array of that size is made.
        var before = GC.GetAllocatedBytesForCurrentThread();
        server.Receive(1, Hex.Read(bytes));
        // Some of it is what .NET allocates once.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1_000_000);
        // Connection 1 is closed by now, so its correct message is ignored, while connection 2
        // goes on undisturbed.
        server.Receive(1, Away);
        server.Receive(2, Away);

        Assert.Equal(["1 is gone", "2 says 7"], Told);
        Assert.StartsWith("Connection 1 is closed, because it sent what cannot be read: ", Assert.Single(Logged));
    }

    /// <summary>A transport that carries the longest message whole needs no parts. A stranger could fill the memory with them.</summary>
    [Theory]
    [InlineData(1200, 299)]
    [InlineData(298449, 1)]
    public void A_message_that_never_ends_is_cut_off(int largest, int parts)
    {
        // Each part brings 999 bytes after its mark. 298 parts make 297702 bytes, and the 299th
        // makes 298701, which is more than the 298449 of the longest message. In the wide case the
        // very first part is refused.
        var narrow = new Link { LargestMessage = largest };
        new MessageHub(narrow).Disconnected += _ => Told.Add("gone");
        narrow.Connect(1);
        var part = new byte[1000];
        part[0] = 2;
        for (var i = 1; i < parts; i++)
            narrow.Receive(1, part);
        Assert.Empty(Told);
        narrow.Receive(1, part);
        Assert.Equal(["gone"], Told);
    }

    [Fact]
    public void Only_moves_of_devices_may_be_long()
    {
        var (client, gate) = (new Link(), new Link());
        // Only the hub made with isServer limits its senders this way. ByteMessage is exempt,
        // while the limit for a chat message lies between 3900 and 4000 letters plus its other
        // fields.
        var (device, strict) = (new MessageHub(client), new MessageHub(gate, isServer: true));
        strict.Disconnected += _ => Told.Add("gone");
        strict.Register<ByteMessage>((_, move) => Told.Add($"a move of {move.Bytes.Length}"));
        strict.Register<ZorvikPublicChatMessage>((_, chat) => Told.Add($"{chat.Message.Length} letters"));
        client.Other = gate;
        client.Connect(1);
        gate.Connect(1);
        device.Connections[1].Send(new ByteMessage(Match, new byte[100_000]));
        device.Connections[1].Send(new ZorvikPublicChatMessage(Match, 7, new string('x', 3900)));
        device.Connections[1].Send(new ZorvikPublicChatMessage(Match, 7, new string('x', 4000)));
        device.Flush();
        Assert.Equal(["a move of 100000", "3900 letters", "gone"], Told);
    }

    [Fact]
    public void A_handler_that_fails_ends_a_connection_only_over_what_it_could_not_read()
    {
        // Registering again replaces the handler from the constructor, so Told stays empty. This
        // exception is the handler's own failure: it is logged and the connection lives on.
        // EndOfStreamException below counts as unreadable input and closes it.
        hub.Register<ZorvikClientAfkMessage>((_, _) => throw new KeyNotFoundException("no such room"));
        server.Receive(1, Away);
        Assert.Empty(Told);
        Assert.Contains("no such room", Assert.Single(Logged));

        hub.Register<ZorvikClientAfkMessage>((_, _) => throw new EndOfStreamException("half a state"));
        server.Receive(1, Away);
        Assert.Equal(["1 is gone"], Told);
        Assert.Contains("half a state", Logged[1]);
    }

    [Fact]
    public void A_message_that_cannot_be_written_fails_where_it_is_sent_and_harms_no_other()
    {
        var connection = hub.Connections[1];
        connection.Send(new ZorvikClientAfkMessage(true, 7));
        // A lone surrogate has no form in UTF-8. The next text has 65535 bytes, and one more for
        // the prefix does not fit in 16 bits. The last message passes the transport's limit once
        // its other fields are added.
        Assert.ThrowsAny<ArgumentException>(() => connection.Send(new ZorvikClientErrorMessage(5, "\ud800")));
        Assert.ThrowsAny<ArgumentException>(() => connection.Send(new ZorvikClientErrorMessage(5, new string('a', 65535))));
        Assert.ThrowsAny<ArgumentException>(() => connection.Send(new ByteMessage(Match, new byte[298449])));
        hub.Flush();
        // A failed Send leaves no half-written bytes in the batch, so the earlier message goes out
        // exactly as it was.
        Assert.Equal(Away, Assert.Single(server.Sent));
    }

    [Fact]
    public void The_last_messages_are_sent_before_the_connection_closes_and_none_are_received_after_it()
    {
        hub.Register<ZorvikClientAfkMessage>((from, _) =>
        {
            from.Send(new ZorvikClientAfkMessage(true, 7));
            from.Disconnect();
            from.Send(new ZorvikClientAfkMessage(true, 8));
        });
        // Away[1..] drops the mark, which makes one frame of two messages. The handler closes the
        // connection at the first, so the second is not handled; a second run would have sent
        // another reply. The 7 was queued before Disconnect and still leaves, the 8 came after it
        // and is dropped.
        server.Receive(1, [.. Away, .. Away[1..]]);
        hub.Flush();
        Assert.Equal(["1 is gone"], Told);
        Assert.Equal(Away, Assert.Single(server.Sent));
    }

    [Fact]
    public void Messages_leave_no_garbage()
    {
        var client = new Link { Other = server };
        var sender = new MessageHub(client);
        client.Connect(1);
        var connection = sender.Connections[1];
        var heard = 0u;
        hub.Register<ZorvikClientAfkMessage>((_, message) => heard += message.AfkClientID);
        // Warms up first, so that buffers have grown and code is compiled before anything is
        // measured.
        Send(1000);
        // The runtime may compile a method anew and allocate memory for that, but not in each measurement.
        Assert.Contains(0, Enumerable.Range(0, 5).Select(_ => Measure()).ToList());
        // 1000 from the warm-up and 5 times 10000 from the measurements. ToList makes all five
        // run; without it the search would stop at the first zero and the sum would vary.
        Assert.Equal(51_000u, heard);

        long Measure()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            Send(10_000);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }

        void Send(int count)
        {
            for (var i = 0; i < count; i++)
                connection.Send(new ZorvikClientAfkMessage(true, 1));
            sender.Flush();
        }
    }

    [Fact]
    public void A_ping_measures_the_way_there_and_back()
    {
        var client = new Link { Other = server };
        var sender = new MessageHub(client);
        client.Connect(1);
        server.Other = client;

        // Time counts from this call, not from the flush: 0.1 seconds until the ping leaves and
        // 0.05 until the answer does make 150 milliseconds. Both hubs must flush, and both links
        // must have another end.
        sender.Connections[1].Ping();
        Loop.Step(0.1);
        sender.Flush();
        Loop.Step(0.05);
        hub.Flush();
        Assert.Equal(150, sender.Connections[1].RoundTripTime);
    }
}
