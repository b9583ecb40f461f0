using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Cards as text: "TH AS 2C".</summary>
internal static class CardNames
{
    private const string Faces = "?A23456789TJQK";
    private const string Suits = "?CDHS";

    public static int Id(string name) => (13 * (Suits.IndexOf(name[1]) - 1)) + Faces.IndexOf(name[0]) - 1;

    public static int[] Ids(string names) => [.. names.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(Id)];

    public static string Name(Card card) => $"{Faces[(int)card.Face]}{Suits[(int)card.Suit]}";

    public static string Names(IEnumerable<Card> cards) => string.Join(' ', cards.Select(Name));
}
