namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>
/// A column that grows downward. Each card covers all but a strip of the one above it. The strips of open cards are wider than those of hidden ones.
/// </summary>
/// <param name="OpenStrip">The visible strip of an open card, as a part of its height.</param>
/// <param name="HiddenStrip">The visible strip of a hidden card, as a part of its height.</param>
public sealed record TableauLayout(float OpenStrip, float HiddenStrip) : ICardLayout
{
    private const float LeastOfHidden = 0.4f;

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        if (cards.Count == 0)
            yield break;
        var height = cards[0].Size.Y;
        // The longer the column, the closer its cards.
        var close = (1 - (0.01f * cards.Count)) * height;
        var hidden = cards.SkipLast(1).Count(card => !card.IsFaceUp) * close * HiddenStrip;
        var open = cards.SkipLast(1).Count(card => card.IsFaceUp) * close * OpenStrip;
        // A column that is too long for its region is compressed, the hidden cards first: they have nothing to read, but can still be counted.
        var room = MathF.Max(0, region.Size.Y - height);
        var hiddenFit = hidden > 0 ? Math.Clamp((room - open) / hidden, LeastOfHidden, 1) : 1;
        var openFit = open > 0 ? Math.Clamp((room - (hidden * hiddenFit)) / open, 0, 1) : 1;

        var y = region.Max.Y - (height / 2);
        for (var i = 0; i < cards.Count; i++)
        {
            yield return new(new(region.Centre.X, y), 0, 1, cards.Count == 1 ? 0 : i + 1, Covered: i < cards.Count - 1);
            y -= close * (cards[i].IsFaceUp ? OpenStrip * openFit : HiddenStrip * hiddenFit);
        }
    }
}
