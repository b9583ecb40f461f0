using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A row of groups with gaps between them. Only games use it, to show cards that belong together.</summary>
public sealed record MeldLayout
{
    public float Scale { get; init; } = 1;

    /// <summary>The distance from card to card, as a part of the card's width.</summary>
    public float Spacing { get; init; } = 0.2f;

    /// <summary>The place of the row in the region: 0 at the left, 1 at the right.</summary>
    public float Align { get; init; } = 0.5f;

    /// <param name="region">The region of the row.</param>
    /// <param name="groups">The cards of each group, the lowest first.</param>
    /// <param name="gap">The additional distance between two groups, as a part of a card's width.</param>
    public IEnumerable<(CardVisual Card, CardPosition Position)> GetLayout(
        Area region, IReadOnlyList<IReadOnlyList<CardVisual>> groups, float gap = 0)
    {
        var cards = groups.SelectMany((group, i) => group.Select(card => (Card: card, Group: i))).ToList();
        var line = Line.Across(region, Direction.Up);
        if (cards is [var only])
            yield return (only.Card, new(region.Centre, line.Angle, Scale, 0));
        if (cards.Count < 2)
            yield break;

        var width = cards[0].Card.Size.X * Scale;
        line = line.Piece(width * Spacing * (cards.Count - 1), Align, margin: width / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            // The gaps move the groups to the right. The alignment ignores them.
            var (place, _) = line.At(i / (cards.Count - 1f));
            yield return (cards[i].Card, new(place + new Vector2(cards[i].Group * gap * width, 0), line.Angle, Scale, i + 1));
        }
    }
}
