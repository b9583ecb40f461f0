/*
 * Pins down the binary form of messages: their ids, the bytes of each type of field, and the round
 * trip of the whole message table. Field bytes are checked with a writer and a reader alone. The
 * round trip goes through two hubs on linked ends and fills each message by reflection, so a new
 * message type is covered as soon as it is in the table.
 */
using System.Reflection;
using System.Text.Json;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Tests.Messages;

/// <summary>The bytes that other clients rely on.</summary>
public sealed class MessageFormatTests
{
    private static readonly Guid Match = new("00112233-4455-6677-8899-aabbccddeeff");

    [Theory]
    [InlineData(typeof(AddZorvikClientMessage), 59122)]
    [InlineData(typeof(ZorvikClientAllJoinedMessage), 57525)]
    [InlineData(typeof(ZorvikClientErrorMessage), 22839)]
    [InlineData(typeof(ActionMessage), 11806)]
    [InlineData(typeof(ByteMessage), 16972)]
    public void An_id_comes_from_the_full_name(Type message, ushort id) => Assert.Same(message, MessageTypes.All[id]);

    [Fact]
    public void Two_messages_with_one_id_are_refused()
    {
        // Aa and BB carry the same name in their attribute, and the id comes from that name. The
        // message between them shows that the clash is found between types that are not
        // neighbours.
        var error = Assert.Throws<InvalidOperationException>(() => MessageTypes.ById([typeof(Aa), typeof(ActionMessage), typeof(BB)]));
        Assert.Contains("BB and Aa have the same message id", error.Message);
    }

    [Fact]
    public void Each_type_of_field_has_its_bytes()
    {
        // Numbers are little-endian and an enum takes four bytes. A text has a 16-bit prefix and a
        // byte array a 32-bit one, both holding length plus one so that 0 can mean null: "é" is
        // two bytes in UTF-8, hence 03 00. Other arrays store the plain count and use -1 for null.
        Has("01", true);
        Has("FE", (byte)254);
        Has("FE FF FF FF", -2);
        Has("FE FF FF FF", uint.MaxValue - 1);
        Has("FE FF FF FF FF FF FF FF", -2L);
        Has("02 00 00 00", Backend.GameMode.Spades);
        Has("33 22 11 00 55 44 77 66 88 99 AA BB CC DD EE FF", Match);
        Has<string?>("00 00", null);
        Has("01 00", "");
        Has("03 00 C3 A9", "é");
        Has<byte[]?>("00 00 00 00", null);
        Has<byte[]>("01 00 00 00", []);
        Has<byte[]>("03 00 00 00 07 08", [7, 8]);
        Has<uint[]?>("FF FF FF FF", null);
        Has<uint[]>("00 00 00 00", []);
        Has<int[]?[]>("02 00 00 00 00 00 00 00 FF FF FF FF", [[], null]);
        Has("01 07 00 00 00", new ZorvikClientAfkMessage(true, 7));
        Has("05 00 00 00 03 00 61 62", new ZorvikClientErrorMessage(5, "ab"));
        Has("", new ZorvikClientHighLatencyMessage());

        Assert.True(new MessageReader([2]).Read<bool>());

        static void Has<T>(string bytes, T value)
        {
            var writer = new MessageWriter();
            writer.Write(value);
            Assert.Equal(bytes, Hex.Of(writer.Written));
            Assert.Equal(value, new MessageReader(writer.Written).Read<T>());
        }
    }

    [Fact]
    public void A_text_that_the_other_end_left_out_is_empty_unless_it_may_be_null()
    {
        // The last two bytes are the prefix for null, but the field is not nullable.
        var read = new MessageReader(Hex.Read("05 00 00 00 00 00")).Read<ZorvikClientErrorMessage>();
        Assert.Equal("", read.ErrorMessage);
    }

    [Fact]
    public void Every_message_arrives_as_it_was_sent()
    {
        // The hubs must exist before Connect, because a link's events reach only those already
        // subscribed.
        var server = new Link();
        var client = new Link { Other = server };
        var (from, to) = (new MessageHub(client), new MessageHub(server));
        server.Connect(1);
        client.Connect(1);

        Assert.Equal(30, MessageTypes.All.Count);
        foreach (var type in MessageTypes.All.Values)
        {
            // The type is known only at run time, so the generic method has to be built by
            // reflection.
            GetType().GetMethod(nameof(Arrives), BindingFlags.Static | BindingFlags.NonPublic)!
                .MakeGenericMethod(type).Invoke(null, [from, to]);
        }
    }

    private static void Arrives<T>(MessageHub from, MessageHub to)
        where T : struct
    {
        var sent = (T)Sample(typeof(T));
        T? arrived = null;
        to.Register<T>((_, message) => arrived = message);
        from.Connections[1].Send(sent);
        from.Flush();
        // Compared as JSON, because records compare their array fields by reference. A message
        // that never arrived becomes "null" and fails here.
        Assert.Equal(JsonSerializer.Serialize(sent), JsonSerializer.Serialize(arrived));
    }

    /// <summary>A value whose fields all differ.</summary>
    private static object Sample(Type type, int number = 1) =>
        type == typeof(string) ? $"text {number}"
        : type == typeof(Guid) ? new Guid(number, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11)
        : type == typeof(bool) ? number % 2 == 0
        : type.IsEnum ? Enum.ToObject(type, number)
        : type.IsPrimitive ? Convert.ChangeType(number, type)
        : type.IsArray ? Items(type.GetElementType()!, number)
        : Activator.CreateInstance(
            type, [.. type.GetConstructors().Single().GetParameters().Select((field, i) => Sample(field.ParameterType, number + i))])!;

    /// <summary>
    /// The offset keeps items apart from neighbouring fields: an array field numbered 3 holds 103
    /// and 104. Bytes nested three arrays deep would pass 255 and make the conversion throw.
    /// </summary>
    private static Array Items(Type type, int number)
    {
        var items = Array.CreateInstance(type, 2);
        items.SetValue(Sample(type, number + 100), 0);
        items.SetValue(Sample(type, number + 101), 1);
        return items;
    }

    [Message("Test")]
    private readonly record struct Aa;

    [Message("Test")]
    private readonly record struct BB;
}
