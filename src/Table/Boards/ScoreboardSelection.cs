namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The ways out of a board.</summary>
public enum ScoreboardSelection
{
    /// <summary>Back to the table.</summary>
    Resume,

    /// <summary>Stop the game, or let it go on when it stands still.</summary>
    Pause,

    /// <summary>Deal anew.</summary>
    Restart,

    /// <summary>Leave the table.</summary>
    Quit,
}
