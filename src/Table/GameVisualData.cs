using System.Numerics;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The description of a game's table.</summary>
/// <param name="Regions">The places for cards. Where two overlap, the first one gets the card that is dropped there.</param>
/// <param name="CardHeight">The height of a card, as a fraction of the table's height.</param>
public sealed record GameVisualData(IReadOnlyList<RegionData> Regions, float CardHeight = 0.25f);

/// <summary>A place for cards on the table.</summary>
/// <param name="Id">The region's name in the game.</param>
/// <param name="Rect">The region's area in fractions of the table, from its lower left corner. It may lie outside the window.</param>
/// <param name="Layout">The arrangement of the cards.</param>
/// <param name="Sort">The name of the order of the cards, which the game defines.</param>
/// <param name="Behaviour">The name of what the player can do with the cards, which the game defines.</param>
public sealed record RegionData(string Id, Area Rect, ICardLayout Layout, string Sort = "default", string Behaviour = "ignore")
{
    /// <summary>An area given by its left, bottom, right and upper edges.</summary>
    public static Area Between(float left, float bottom, float right, float top) =>
        new(new Vector2(left, bottom), new Vector2(right - left, top - bottom));
}
