using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A neat stack. Its height can show how many cards are in it.</summary>
public sealed record StackLayout : ICardLayout
{
    public float Scale { get; init; } = 1;

    /// <summary>How much higher each card lies than the one below, as a part of the card's height.</summary>
    public float Step { get; init; }

    /// <summary>The number of cards after which the height begins from the bottom again.</summary>
    public int MaxCards { get; init; } = 1;

    /// <summary>Whether only the first cards have a shadow.</summary>
    public bool RegulateShadows { get; init; }

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) => cards.Count == 1
        ? [new(region.Centre, 0, Scale, 0)]
        : cards.Select((card, i) => new CardPosition(
            region.Centre + new Vector2(0, i % MaxCards * Step * card.Size.Y * Scale), 0, Scale, i + 1, !(RegulateShadows && i > MaxCards)));
}
