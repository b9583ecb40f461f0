using System.Numerics;

namespace Tavorin.Zorvik.Table.Layouts;

/// <summary>A squared stack, which may show by its height how many cards are in it.</summary>
public sealed record StackLayout : ICardLayout
{
    public float Scale { get; init; } = 1;

    /// <summary>How much higher each card lies than the one below, as a part of the card's height.</summary>
    public float Step { get; init; }

    /// <summary>After so many cards the next ones begin from the bottom again.</summary>
    public int MaxCards { get; init; } = 1;

    /// <summary>Whether only the first cards throw a shadow.</summary>
    public bool RegulateShadows { get; init; }

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) => cards.Count == 1
        ? [new(region.Centre, 0, Scale, 0)]
        : cards.Select((card, i) => new CardPosition(
            region.Centre + new Vector2(0, i % MaxCards * Step * card.Size.Y * Scale), 0, Scale, i + 1, !(RegulateShadows && i > MaxCards)));
}
