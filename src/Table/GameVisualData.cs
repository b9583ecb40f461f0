using System.Numerics;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>What a game's table looks like.</summary>
/// <param name="Regions">Where two regions overlap, the first one gets the card that is dropped there.</param>
/// <param name="CardHeight">As a fraction of the visible height.</param>
public sealed record GameVisualData(IReadOnlyList<RegionData> Regions, float CardHeight = 0.25f);

/// <summary>A place for cards on the table.</summary>
/// <param name="Id">The name by which the game knows it.</param>
/// <param name="Rect">In fractions of the table, from its lower left corner; a region may lie out of sight.</param>
/// <param name="Layout">How the cards lie.</param>
/// <param name="Sort">How they are sorted, a name that the game reads.</param>
/// <param name="Behaviour">What can be done with them, a name that the game reads.</param>
public sealed record RegionData(string Id, Area Rect, ICardLayout Layout, string Sort = "default", string Behaviour = "ignore")
{
    /// <summary>An area told by its left, bottom, right and upper edges.</summary>
    public static Area Between(float left, float bottom, float right, float top) =>
        new(new Vector2(left, bottom), new Vector2(right - left, top - bottom));
}
