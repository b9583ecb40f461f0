using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>Lifts some cards out of their row, to say: these are new.</summary>
internal sealed class LiftedLayout(ICardLayout row, IReadOnlyCollection<int> lifted) : ICardLayout
{
    /// <summary>As a part of a card's height.</summary>
    private const float Lift = 0.14f;

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) =>
        row.GetLayout(region, cards).Zip(cards, (place, card) => !lifted.Contains(card.Card.ID) ? place
            : place with { Position = place.Position + new Vector2(0, Lift * card.Size.Y) });
}
