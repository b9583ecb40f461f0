using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>
/// Tables written down: "2 5C TH, 7 ks QD" is a talon whose last card is the ten, and a tableau with a hidden king
/// under an open queen. All other cards are still in the deal pile.
/// </summary>
internal static class SolitaireTable
{
    public static SolitaireData Read(string table, int cardsToFlip = 3)
    {
        var data = new SolitaireData(1, CardUtils.GenerateDeck()) { Config = new SolitaireRuleConfig(cardsToFlip) };
        foreach (var pile in table.Split(", ", StringSplitOptions.RemoveEmptyEntries))
        {
            var words = pile.Split(' ');
            foreach (var name in words[1..])
            {
                var card = data.Cards.GetCard(CardNames.Id(name.ToUpperInvariant()));
                data = data with { Cards = data.Cards.Move(card, byte.Parse(words[0]), faceUp: name.Any(char.IsUpper)) };
            }
        }
        return data;
    }

    public static string Write(this SolitaireData data) => string.Join(", ", Enumerable.Range(1, 13)
        .Where(region => data.Cards.AnyIn((byte)region))
        .Select(region => $"{region} {string.Join(' ', data.Cards.In((byte)region).Select(Name))}"));

    private static string Name(Card card) => card.IsKnown ? CardNames.Name(card) : CardNames.Name(card).ToLowerInvariant();
}
