namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>Why there will be no voices.</summary>
public sealed class VoiceException(string failure, string reason, int code) : Exception($"Voice {failure} exception: {reason}, code : {code}");
