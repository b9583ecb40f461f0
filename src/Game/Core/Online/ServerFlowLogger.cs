using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>Writes the course of a match into the game server's log, each line with the match that it is about.</summary>
public sealed class ServerFlowLogger(Guid matchId) : IZorvikLogger
{
    /// <summary>The log category for every move, with all cards.</summary>
    private const string Moves = "Moves";

    public bool IsRead => Log.IsRead(Moves);

    public void Info(string msg, object? context = null) => NetworkLogger.Log(matchId, msg, category: Moves);

    public void Warning(string msg, object? context = null) => NetworkLogger.LogWarning(matchId, msg);

    public void Error(string msg, object? context = null) => NetworkLogger.LogError(matchId, msg);

    public void Exception(Exception e, object? context = null) => Log.Exception(e);
}
