using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>Raises some cards out of their row, to mark them as new.</summary>
internal sealed class LiftedLayout(ICardLayout row, IReadOnlyCollection<int> lifted) : ICardLayout
{
    /// <summary>How far a card is raised, as a part of its height.</summary>
    private const float Lift = 0.14f;

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) =>
        row.GetLayout(region, cards).Zip(cards, (place, card) => !lifted.Contains(card.Card.ID) ? place
            : place with { Position = place.Position + new Vector2(0, Lift * card.Size.Y) });
}
