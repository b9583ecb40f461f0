using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

public enum SpadesPhase : byte
{
    Deal,
    Bid,
    StartingRound,
    Play,
    AwardTrick,
    EndRound,
}

/// <summary>What one player bid and took in a finished round. Rounds are counted from 1.</summary>
public readonly record struct SpadesPlayerRoundResult(uint PlayerId, int TeamId, int Round, int Bid, int Tricks)
{
    public int Round { get; init; } = Round >= 1 ? Round : throw new ArgumentException("Rounds start at 1.");
}

/// <summary>The whole state of a game of Spades. Partners sit opposite each other.</summary>
public sealed record SpadesData : TrickGameData
{
    public const int Team1 = 1;
    public const int Team2 = 2;

    public SpadesData(IEnumerable<uint> players, Deck deck, float timeLimit = Clock.NoLimit)
        : base(players, deck, timeLimit) => Bids = new SeatTable<int>(PlayerIds, Nothing);

    public SpadesPhase Phase { get; init; } = SpadesPhase.StartingRound;

    public override RoundStage Stage => Phase switch
    {
        SpadesPhase.StartingRound => RoundStage.Beginning,
        SpadesPhase.Deal => RoundStage.Deal,
        SpadesPhase.Bid => RoundStage.Preparation,
        SpadesPhase.EndRound => RoundStage.End,
        _ => RoundStage.Play,
    };

    /// <summary>A spade was played in this round, so spades may be led.</summary>
    public bool IsSpadesBroken { get; init; }

    /// <summary>The bids of this round; 0 is nil.</summary>
    public SeatTable<int> Bids { get; init; }

    /// <summary>All finished rounds, with a result for each player and round. Every score is counted from these.</summary>
    public ImmutableArray<SpadesPlayerRoundResult> PlayerRoundResults { get; init; } = [];

    public int GetPlayerTeamId(uint player) => SeatOf(player) % 2 == 0 ? Team1 : Team2;

    public bool HasBid(uint player) => Bids[player] != Nothing;

    /// <summary>The player bid nil and has taken no trick so far.</summary>
    public bool HasSuccessfulNilBid(uint player) => Bids[player] == 0 && TrickScore[player] == 0;

    /// <summary>One line for the log.</summary>
    public override string ToString()
    {
        var bids = PlayerIds.Where(HasBid).Select(player => $"PlayerId {player} bid: {Bids[player]}");
        return $"Phase is {Phase} | DealerId is {DealerId} | {string.Join(", ", bids)} | {DescribeHands()}";
    }
}
