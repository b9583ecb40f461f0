using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>The log of the voice chat. It helps to find out why a user is not heard.</summary>
public static class VoiceTestLogger
{
    public static IZorvikLogger Logger { get; set; } = IZorvikLogger.Create("Voice");

    public static void Info(string msg) => Logger.Info(msg);

    public static void Warning(string msg) => Logger.Warning(msg);
}
