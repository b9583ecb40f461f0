namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A row of cards: a hand, or anything that lies side by side.</summary>
public record LinearLayout : ICardLayout
{
    public Direction Direction { get; init; }

    public float Scale { get; init; } = 1;

    /// <summary>The order of a single card; in a row the first card comes after it.</summary>
    public int StartZOrder { get; init; }

    /// <summary>
    /// From card to card, as a part of the card's width: the cards lie in the middle, equally close however many they are.
    /// Without it they fill the region from one end to the other.
    /// </summary>
    public float? Spacing { get; init; }

    /// <summary>Room is kept for so many cards; the first card takes the first place.</summary>
    public int Places { get; init; }

    /// <summary>A hand is held as a fan: the radius of its circle, in card heights. 0 makes a straight row.</summary>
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

    /// <summary>How far along the row a card lies, from 0 to 1, and whether it throws a shadow.</summary>
    protected virtual (float Part, bool Shadow) PlaceOf(int card, int count) => (card / (count - 1f), true);
}
