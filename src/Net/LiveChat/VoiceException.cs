/*
 * Formats a voice failure as one message, which VoiceEngine logs without throwing.
 */
namespace Tavorin.Zorvik.Net.LiveChat;

public sealed class VoiceException(string failure, string reason, int code) : Exception($"Voice {failure} exception: {reason}, code : {code}");
