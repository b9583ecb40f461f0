using System.Numerics;

namespace Tavorin.Zorvik.Table;

/// <summary>A squared stack, which may show by its height how many cards are in it.</summary>
public sealed class StackLayout(Properties properties) : ILayout
{
    private readonly float scale = properties.GetFloat("scale", 1);

    /// <summary>How much higher each card lies than the one below, as a part of the card's height.</summary>
    private readonly float step = properties.GetFloat("cardHeightStackPercentage", 0);
    private readonly bool sortUp = properties.GetBool("sortUp", true);

    /// <summary>After so many cards the next ones begin from the bottom again, if <see cref="overlapMaxCards"/> is set.</summary>
    private readonly int maxCards = properties.GetInt("maxCards", 1);
    private readonly bool overlapMaxCards = properties.GetBool("overlapMaxCards", true);

    /// <summary>Whether only the first cards throw a shadow.</summary>
    private readonly bool regulateShadows = properties.GetBool("regulateShadows", false);

    public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards)
    {
        if (cards.Count == 1)
            return [new(region.Centre, 0, scale, 0)];
        return cards.Select((card, i) =>
        {
            var height = overlapMaxCards && maxCards > 0 ? i % maxCards : i;
            var aside = height * step * card.Size.Y * scale * (sortUp ? 1 : -1);
            var shadow = !(regulateShadows && overlapMaxCards && i > maxCards);
            return new CardPosition(region.Centre + new Vector2(0, aside), 0, scale, i + 1, shadow);
        });
    }
}
