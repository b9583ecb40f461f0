using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Why a round brings more than the difference of the deadwood.</summary>
public enum GinRummyBonusScore
{
    /// <summary>The knocker has no deadwood.</summary>
    Gin = 0,

    /// <summary>The defender has no more deadwood than the knocker, and wins.</summary>
    Undercut = 1,

    /// <summary>The knocker has melded all cards, the one just drawn too.</summary>
    BigGin = 2,

    None = 3,
}

/// <summary>How a round ended in which a player knocked: the melds, the deadwood and the points of both players.</summary>
public sealed record GinRummyScoreData
{
    /// <summary>No round is scored yet, or no player knocked.</summary>
    public static readonly GinRummyScoreData Empty = new();

    /// <summary>The player who knocked.</summary>
    public uint Attacker { get; init; } = GameData.NoPlayer;

    public uint Defender { get; init; } = GameData.NoPlayer;

    public ImmutableArray<Meld> AttackerMeldsPrePass { get; init; } = [];

    public ImmutableArray<Card> AttackerDeadwoodPrePass { get; init; } = [];

    public ImmutableArray<Meld> DefenderMeldsPrePass { get; init; } = [];

    /// <summary>The defender's deadwood before the lay-off.</summary>
    public ImmutableArray<Card> DefenderDeadwoodPrePass { get; init; } = [];

    /// <summary>The knocker's melds with what the defender laid onto them.</summary>
    public ImmutableArray<Meld> AttackerMeldsPostPass { get; init; } = [];

    /// <summary>The defender's deadwood that is left after the lay-off, and counts.</summary>
    public ImmutableArray<Card> DefenderDeadwoodPostPass { get; init; } = [];

    /// <summary>What the knocker wins before the bonus.</summary>
    public int AttackerScore { get; init; }

    /// <summary>What the defender wins before the bonus.</summary>
    public int DefenderScore { get; init; }

    public GinRummyBonusScore BonusScore { get; init; } = GinRummyBonusScore.None;

    public int BonusScoreValue { get; init; }

    public bool DidAttackerWin => BonusScore != GinRummyBonusScore.Undercut;

    /// <summary>The deadwood that counts for a player.</summary>
    public ImmutableArray<Card> GetPostPassDeadwood(uint player) => player == Attacker ? AttackerDeadwoodPrePass : DefenderDeadwoodPostPass;

    /// <summary>What a player wins before the bonus.</summary>
    public int GetBaseScore(uint player) => player == Attacker ? AttackerScore : DefenderScore;
}
