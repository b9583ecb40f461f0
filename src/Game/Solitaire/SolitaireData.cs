using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

public enum SolitairePhase : byte
{
    None,
    Deal,
    Play,
    End,
}

/// <summary>The whole state of a game of Solitaire.</summary>
public sealed record SolitaireData : GameData
{
    public SolitaireData(uint playerId, Deck deck)
        : base([playerId], deck, Clock.NoLimit) => AttachedToThis = [.. deck.Select(_ => Nothing)];

    public uint PlayerId => PlayerIds[0];

    /// <summary>The rules that the game was begun with. Both ends know them from the room, so they are not sent.</summary>
    public SolitaireRuleConfig Config { get; init; } = new();

    public SolitairePhase Phase { get; init; }

    public override RoundStage Stage => Phase switch
    {
        SolitairePhase.None => RoundStage.Beginning,
        SolitairePhase.Deal => RoundStage.Deal,
        SolitairePhase.End => RoundStage.End,
        _ => RoundStage.Play,
    };

    /// <summary>The player has answered this state.</summary>
    public bool HasPlayed { get; init; }

    /// <summary>The player gives up this deal and wants a new one.</summary>
    public bool HasRequestedPlayerReset { get; init; }

    /// <summary>A part of the message that nothing sets or reads: an undone move shows in the history.</summary>
    public bool HasRequestedPlayerUndo { get; init; }

    /// <summary>
    /// The id of the open card on which each card was last laid in a tableau. It stays when the card moves on, so
    /// only the piles tell how the cards lie now.
    /// </summary>
    public ImmutableArray<int> AttachedToThis { get; init; }

    /// <summary>All moves that can be undone, the latest last.</summary>
    public ImmutableArray<SolitaireMove> MoveHistory { get; init; } = [];

    public ImmutableArray<SolitaireScoreData> ScoreData { get; init; } = GenerateEmptyScoreData();

    /// <summary>How many times in a row the player went through the stock without a useful move.</summary>
    public int RoundsWithoutPlayedCards { get; init; }

    /// <summary>Since the last turn of the stock a talon card was played, a card was flipped or a move was undone.</summary>
    public bool HasPlayedThisRound { get; init; }

    /// <summary>Only open cards in the tableaus are left, so the rest can be played automatically.</summary>
    public bool CanAutoComplete { get; init; }

    public static ImmutableArray<SolitaireScoreData> GenerateEmptyScoreData() =>
        [.. Enumerable.Range(0, (int)SolitaireMoveType.Size).Select(type => new SolitaireScoreData((SolitaireMoveType)type, 0, 0))];

    /// <summary>One line for the log.</summary>
    public override string ToString()
    {
        var piles = new[] { Pile("Talon", SolitaireRegions.TalonPile), Pile("Stock", SolitaireRegions.StockPile) }
            .Concat(SolitaireRegions.FoundationPiles.Select((region, i) => Pile($"Foundation {i}", region)))
            .Concat(SolitaireRegions.TableauPiles.Select((region, i) => Pile($"Tableau {i}", region)));
        return $"Phase is {Phase} | HasPlayed is {HasPlayed} | {string.Concat(piles)}";

        string Pile(string name, byte region)
        {
            var pile = Cards.In(region);
            return $"{name} ({pile.Length}): {string.Join(", ", pile)} | ";
        }
    }
}
