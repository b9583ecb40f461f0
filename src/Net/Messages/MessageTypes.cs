using System.Reflection;

namespace Tavorin.Zorvik.Net.Messages;

/// <summary>
/// Makes a record a message. Its fields are those of its constructor, and its id comes from its name behind a namespace that
/// is part of the protocol: a type may move, but not be renamed.
/// </summary>
[AttributeUsage(AttributeTargets.Struct)]
public sealed class MessageAttribute(string wireNamespace) : Attribute
{
    public string WireNamespace => wireNamespace;

    /// <summary>A message that may get lost has to be short enough for one datagram.</summary>
    public Channel Channel { get; init; } = Channel.Reliable;

    /// <summary>Whether a server takes long ones from devices.</summary>
    public bool MayBeLong { get; init; }
}

/// <summary>Message ids are made from these names. They stay the same when a type moves.</summary>
internal static class WireNamespace
{
    public const string App = "Tavorin.Zorvik.Game.Networking.MatchNetworking";
    public const string Match = "Tavorin.Zorvik.Game.Games.Match";
    public const string Network = "Tavorin.Zorvik.Net.Messages";
}

/// <summary>All messages by id.</summary>
public static class MessageTypes
{
    /// <summary>Throws if two messages have the same id. Every hub needs this list, so it shows at the start.</summary>
    public static IReadOnlyDictionary<ushort, Type> All =>
        field ??= ById(typeof(MessageTypes).Assembly.GetTypes().Where(type => type.IsDefined(typeof(MessageAttribute))));

    public static IReadOnlyDictionary<ushort, Type> ById(IEnumerable<Type> types)
    {
        var byId = new Dictionary<ushort, Type>();
        foreach (var type in types)
        {
            var id = GetId(type);
            if (!byId.TryAdd(id, type))
                throw new InvalidOperationException($"{type.Name} and {byId[id].Name} have the same message id. Rename the newer one.");
        }
        return byId;
    }

    public static ushort GetId(Type type)
    {
        var hash = 23;
        foreach (var letter in $"{type.GetCustomAttribute<MessageAttribute>()!.WireNamespace}.{type.Name}")
            hash = unchecked(hash * 31 + letter);
        return unchecked((ushort)hash);
    }
}

/// <summary>What is known of a kind of message, kept because every message needs it.</summary>
internal static class MessageType<T>
{
    public static readonly ushort Id = MessageTypes.GetId(typeof(T));

    public static readonly Channel Channel = typeof(T).GetCustomAttribute<MessageAttribute>()!.Channel;

    public static readonly bool MayBeLong = typeof(T).GetCustomAttribute<MessageAttribute>()!.MayBeLong;
}
