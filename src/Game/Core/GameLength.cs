namespace Tavorin.Zorvik.Game.Core;

/// <summary>How long a game goes on: to a score, or, when its rounds are capped, to a number of rounds.</summary>
public sealed record GameLength(int MaxRounds, int MaxScore, bool CapRounds = false)
{
    /// <summary>Whether the game is over. When its rounds are capped, the score does not matter.</summary>
    public bool IsReached(int playedRounds, int highestScore) => CapRounds ? playedRounds >= MaxRounds : highestScore >= MaxScore;
}
