namespace Tavorin.Zorvik.Table;

/// <summary>A column of cards that cover each other but for a strip. Open cards show more of themselves than hidden ones.</summary>
public sealed class TableauLayout(Properties properties) : ILayout
{
    private readonly float scale = properties.GetFloat("scale", 1);
    private readonly float openStrip = properties.GetFloat("faceUpCardHeightStackPercentage", 0);
    private readonly float hiddenStrip = properties.GetFloat("faceDownCardHeightStackPercentage", 0);

    /// <summary>Whether the column grows from the lower edge upward.</summary>
    private readonly bool sortUp = properties.GetBool("sortUp", true);

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        if (cards.Count == 0)
            yield break;
        var height = cards[0].Size.Y * scale;
        // The longer the column, the closer its cards.
        var close = (1 - (0.01f * cards.Count)) * height;
        var strips = cards.Select(card => close * (card.IsFaceUp ? openStrip : hiddenStrip)).SkipLast(1).ToList();
        // A column that would leave its region is drawn together.
        var room = MathF.Max(0, region.Size.Y - height);
        var fit = strips.Sum() > room ? room / strips.Sum() : 1;

        var way = sortUp ? 1 : -1;
        var y = (sortUp ? region.Min.Y : region.Max.Y) + (way * height / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            yield return new(new(region.Centre.X, y), 0, scale, cards.Count == 1 ? 0 : i + 1);
            if (i < strips.Count)
                y += way * strips[i] * fit;
        }
    }
}
