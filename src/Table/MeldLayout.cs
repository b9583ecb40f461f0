using System.Numerics;

namespace Tavorin.Zorvik.Table;

/// <summary>A row of groups with gaps between them. A game asks for it itself, to show cards that belong together.</summary>
public sealed class MeldLayout(Properties properties)
{
    private enum Align
    {
        Left,
        Center,
        Right,
    }

    private readonly Direction direction = properties.GetEnum("direction", Direction.Up);
    private readonly float scale = properties.GetFloat("scale", 1);
    private readonly float spacing = properties.GetFloat("spacing", 0.2f);
    private readonly Align align = properties.GetEnum("align", Align.Center);

    /// <param name="region">Where the row lies.</param>
    /// <param name="groups">The cards of each group, the lowest first.</param>
    /// <param name="gap">How much further apart two groups are than two cards, as a part of a card's width.</param>
    public IEnumerable<(CardVisual Card, CardPosition Position)> GetLayout(
        Area region, IReadOnlyList<IReadOnlyList<CardVisual>> groups, float gap = 0)
    {
        var cards = groups.SelectMany((group, i) => group.Select(card => (Card: card, Group: i))).ToList();
        var line = Line.Across(region, direction);
        if (cards is [var only])
            yield return (only.Card, new(region.Centre, line.Angle, scale, 0));
        if (cards.Count < 2)
            yield break;

        var width = cards[0].Card.Size.X * scale;
        line = line.Piece(width * spacing * (cards.Count - 1), (int)align / 2f, margin: width / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            // The gaps move the groups to the right and do not count for the alignment.
            var (place, _) = line.At(i / (cards.Count - 1f));
            yield return (cards[i].Card, new(place + new Vector2(cards[i].Group * gap * width, 0), line.Angle, scale, i + 1));
        }
    }
}
