namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The buttons of a board.</summary>
public enum ScoreboardSelection
{
    /// <summary>Back to the table.</summary>
    Resume,

    /// <summary>Pause the game, or end the pause.</summary>
    Pause,

    /// <summary>Begin a new game.</summary>
    Restart,

    /// <summary>Leave the table.</summary>
    Quit,
}
