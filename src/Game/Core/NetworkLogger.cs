using System.Runtime.CompilerServices;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The engine log, for lines about one match of the many that a game server plays at a time.</summary>
public static class NetworkLogger
{
    /// <summary>The log category for players who join and leave, and for the chat.</summary>
    internal const string Rooms = "Rooms";

    private const int LongestName = 60;

    public static void Log(Guid matchId, string text, string? roomId = null, string category = Rooms) =>
        Nimbrel.Engine.Log.Info(GetLogString(matchId, roomId) + text, category);

    // The log limits the lines of each place in the code, so it has to know the caller's: a player who sends nonsense must hide no other errors.

    public static void LogWarning(
        Guid matchId, string text, string? roomId = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Nimbrel.Engine.Log.Warning(GetLogString(matchId, roomId) + text, file, line);

    public static void LogError(
        Guid matchId, string text, string? roomId = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Nimbrel.Engine.Log.Error(GetLogString(matchId, roomId) + text, file, line);

    public static void LogError(string text) => Nimbrel.Engine.Log.Error($"For unspecified match and room: {text}");

    /// <summary>The beginning of a text that a device has sent. Strangers could fill the disk with whole ones.</summary>
    public static string Shorten(string text) => text.Length > LongestName ? $"{text[..LongestName]}…" : text;

    public static string GetLogString(Guid matchId, string? roomId) =>
        roomId is null ? $"For matchID {matchId}: " : $"For matchID {matchId} with roomID {roomId}: ";
}
