namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A hand laid down as one packet, across: its player sits this round out.</summary>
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
