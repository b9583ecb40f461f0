using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// The whole state of a game at one moment; every game adds its own fields. A state never changes, so every receiver may
/// keep it: <c>with</c> makes the next one.
/// </summary>
public abstract record GameData
{
    /// <summary>No player: no dealer yet, no one in turn, no winner.</summary>
    public const uint NoPlayer = uint.MaxValue;

    /// <summary>No card or no bid yet.</summary>
    public const int Nothing = int.MaxValue;

    protected GameData(IEnumerable<uint> players, Deck deck, float timeLimit)
    {
        PlayerIds = [.. players];
        Cards = new Deck(deck.Select(card => card.ToRegion(Regions.DrawPile)));
        PlayerTimeLimits = new SeatTable<float>(PlayerIds, timeLimit);
        PlayerMoveDuration = new SeatTable<float>(PlayerIds, 0);
    }

    /// <summary>The players in seat order; play passes from one to the next.</summary>
    public ImmutableArray<uint> PlayerIds { get; init; }

    public Deck Cards { get; init; }

    public uint DealerId { get; init; } = NoPlayer;

    /// <summary>The player whose move the flow waits for.</summary>
    public uint InTurnId { get; init; } = NoPlayer;

    public int PlayedRounds { get; init; }

    public abstract RoundStage Stage { get; }

    /// <summary>How many seconds each player has for a move.</summary>
    public SeatTable<float> PlayerTimeLimits { get; init; }

    /// <summary>How many seconds each player took for the last one.</summary>
    public SeatTable<float> PlayerMoveDuration { get; init; }

    public float GetTimeLimit(uint player) => PlayerTimeLimits.GetValueOrDefault(player, Clock.NoLimit);

    public int SeatOf(uint player) => PlayerIds.IndexOf(player);

    /// <summary>The player after this one. After a player without a seat comes the first.</summary>
    public uint GetNextPlayerId(uint player) => PlayerIds[(SeatOf(player) + 1) % PlayerIds.Length];

    /// <summary>The state as a player sees it who may not look into some regions. Nothing in it tells about the cards there.</summary>
    public virtual GameData Hide(ImmutableArray<byte> regions) => this with { Cards = Cards.Hide(regions.AsSpan()) };

    /// <summary>Once around the table, beginning with a player.</summary>
    public IEnumerable<uint> PlayersFrom(uint first)
    {
        for (var (turn, player) = (0, first); turn < PlayerIds.Length; turn++, player = GetNextPlayerId(player))
            yield return player;
    }
}
