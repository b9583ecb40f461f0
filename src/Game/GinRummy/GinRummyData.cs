using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>What the flow waits for. The numbers travel in messages.</summary>
public enum GinRummyPhase : byte
{
    None = 0,
    StartingRound = 1,
    Deal = 2,

    /// <summary>The first open card is offered.</summary>
    TakeUpCard = 3,
    DrawCard = 4,
    EndRound = 5,
    DiscardCard = 6,

    /// <summary>The player in turn may knock, or discards.</summary>
    Knock = 7,
}

/// <summary>What a player did with the first open card.</summary>
public readonly record struct UpCardDecisionData(int UpCardId, uint TakerId)
{
    public static readonly UpCardDecisionData Empty = new(GameData.Nothing, GameData.NoPlayer);

    public bool HasDecided => TakerId != GameData.NoPlayer;

    public bool HasAccepted => HasDecided && UpCardId != GameData.Nothing;

    public static UpCardDecisionData Accept(int cardId, uint player) => new(cardId, player);

    public static UpCardDecisionData Decline(uint player) => new(GameData.Nothing, player);
}

/// <summary>Whether a player who could knock did so.</summary>
public readonly record struct KnockingDecisionData(bool HasKnocked, uint Knocker)
{
    public static readonly KnockingDecisionData Empty = new(false, GameData.NoPlayer);

    public bool HasDecided => Knocker != GameData.NoPlayer;

    public bool HasAccepted => HasDecided && HasKnocked;

    public static KnockingDecisionData Accept(uint player) => new(true, player);

    public static KnockingDecisionData Decline(uint player) => new(false, player);
}

/// <summary>The whole state of a game of Gin Rummy between two players.</summary>
public sealed record GinRummyData : RoundGameData
{
    public GinRummyData(IEnumerable<uint> players, Deck deck, float timeLimit = Clock.NoLimit)
        : base(players, deck, timeLimit)
    {
        Melds = new SeatTable<ImmutableArray<Meld>>(PlayerIds, []);
        RoundScore = new SeatTable<int>(PlayerIds, 0);
    }

    public GinRummyPhase Phase { get; init; }

    public override RoundStage Stage => Phase switch
    {
        GinRummyPhase.None or GinRummyPhase.StartingRound => RoundStage.Beginning,
        GinRummyPhase.Deal => RoundStage.Deal,
        GinRummyPhase.TakeUpCard => RoundStage.Preparation,
        GinRummyPhase.EndRound => RoundStage.End,
        _ => RoundStage.Play,
    };

    public UpCardDecisionData UpCardDecision { get; init; } = UpCardDecisionData.Empty;

    /// <summary>The last player to decide about the first open card: the one who took it, or else the dealer.</summary>
    public uint LastPlayed { get; init; } = NoPlayer;

    /// <summary>The card that the player in turn took from the discard pile, and so may not discard.</summary>
    public int LastDrawnCardId { get; init; } = Nothing;

    public KnockingDecisionData KnockingDecision { get; init; } = KnockingDecisionData.Empty;

    /// <summary>The melds in each player's hand. A player sees only their own.</summary>
    public SeatTable<ImmutableArray<Meld>> Melds { get; init; }

    /// <summary>The points of all rounds so far.</summary>
    public SeatTable<int> RoundScore { get; init; }

    /// <summary>The top of the discard pile, if it was put there in this round and not taken back.</summary>
    public int LastDiscardedCard { get; init; } = Nothing;

    /// <summary>How this round ended; empty without a knock.</summary>
    public GinRummyScoreData ScoreData { get; init; } = GinRummyScoreData.Empty;

    /// <summary>The stock; its last card is the next to be drawn.</summary>
    public List<Card> DrawPile => [.. Cards.In(GinRummyRegions.DrawPile)];

    /// <summary>The discard pile.</summary>
    public List<Card> PlayPile => [.. Cards.In(GinRummyRegions.PlayPile)];

    /// <summary>Also hides the melds of a hidden hand, and that its player could have knocked but didn't.</summary>
    public override GameData Hide(ImmutableArray<byte> regions)
    {
        var hidden = PlayerIds.Where(player => regions.Contains(GinRummyRegions.Hand(SeatOf(player)))).ToList();
        // The state with the answer still has this phase, but no player in turn.
        var isAsked = Phase == GinRummyPhase.Knock && hidden.Contains(InTurnId == NoPlayer ? KnockingDecision.Knocker : InTurnId);
        var isDeclined = !KnockingDecision.HasAccepted && hidden.Contains(KnockingDecision.Knocker);
        return (GinRummyData)base.Hide(regions) with
        {
            Melds = hidden.Aggregate(Melds, (melds, player) => melds.With(player, [])),
            Phase = isAsked ? GinRummyPhase.DiscardCard : Phase,
            KnockingDecision = isDeclined ? KnockingDecisionData.Empty : KnockingDecision,
        };
    }

    /// <summary>One line for the log.</summary>
    public override string ToString()
    {
        var piles = Phase == GinRummyPhase.Deal
            ? $"PlayPile ({PlayPile.Count}): {string.Join(", ", PlayPile)} | DrawPile ({DrawPile.Count}): {string.Join(", ", DrawPile)}"
            : $"PlayPile (count = {PlayPile.Count}), top card: {this.GetTopPlayPileCard()} | "
                + $"DrawPile (count = {DrawPile.Count}): {this.GetTopDrawPileCard()}";
        return $"Phase is {Phase} | DealerId is {DealerId} | {piles} | {DescribeHands()}";
    }
}
