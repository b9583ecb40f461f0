using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

public enum EuchrePhase : byte
{
    /// <summary>A new game, before its first round.</summary>
    None,
    Deal,

    /// <summary>Each player may order up the card that was turned up, and so make its suit trump.</summary>
    PickUpCardTrump,

    /// <summary>Each player may name any other suit.</summary>
    PickAnyTrump,

    /// <summary>All players have passed, so the dealer must name a suit.</summary>
    StickTheDealer,
    AskPlayAlone,
    AskPartnerPlayAlone,

    /// <summary>The player who took the up card puts another card away.</summary>
    DiscardCard,
    PlayCard,

    /// <summary>A trick has gone to its winner; after the last one, the round is scored.</summary>
    AwardTrick,
    EndPlayedRound,

    /// <summary>No player made trump, so nothing was played.</summary>
    EndRound,
    StartingRound,
}

/// <summary>How a round went for the makers of trump.</summary>
public enum RoundResultInfo : byte
{
    None,

    /// <summary>They took all tricks.</summary>
    March,
    LoneMarch,

    /// <summary>They took fewer tricks than the others.</summary>
    Euchred,

    /// <summary>They won when one side was a point from the end and a side far behind.</summary>
    AtTheBridge,
    Skunked,

    /// <summary>One of them won alone, but not all tricks.</summary>
    Lone,
}

/// <summary>The trump suit and who made it.</summary>
public readonly record struct TrumpData(CardSuit Suit, uint PlayerId)
{
    /// <summary>No answer yet.</summary>
    public static readonly TrumpData Empty = new(CardSuit.SIZE, GameData.NoPlayer);

    /// <summary>The player who was asked last made no trump.</summary>
    public static readonly TrumpData Passed = new(CardSuit.DEFAULT, GameData.NoPlayer);
}

/// <summary>Whether the maker of trump plays alone. It counts once the partner agrees, or need not be asked.</summary>
public readonly record struct AloneData(bool AloneConsidered, bool PartnerConfirmed, uint PlayerId)
{
    /// <summary>Not answered yet, or answered with no.</summary>
    public static readonly AloneData Empty = new(false, false, GameData.NoPlayer);

    /// <summary>The maker of trump has answered, but the partner has not, or the flow has not gone on yet.</summary>
    public bool IsOpen => AloneConsidered && !PartnerConfirmed;
}

/// <summary>The player who took the up card, and the card put away for it, which may be the same. Only the flow knows it.</summary>
public readonly record struct UpCardData(uint Taker, int TakenId, int PutAwayId)
{
    public static readonly UpCardData Empty = new(GameData.NoPlayer, GameData.Nothing, GameData.Nothing);
}

/// <summary>The whole state of a game of Euchre. Partners sit opposite each other.</summary>
public sealed record EuchreData : TrickGameData
{
    public EuchreData(IEnumerable<uint> players, Deck deck, float timeLimit = Clock.NoLimit)
        : base(players, deck, timeLimit) => RoundScore = new SeatTable<int>(PlayerIds, 0);

    /// <summary>The rules that the host chose. They never change.</summary>
    public EuchreGameConfig Config { get; init; } = new();

    public EuchrePhase Phase { get; init; }

    /// <summary>A deal in which all players passed has no result.</summary>
    public override RoundStage Stage => Phase switch
    {
        EuchrePhase.None or EuchrePhase.StartingRound or EuchrePhase.EndRound => RoundStage.Beginning,
        EuchrePhase.Deal => RoundStage.Deal,
        EuchrePhase.PlayCard or EuchrePhase.AwardTrick => RoundStage.Play,
        EuchrePhase.EndPlayedRound => RoundStage.End,
        _ => RoundStage.Preparation,
    };

    public TrumpData Trump { get; init; } = TrumpData.Empty;

    public AloneData Alone { get; init; } = AloneData.Empty;

    public UpCardData UpCard { get; init; } = UpCardData.Empty;

    /// <summary>The points of all finished rounds. Partners always have the same.</summary>
    public SeatTable<int> RoundScore { get; init; }

    public RoundResultInfo LatestRoundInfo { get; init; }

    public bool HasPickedTrump => Trump.PlayerId != NoPlayer;

    public bool AnyGoingAlone => Alone is { AloneConsidered: true, PartnerConfirmed: true } && Alone.PlayerId != NoPlayer;

    /// <summary>The card that was turned up, while trump is made.</summary>
    public Card TopPlayPileCard => Trick[^1];

    /// <summary>The left bower, the other jack of the trump's colour, is a trump.</summary>
    public override CardSuit SuitOf(Card card) => EuchreRules.GetSuit(card, Trump.Suit);

    public bool IsTrump(Card card) => HasPickedTrump && SuitOf(card) == Trump.Suit;

    /// <summary>The partner of a player who plays alone sits out.</summary>
    public override bool SitsOut(uint player) => AnyGoingAlone && player == GetPartnerPlayerId(Alone.PlayerId);

    /// <summary>
    /// The other players know the id of the up card, which would tell whether its taker kept it. So they are shown that this card was put
    /// away, and the up card bears the id of the card that really was.
    /// </summary>
    public override GameData Hide(ImmutableArray<byte> regions)
    {
        var (taker, takenId, putAwayId) = UpCard;
        if (taker == NoPlayer || !regions.Contains(Regions.Hand(SeatOf(taker))))
            return base.Hide(regions);
        return this with
        {
            Cards = Cards.ExchangeIds(takenId, putAwayId).Hide(regions.AsSpan()),
            PlayedCards = PlayedCards[taker] == takenId ? PlayedCards.With(taker, putAwayId) : PlayedCards,
        };
    }

    /// <summary>One line for the log.</summary>
    public override string ToString()
    {
        var played = PlayerIds.Where(HasPlayedCard).Select(player => $"{Cards.GetCard(PlayedCards[player])} by playerId {player}");
        var trump = HasPickedTrump ? $"Trump is {Trump.Suit}" : "Trump is not set";
        var alone = AnyGoingAlone ? $"PlayerId {Alone.PlayerId} is going alone" : "No one is going alone";
        return $"Phase is {Phase} | {DescribeHands()} | Played cards: {string.Join(", ", played)} | "
            + $"{trump} | {alone} | DealerId is {DealerId}";
    }
}
