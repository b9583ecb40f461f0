using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>Cards in a loose pile, each turned a little more than the one below.</summary>
public sealed record PileLayout : ICardLayout
{
    private const float AngleOffset = 30;
    private const int MaxCardsOnPile = 4;

    private static readonly Vector2 Apart = new(1.08f, 0.54f);

    public float Scale { get; init; } = 1;

    /// <summary>The direction to the seat of a card's player. If it is set, the cards lie apart, each toward its player.</summary>
    public Func<CardVisual, Vector2>? SideOf { get; init; }

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        const float first = (MaxCardsOnPile - 1) * 0.5f * AngleOffset;
        return cards.Select((card, i) => SideOf is null
            ? new CardPosition(region.Centre, first - (AngleOffset * i), Scale, i)
            : new CardPosition(region.Centre + (SideOf(card) * Apart * card.Size * Scale), Carelessness(card), Scale, i));
    }

    /// <summary>A few degrees by which a card lies askew, as if put down by hand. They are always the same for a card.</summary>
    private static float Carelessness(CardVisual card) => (card.Card.ID * 29 % 13) - 6;
}
