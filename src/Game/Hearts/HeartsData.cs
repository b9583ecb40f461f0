using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

public enum HeartsPhase : byte
{
    StartingRound,
    Deal,

    /// <summary>A new game, before its first round.</summary>
    None,
    EndRound,

    /// <summary>All players choose cards to pass, at the same time.</summary>
    PassCards,
    Play,
    PassedCards,

    /// <summary>A trick has gone to its winner; after the last one, the round is scored.</summary>
    AwardTrick,
}

/// <summary>The whole state of a game of Hearts.</summary>
public sealed record HeartsData : TrickGameData
{
    public HeartsData(IEnumerable<uint> players, Deck deck, float timeLimit = Clock.NoLimit)
        : base(players, deck, timeLimit)
    {
        ToPassCards = new SeatTable<ImmutableArray<int>>(PlayerIds, []);
        PassCardsLockedIn = new SeatTable<bool>(PlayerIds, false);
        RoundScore = new SeatTable<int>(PlayerIds, 0);
    }

    public HeartsPhase Phase { get; init; } = HeartsPhase.None;

    public override RoundStage Stage => Phase switch
    {
        HeartsPhase.None or HeartsPhase.StartingRound => RoundStage.Beginning,
        HeartsPhase.Deal => RoundStage.Deal,
        HeartsPhase.PassCards or HeartsPhase.PassedCards => RoundStage.Preparation,
        HeartsPhase.EndRound => RoundStage.End,
        _ => RoundStage.Play,
    };

    /// <summary>The ids of the cards that each player has chosen to pass, in that order. Empty once they are passed.</summary>
    public SeatTable<ImmutableArray<int>> ToPassCards { get; init; }

    /// <summary>The players who have chosen their cards. Empty once the cards are passed.</summary>
    public SeatTable<bool> PassCardsLockedIn { get; init; }

    /// <summary>A heart or the queen of spades was played in this round, so hearts may be led.</summary>
    public bool IsHeartsBroken { get; init; }

    /// <summary>Each player's points of all finished rounds.</summary>
    public SeatTable<int> RoundScore { get; init; }

    /// <summary>The player who took all the points of the round that was just scored.</summary>
    public uint PlayerThatShotMoon { get; init; } = NoPlayer;

    /// <summary>
    /// The holder of the two of clubs leads the first trick, also once it lies on the table.
    /// A device that can't see that card takes the player after the dealer for the leader.
    /// </summary>
    public override uint FirstToPlay =>
        TrickWinner != NoPlayer ? TrickWinner : PlayerIds.FirstOrDefault(HadTwoOfClubs, base.FirstToPlay);

    /// <summary>The region of the cards that a player has chosen to pass.</summary>
    public static byte PassRegion(int seat) => (byte)(10 + seat);

    public List<Card> GetPlayerPassCards(uint player) => [.. Cards.In(PassRegion(SeatOf(player)))];

    public List<Card> GetPlayerTricks(uint player) => [.. Cards.In(Regions.Tricks(SeatOf(player)))];

    public bool HasLockedIn(uint player) => PassCardsLockedIn.GetValueOrDefault(player, false);

    /// <summary>One line for the log.</summary>
    public override string ToString()
    {
        var pile = Trick.Count > 0 ? $"Cards on pile: {string.Join(", ", Trick)} | " : "";
        return $"Phase is {Phase} | DealerId is {DealerId} | {pile}{DescribeHands()}";
    }

    private bool HadTwoOfClubs(uint player) =>
        GetPlayerHand(player).Exists(HeartsRules.IsTwoOfClubs)
        || (HasPlayedCard(player) && HeartsRules.IsTwoOfClubs(Cards.GetCard(PlayedCards[player])));
}
