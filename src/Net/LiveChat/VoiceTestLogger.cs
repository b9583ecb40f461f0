using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>What happens to the voices, for whoever looks for a reason why somebody is not heard.</summary>
public static class VoiceTestLogger
{
    public static IZorvikLogger Logger { get; set; } = IZorvikLogger.Create("Voice");

    public static void Info(string msg) => Logger.Info(msg);

    public static void Warning(string msg) => Logger.Warning(msg);
}
