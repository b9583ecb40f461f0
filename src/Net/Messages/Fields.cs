/*
 * Turns message values into bytes and back with a pair of delegates per type, one to write and one
 * to read. The static constructor of Field<T> asks Fields.Of for its pair once and keeps it.
 * Fields.Of looks in a table of simple types first, then handles arrays by their element type, and
 * builds enumerations and records from expression trees that it compiles. Arrays and records hand
 * their parts back to the writer and the reader, so encodings nest. Both halves of a pair must
 * take the same bytes in the same order.
 */
using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using static System.Linq.Expressions.Expression;

namespace Tavorin.Zorvik.Net.Messages;

internal delegate T FieldReader<out T>(ref MessageReader reader);

/// <summary>Writes and reads the values of one type.</summary>
internal static class Field<T>
{
    public static readonly Action<MessageWriter, T> Write;
    public static readonly FieldReader<T> Read;

    /// <summary>
    /// The cast unboxes a tuple, so the pair must have been made for exactly T. If Of throws, the
    /// runtime keeps the failure and Field&lt;T&gt; stays unusable.
    /// </summary>
    static Field() => (Write, Read) = ((Action<MessageWriter, T>, FieldReader<T>))Fields.Of(typeof(T));
}

/// <summary>
/// The encodings of all types that a message can have as fields. Numbers are little-endian. A record is written field by
/// field, in the order of its constructor.
/// </summary>
internal static class Fields
{
    private static readonly UTF8Encoding StrictUtf8 = new(encoderShouldEmitUTF8Identifier: false, throwOnInvalidBytes: true);

    private static readonly Dictionary<Type, object> Simple = new()
    {
        [typeof(bool)] = Pair((writer, value) => writer.Take(1)[0] = value ? (byte)1 : (byte)0, (ref reader) => reader.Take(1)[0] != 0),
        [typeof(byte)] = Number<byte>(),
        [typeof(ushort)] = Number<ushort>(),
        [typeof(int)] = Number<int>(),
        [typeof(uint)] = Number<uint>(),
        [typeof(long)] = Number<long>(),
        [typeof(ulong)] = Number<ulong>(),
        [typeof(Guid)] = Pair((writer, value) => value.TryWriteBytes(writer.Take(16)), (ref reader) => new Guid(reader.Take(16))),
        [typeof(string)] = Pair<string?>(WriteText, ReadText),
        [typeof(byte[])] = Pair<byte[]?>(WriteBytes, ReadBytes),
    };

    /// <summary>
    /// The table comes before the test for arrays, so byte[] is copied as one block and not item by
    /// item.
    /// </summary>
    public static object Of(Type type) =>
        Simple.TryGetValue(type, out var known) ? known
        : !type.IsArray ? Composed(type)
        : typeof(Fields).GetMethod(nameof(Array), BindingFlags.NonPublic | BindingFlags.Static)!
            .MakeGenericMethod(type.GetElementType()!).Invoke(null, null)!;

    private static object Pair<T>(Action<MessageWriter, T> write, FieldReader<T> read) => (write, read);

    private static object Number<T>()
        where T : IBinaryInteger<T>, IMinMaxValue<T>
    {
        var size = Unsafe.SizeOf<T>();
        // Only unsigned types have zero as their minimum. Reading must know this to treat the top
        // bit as a sign: four bytes FF are -1 as an int, but 4294967295 as a uint.
        var isUnsigned = T.IsZero(T.MinValue);
        return Pair(
            (writer, value) => value.TryWriteLittleEndian(writer.Take(size), out _),
            (ref reader) => T.ReadLittleEndian(reader.Take((uint)size), isUnsigned));
    }

    /// <summary>The length comes before the text, with one added to it, because 0 means null.</summary>
    private static void WriteText(MessageWriter writer, string? text)
    {
        var length = text is null ? -1 : StrictUtf8.GetByteCount(text);
        // With 65535 bytes, the length plus one would wrap to 0 and be read as null, so 65534 is
        // the most.
        if (length >= ushort.MaxValue)
            throw new ArgumentException($"A text in a message has at most {ushort.MaxValue - 1} bytes, not {length}.");
        // Null gives 0, an empty text 1, and a text of two bytes 3.
        writer.Write((ushort)(length + 1));
        if (length > 0)
            StrictUtf8.GetBytes(text, writer.Take(length));
    }

