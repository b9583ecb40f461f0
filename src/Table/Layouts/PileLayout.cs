using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>Cards thrown on each other, each turned a little further than the one below.</summary>
public sealed record PileLayout : ICardLayout
{
    private const float AngleOffset = 30;
    private const int MaxCardsOnPile = 4;

    private static readonly Vector2 Apart = new(0.84f, 0.56f);

    public float Scale { get; init; } = 1;

    /// <summary>Where the player of a card sits, seen from the middle: then the cards lie apart, each nearer to its player.</summary>
    public Func<CardVisual, Vector2>? SideOf { get; init; }

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        const float first = (MaxCardsOnPile - 1) * 0.5f * AngleOffset;
        return cards.Select((card, i) => SideOf is null
            ? new CardPosition(region.Centre, first - (AngleOffset * i), Scale, i)
            : new CardPosition(region.Centre + (SideOf(card) * Apart * card.Size * Scale), Carelessness(card), Scale, i));
    }

    /// <summary>Nobody puts a card down quite straight: a few degrees either way, always the same for a card.</summary>
    private static float Carelessness(CardVisual card) => (card.Card.ID * 29 % 13) - 6;
}
