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

/// <summary>
/// Whether a user's camera is open. The relay tells it to those users whose devices have told it of their own cameras: apps that know nothing
/// of pictures get none. As in <see cref="VoiceStateMessage"/>, the relay ignores the id that a device sends.
/// </summary>
[Message(WireNamespace.Network)]
public readonly record struct VideoStateMessage(uint Uid, bool IsOpen);

/// <summary>A piece of one of the pictures that a user's camera sees.</summary>
/// <param name="Uid">The voice id of the user, which the relay fills in.</param>
/// <param name="Number">Counts the pictures.</param>
/// <param name="Piece">The number of the piece in its picture, from 0.</param>
/// <param name="Pieces">How many pieces the picture has.</param>
/// <param name="Data">The next bytes of the picture, which is a JPEG file.</param>
[Message(WireNamespace.Network, Channel = Channel.Unreliable)]
public readonly record struct VideoPieceMessage(uint Uid, int Number, byte Piece, byte Pieces, byte[] Data)
{
    /// <summary>The most bytes of a picture in one piece, which has to fit into a datagram.</summary>
    public const int LargestData = 1100;

    /// <summary>The bytes that the network carries for a piece besides its data.</summary>
    public const int HeadSize = 56;

    public int Size => HeadSize + (Data?.Length ?? 0);
}
