namespace Tavorin.Zorvik.Net.Messages;

/// <summary>The server tells a client of an object, such as a player, that both know from now on.</summary>
/// <param name="ObjectID">The object's id on both sides.</param>
/// <param name="IsLocalPlayer">Whether the object is this client's own player.</param>
/// <param name="State">All shared fields of the object.</param>
[Message(WireNamespace.Network)]
public readonly record struct SpawnMessage(uint ObjectID, bool IsLocalPlayer, byte[] State);

/// <summary>The server has removed an object.</summary>
[Message(WireNamespace.Network)]
public readonly record struct DespawnMessage(uint ObjectID);

/// <summary>Some shared fields of an object have changed: a set of 64 bits says which, and their values follow.</summary>
[Message(WireNamespace.Network)]
public readonly record struct ChangedFieldsMessage(uint ObjectID, byte[] Changes);

/// <summary>The other end returns it as a <see cref="PongMessage"/>, to measure the way there and back.</summary>
[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct PingMessage(long SentAt);

[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct PongMessage(long SentAt);
