namespace Tavorin.Zorvik.Net.Messages;

/// <summary>The server shows a client an object that lives on both sides.</summary>
/// <param name="ObjectID">Its id on both sides.</param>
/// <param name="IsLocalPlayer">Whether it stands for this client.</param>
/// <param name="State">All its shared fields.</param>
[Message(WireNamespace.Network)]
public readonly record struct SpawnMessage(uint ObjectID, bool IsLocalPlayer, byte[] State);

/// <summary>An object is gone.</summary>
[Message(WireNamespace.Network)]
public readonly record struct DespawnMessage(uint ObjectID);

/// <summary>Some shared fields of an object have changed: a set of 64 bits says which, and their values follow.</summary>
[Message(WireNamespace.Network)]
public readonly record struct ChangedFieldsMessage(uint ObjectID, byte[] Changes);

/// <summary>Comes back as a <see cref="PongMessage"/>, to measure the way there and back.</summary>
[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct PingMessage(long SentAt);

[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct PongMessage(long SentAt);
