namespace Tavorin.Zorvik.Net.Messages;

/// <summary>How somebody takes part in a voice channel, or why no longer.</summary>
public enum VoiceState
{
    Muted,

    /// <summary>Can be heard.</summary>
    Open,
    Gone,

    /// <summary>The same user has come in from elsewhere.</summary>
    Replaced,

    /// <summary>Was not let in.</summary>
    Refused,
}

/// <summary>Asks the voice relay into a channel.</summary>
/// <param name="Channel">Its name.</param>
/// <param name="Uid">Who asks.</param>
/// <param name="Token">That of the backend, for both.</param>
/// <param name="State">Whether the microphone is open.</param>
[Message(WireNamespace.Network)]
public readonly record struct VoiceJoinMessage(string Channel, uint Uid, string Token, VoiceState State);

/// <summary>
/// Somebody's state in the channel. The relay tells it to all, first of all to whom it is about; what a device says counts for
/// its own user, whomever it names.
/// </summary>
[Message(WireNamespace.Network)]
public readonly record struct VoiceStateMessage(uint Uid, VoiceState State);

/// <summary>20 ms of somebody's voice.</summary>
/// <param name="Uid">Who speaks; the relay fills it in.</param>
/// <param name="Number">Counts them.</param>
/// <param name="Sound">In Opus, one channel.</param>
[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct VoiceFrameMessage(uint Uid, int Number, byte[] Sound);