    private static string? ReadText(ref MessageReader reader)
    {
        var length = reader.Read<ushort>();
        if (length == 0)
            return null;
        try
        {
            return StrictUtf8.GetString(reader.Take(length - 1u));
        }
        catch (DecoderFallbackException error)
        {
            throw new InvalidDataException("A text is not in UTF-8.", error);
        }
    }

    private static void WriteBytes(MessageWriter writer, byte[]? bytes)
    {
        writer.Write(bytes is null ? 0u : (uint)bytes.Length + 1);
        // A null array counts as an empty span here, so nothing is copied.
        bytes.CopyTo(writer.Take(bytes?.Length ?? 0));
    }

    private static byte[]? ReadBytes(ref MessageReader reader)
    {
        var length = reader.Read<uint>();
        // The copy keeps the result independent of the reader's buffer.
        return length == 0 ? null : reader.Take(length - 1).ToArray();
    }

    private static object Array<T>() => Pair<T[]?>(WriteArray, ReadArray<T>);

    private static void WriteArray<T>(MessageWriter writer, T[]? items)
    {
        // Unlike texts and bytes, a list stores its plain count, with -1 for null.
        writer.Write(items?.Length ?? -1);
        foreach (var item in items ?? [])
            writer.Write(item);
    }

    private static T[]? ReadArray<T>(ref MessageReader reader)
    {
        var count = reader.Read<int>();
        if (count < 0)
            return null;
        // This relies on each item taking at least one byte.
        if (count > reader.Left.Length)
            throw new InvalidDataException($"{reader.Left.Length} bytes cannot hold a list of {count}.");
        // The list grows only with the items that are read, so a wrong count reserves no memory.
        var items = new List<T>();
        while (items.Count < count)
            items.Add(reader.Read<T>());
        return [.. items];
    }

    /// <summary>Makes the encoding of an enumeration, which is its number, or of a record.</summary>
    private static object Composed(Type type)
    {
        var writer = Parameter(typeof(MessageWriter));
        var value = Parameter(type);
        // The reader is passed by reference, so that what one field consumes is gone for the next.
        var reader = Parameter(typeof(MessageReader).MakeByRefType());
        Expression write, read;
        if (type.IsEnum)
        {
            write = Write(Enum.GetUnderlyingType(type), value);
            // The number isn't checked against the defined values, so whoever handles the message
            // must expect unknown ones.
            read = Convert(Read(Enum.GetUnderlyingType(type)), type);
        }
        else
        {
            // A record needs exactly one public constructor, and a property named like each
            // parameter. Reordering the parameters changes the bytes, so both ends must agree on
            // them.
            var constructor = type.GetConstructors().Single();
            var fields = constructor.GetParameters();
            // Empty() makes the block return nothing, and gives it content even for a record
            // without fields.
            write = Block([.. fields.Select(field => Write(field.ParameterType, Property(value, field.Name!))), Empty()]);
            read = New(constructor, fields.Select(field => OrEmpty(field, Read(field.ParameterType))));
        }
        return typeof(Fields).GetMethod(nameof(Pair), BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(type).Invoke(null,
        [
            Lambda(typeof(Action<,>).MakeGenericType(typeof(MessageWriter), type), write, writer, value).Compile(),
            Lambda(typeof(FieldReader<>).MakeGenericType(type), read, reader).Compile(),
        ])!;

        Expression Write(Type type, Expression value) => Call(writer, nameof(MessageWriter.Write), [type], Convert(value, type));
        Expression Read(Type type) => Call(reader, nameof(MessageReader.Read), [type]);
    }

    /// <summary>If the other end sends null for a field that can't be null, the field is empty.</summary>
    private static Expression OrEmpty(ParameterInfo field, Expression read)
    {
        var type = field.ParameterType;
        // The nullable annotation decides: a null Info in ZorvikClientDisconnectMessage stays
        // null, but a null UserID becomes an empty text. Items within an array are not replaced.
        if (type != typeof(string) && !type.IsArray || new NullabilityInfoContext().Create(field).ReadState == NullabilityState.Nullable)
            return read;
        return Coalesce(read, Constant(type.IsArray ? System.Array.CreateInstance(type.GetElementType()!, 0) : ""));
    }
}
