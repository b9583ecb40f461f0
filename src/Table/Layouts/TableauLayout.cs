namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>
/// A column that grows downward, of cards that cover each other but for a strip. Open cards show more of themselves than hidden ones.
/// </summary>
/// <param name="OpenStrip">As a part of the card's height.</param>
/// <param name="HiddenStrip">As a part of the card's height.</param>
public sealed record TableauLayout(float OpenStrip, float HiddenStrip) : ICardLayout
{
    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        if (cards.Count == 0)
            yield break;
        var height = cards[0].Size.Y;
        // The longer the column, the closer its cards.
        var close = (1 - (0.01f * cards.Count)) * height;
        var strips = cards.Select(card => close * (card.IsFaceUp ? OpenStrip : HiddenStrip)).SkipLast(1).ToList();
        // A column that would leave its region is drawn together.
        var room = MathF.Max(0, region.Size.Y - height);
        var fit = strips.Sum() > room ? room / strips.Sum() : 1;

        var y = region.Max.Y - (height / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            yield return new(new(region.Centre.X, y), 0, 1, cards.Count == 1 ? 0 : i + 1);
            if (i < strips.Count)
                y -= strips[i] * fit;
        }
    }
}
