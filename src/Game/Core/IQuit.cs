namespace Tavorin.Zorvik.Game.Core;

/// <summary>Waits until a player leaves, which ends the game.</summary>
public interface IQuit
{
    Task<QuitInfo> SelectQuit(CancellationToken ct);
}

public enum QuitReason : byte
{
    /// <summary>Not known, as when a connection was lost.</summary>
    Undefined,
    PressedQuit,
    FatalMessage,
    GameEnded,
    AppClosed,
}

/// <summary>Who ended a game, and why.</summary>
public sealed record QuitInfo(uint PlayerId, QuitReason Reason)
{
    /// <summary>The game was played to its end.</summary>
    public static readonly QuitInfo Finished = new(GameData.NoPlayer, QuitReason.GameEnded);
}
