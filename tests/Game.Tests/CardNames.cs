using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Cards written as people do: "TH AS 2C".</summary>
internal static class CardNames
{
    public static string Name(Card card) => $"{"?A23456789TJQK"[(int)card.Face]}{"?CDHS"[(int)card.Suit]}";

    public static string Names(this IEnumerable<Card> cards) => string.Join(' ', cards.Select(Name));

    /// <summary>Puts cards into a region, one after the other.</summary>
    public static Deck Put(this Deck deck, string names, byte region) => deck.Move(
        names.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(name => deck.First(card => Name(card) == name)), region, faceUp: true);
}
