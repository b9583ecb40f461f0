namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>The voice chat has failed.</summary>
public sealed class VoiceException(string failure, string reason, int code) : Exception($"Voice {failure} exception: {reason}, code : {code}");
