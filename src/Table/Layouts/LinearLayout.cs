namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A row of cards that lie side by side, such as a hand.</summary>
public record LinearLayout : ICardLayout
{
    public Direction Direction { get; init; }

    public float Scale { get; init; } = 1;

    /// <summary>The drawing order of a single card. A row of several cards begins with the next number.</summary>
    public int StartZOrder { get; init; }

    /// <summary>
    /// The distance from card to card, as a part of the card's width. The row lies in the middle of the region.
    /// If it is null, the cards fill the region from one end to the other.
    /// </summary>
    public float? Spacing { get; init; }

    /// <summary>The row keeps room for at least so many cards. The first card takes the first place.</summary>
    public int Places { get; init; }

    /// <summary>The radius of the circle on which a hand is fanned out, in card heights; 0 for a straight row.</summary>
    public float FanRadius { get; init; }

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        var line = Line.Across(region, Direction);
        var count = Math.Max(cards.Count, Places);
        if (cards.Count == 1 && count == 1)
            yield return new(region.Centre, line.Angle, Scale, StartZOrder);
        if (cards.Count == 0 || count == 1)
            yield break;

        var size = cards[0].Size * Scale;
        line = Spacing is { } step ? line.Piece(size.X * step * (count - 1)) : line.Shorten(size.X / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            var (part, shadow) = PlaceOf(i, count);
            var (place, turn) = line.At(part, FanRadius * size.Y);
            yield return new(place, line.Angle + turn, Scale, StartZOrder + 1 + i, shadow);
        }
    }

    /// <summary>The card's place along the row, from 0 to 1, and whether it has a shadow.</summary>
    protected virtual (float Part, bool Shadow) PlaceOf(int card, int count) => (card / (count - 1f), true);
}
