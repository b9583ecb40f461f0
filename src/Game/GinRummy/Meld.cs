using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Cards that belong together: a run, from its lowest card up, or a set.</summary>
public sealed class Meld
{
    public Meld(ImmutableArray<Card> cards)
    {
        Cards = cards;
        foreach (var card in cards)
        {
            Value += GinRummyRules.GetDeadwoodScoreOfCard(card.Face);
            Ids |= 1UL << card.ID;
        }
    }

    public ImmutableArray<Card> Cards { get; }

    /// <summary>What the cards would cost as deadwood.</summary>
    public int Value { get; }

    /// <summary>A bit for each card: a deck has only 52.</summary>
    internal ulong Ids { get; }

    internal bool IsSet => Cards[0].Face == Cards[^1].Face;

    /// <summary>The meld with one more card at its place.</summary>
    internal Meld With(Card card) => new(card.Face < Cards[0].Face ? Cards.Insert(0, card) : Cards.Add(card));

    /// <summary>For the log, such as 39:Ace-S.</summary>
    public override string ToString() => string.Join(",", Cards.Select(card => $"{card.ID}:{card.Face}-{card.Suit.ToString()[0]}"));
}

public static class MeldExtensions
{
    public static bool IsInMeld(this Meld meld, Card card) => meld.Cards.Contains(card);

    public static bool IsInMeld(this IEnumerable<Meld> melds, Card card) => melds.Any(meld => meld.IsInMeld(card));
}
