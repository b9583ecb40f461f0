namespace Tavorin.Zorvik.Table;

/// <summary>How the cards of a row share the region.</summary>
public enum RowMode
{
    /// <summary>From one end of the region to the other.</summary>
    Fill,

    /// <summary>In the middle of the region, equally close however many they are.</summary>
    Space,
}

/// <summary>A row of cards: a hand, or anything that lies side by side.</summary>
public class LinearLayout(Properties properties) : ILayout
{
    private readonly Direction direction = properties.GetEnum("direction", Direction.Up);
    private readonly RowMode mode = properties.GetEnum("mode", RowMode.Fill);
    private readonly float scale = properties.GetFloat("scale", 1);
    private readonly int startZOrder = properties.GetInt("startZOrder", 0);

    /// <summary>From card to card, as a part of the card's width.</summary>
    private readonly float spacing = properties.GetFloat("spacing", 0.2f);

    /// <summary>Room is kept for so many cards; the first card takes the first place.</summary>
    private readonly int places = properties.GetInt("places", 0);

    /// <summary>A hand is held as a fan: the radius of its circle, in card heights. 0 makes a straight row.</summary>
    private readonly float fanRadius = properties.GetFloat("fanRadius", 0);

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        var line = Line.Across(region, direction);
        var count = Math.Max(cards.Count, places);
        if (cards.Count == 1 && count == 1)
            yield return new(region.Centre, line.Angle, scale, startZOrder);
        if (cards.Count == 0 || count == 1)
            yield break;

        var size = cards[0].Size * scale;
        line = mode == RowMode.Space ? line.Piece(size.X * spacing * (count - 1)) : line.Shorten(size.X / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            var (part, shadow) = PlaceOf(i, count);
            var (place, turn) = line.At(part, fanRadius * size.Y);
            yield return new(place, line.Angle + turn, scale, startZOrder + 1 + i, shadow);
        }
    }

    /// <summary>How far along the row a card lies, from 0 to 1, and whether it throws a shadow.</summary>
    protected virtual (float Part, bool Shadow) PlaceOf(int card, int count) => (card / (count - 1f), true);
}
