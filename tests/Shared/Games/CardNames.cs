/*
 * Converts between card names and ids or cards, so that tests can write hands as text.
 */
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Cards as text: "TH AS 2C".</summary>
internal static class CardNames
{
    public static int Id(string name)
    {
        var (face, suit) = CardSuitFaceData.Read(name);
        // Both values count from one: suit 2 and face 10 give 13 + 9 = 22.
        return (13 * ((int)suit - 1)) + (int)face - 1;
    }

    public static int[] Ids(string names) => [.. names.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Id)];

    public static string Name(Card card) => new CardSuitFaceData(card.Face, card.Suit).Name;

    public static string Names(IEnumerable<Card> cards) => string.Join(' ', cards.Select(Name));
}
