/*
 * Describes where cards lie in a two-player game, as rectangles in fractions of the window, where
 * values below 0 or above 1 lie outside it. Description holds the regions for play, Showing gives
 * separate places for melds and deadwood at the end of a round, and Mapper ties the state's region
 * numbers to the names as seen from one seat.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Zorvik.Table.RegionData;

namespace Tavorin.Zorvik.Table;

/// <summary>The table of Gin Rummy: two hands, with the stock and the discard pile between them.</summary>
public static class TableOfTwo
{
    /// <summary>
    /// Cards in the trick regions are out of view: trick_self ends at -0.3, below the lower edge,
    /// and trick_top begins at 1.3, above the upper one.
    /// </summary>
    public static readonly GameVisualData Description = new(
    [
        new("draw_pile", Between(0.34f, 0.42f, 0.48f, 0.74f), Pile, Behaviour: "draw"),
        new("play_pile", Between(0.52f, 0.42f, 0.66f, 0.74f), Pile, Behaviour: "draw"),
        new("hand_self", Between(0.15f, 0, 0.85f, 0.24f), new LinearLayout { Spacing = 0.42f, FanRadius = 13 }, "hand", "hand"),
        new(
            "hand_top",
            Between(0.3f, 0.88f, 0.7f, 1.04f),
            new LinearLayout { Direction = Direction.Down, Spacing = 0.2f, Scale = 0.8f, FanRadius = 13 },
            "hand"),
        new("trick_self", Between(0.4f, -0.5f, 0.6f, -0.3f), Pile),
        new("trick_top", Between(0.4f, 1.3f, 0.6f, 1.5f), Pile),
    ]);

    /// <summary>The places of the cards when both hands are shown at the end of a round.</summary>
    public static readonly IReadOnlyDictionary<string, (Area Rect, MeldLayout Layout)> Showing =
        new Dictionary<string, (Area Rect, MeldLayout Layout)>
        {
            ["left_off_screen"] = (Between(-0.4f, 0.4f, -0.2f, 0.7f), Row(0.5f)),
            ["right_off_screen"] = (Between(1.2f, 0.4f, 1.4f, 0.7f), Row(0.5f)),
            ["meld_top"] = (Between(0.19f, 0.56f, 0.62f, 0.8f), Row(0)),
            ["deadwood_top"] = (Between(0.62f, 0.56f, 0.94f, 0.8f), Row(0.5f)),
            ["meld_self"] = (Between(0.19f, 0.06f, 0.62f, 0.3f), Row(0)),
            ["deadwood_self"] = (Between(0.62f, 0.06f, 0.94f, 0.3f), Row(0.5f)),
        };

    /// <summary>
    /// The seat must be 0 or 1, because the opponent is found as 1 - localSeat: for seat 1 that is
    /// seat 0, whose hand becomes hand_top.
    /// </summary>
    public static RegionMapper Mapper(int localSeat) => new(
    [
        (Regions.DrawPile, "draw_pile"),
        (Regions.PlayPile, "play_pile"),
        (Regions.Hand(localSeat), "hand_self"),
        (Regions.Tricks(localSeat), "trick_self"),
        (Regions.Hand(1 - localSeat), "hand_top"),
        (Regions.Tricks(1 - localSeat), "trick_top"),
    ]);

    /// <summary>
    /// Makes a new layout on each use, so the regions don't share one.
    /// </summary>
    private static StackLayout Pile => new() { Scale = 0.8f, RegulateShadows = true };

    private static MeldLayout Row(float align) => new() { Align = align, Scale = 0.8f, Spacing = 0.36f };
}
