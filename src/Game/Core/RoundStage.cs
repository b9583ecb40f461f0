namespace Tavorin.Zorvik.Game.Core;

/// <summary>How far a round has come, in steps that all games share. Each game has finer phases of its own.</summary>
public enum RoundStage
{
    /// <summary>The cards of the last round are taken back.</summary>
    Beginning,

    /// <summary>The cards are dealt.</summary>
    Deal,

    /// <summary>What comes before the first card, such as bids.</summary>
    Preparation,

    Play,

    /// <summary>The round is scored, and its result stays in sight.</summary>
    End,
}
