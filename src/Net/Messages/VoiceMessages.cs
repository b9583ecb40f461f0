namespace Tavorin.Zorvik.Net.Messages;

/// <summary>The state of a user in a voice channel, or why the user is no longer there.</summary>
public enum VoiceState
{
    Muted,
    Open,
    Gone,

    /// <summary>The same user has joined with another connection.</summary>
    Replaced,

    /// <summary>The relay doesn't accept the token.</summary>
    Refused,
}

/// <summary>A device asks the voice relay to let it into a channel.</summary>
/// <param name="Channel">The name of the channel.</param>
/// <param name="Uid">The voice id of the user.</param>
/// <param name="Token">The backend's proof that this user may join this channel.</param>
/// <param name="State">Whether the microphone is open.</param>
[Message(WireNamespace.Network)]
public readonly record struct VoiceJoinMessage(string Channel, uint Uid, string Token, VoiceState State);

/// <summary>
/// A user's state in the channel. The relay sends it to all users there, first to the one it is about. When a device sends it,
/// it counts for the device's own user, and the id is ignored.
/// </summary>
[Message(WireNamespace.Network)]
public readonly record struct VoiceStateMessage(uint Uid, VoiceState State);

/// <summary>20 ms of a user's voice.</summary>
/// <param name="Uid">The voice id of the speaker, which the relay fills in.</param>
/// <param name="Number">Counts the frames.</param>
/// <param name="Sound">In Opus, one channel.</param>
[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct VoiceFrameMessage(uint Uid, int Number, byte[] Sound);
