namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>The hand of a player who sits out the round, laid down across as one packet.</summary>
public sealed record FoldLayout : ICardLayout
{
    public Direction Direction { get; init; }

    public float Scale { get; init; } = 1;

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        var angle = Line.Across(region, Direction).Angle + 90;
        return cards.Select((_, i) => new CardPosition(region.Centre, angle, Scale, i == cards.Count - 1 ? 1 : 0, Shadow: i == 0));
    }
}
