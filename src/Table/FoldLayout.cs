namespace Tavorin.Zorvik.Table;

/// <summary>A hand laid down as one packet, across: its player sits this round out.</summary>
public sealed class FoldLayout(Properties properties) : ILayout
{
    private readonly Direction direction = properties.GetEnum("direction", Direction.Up);
    private readonly float scale = properties.GetFloat("scale", 1);

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        var angle = Line.Across(region, direction).Angle + 90;
        return cards.Select((_, i) => new CardPosition(region.Centre, angle, scale, i == cards.Count - 1 ? 1 : 0, Shadow: i == 0));
    }
}
