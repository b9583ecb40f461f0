using System.Numerics;

namespace Tavorin.Zorvik.Table;

/// <summary>Cards thrown on each other, each turned a little further than the one below.</summary>
/// <param name="properties">The settings.</param>
/// <param name="sideOf">Where the player of a card sits, seen from the middle: then the cards lie apart, each nearer to its player.</param>
public sealed class PileLayout(Properties properties, Func<CardVisual, Vector2>? sideOf = null) : ILayout
{
    private const float AngleOffset = 30;

    private static readonly Vector2 Apart = new(0.84f, 0.6f);

    private readonly float scale = properties.GetFloat("scale", 1);
    private readonly int maxCardsOnPile = properties.GetInt("maxCardsOnPile", 4);

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        var first = (maxCardsOnPile - 1) * 0.5f * AngleOffset;
        return cards.Select((card, i) => sideOf is null
            ? new CardPosition(region.Centre, first - (AngleOffset * i), scale, i)
            : new CardPosition(region.Centre + (sideOf(card) * Apart * card.Size * scale), Carelessness(card), scale, i));
    }

    /// <summary>Nobody puts a card down quite straight: a few degrees either way, always the same for a card.</summary>
    private static float Carelessness(CardVisual card) => (card.Card.ID * 29 % 13) - 6;
}
