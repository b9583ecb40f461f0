using System.Numerics;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Zorvik.Table.RegionData;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The table for four players and their tricks. The local player's hand is at the lower edge, and the others follow
/// clockwise. The draw pile and the won tricks lie outside the window: cards come from their dealer, and go to the winner.
/// </summary>
public static class TableOfFour
{
    /// <summary>The scale of all cards outside the hands, of which those of the trick matter most.</summary>
    public const float TrickScale = 0.78f;

    private static readonly string[] Sides = ["self", "left", "top", "right"];
    private static readonly Vector2[] Ways = [new(0, -1), new(-1, 0), new(0, 1), new(1, 0)];

    public static readonly GameVisualData Description = new(
    [
        new("play_pile", Between(0.25f, 0.31f, 0.75f, 0.88f), new PileLayout { Scale = TrickScale }),
        new("hand_self", Between(0.15f, 0, 0.85f, 0.24f), new LinearLayout { Spacing = 0.47f, FanRadius = 13 }, "hand", "basic"),
        new("hand_left", Between(-0.04f, 0.4f, 0.06f, 0.8f), OtherHand(Direction.Right), "hand"),
        new("hand_top", Between(0.37f, 0.93f, 0.67f, 1.04f), OtherHand(Direction.Down), "hand"),
        new("hand_right", Between(0.94f, 0.4f, 1.04f, 0.8f), OtherHand(Direction.Left), "hand"),
        new("draw_pile", Between(0.4f, 1.3f, 0.6f, 1.5f), Packet),
        new("trick_self", Between(0.4f, -0.5f, 0.6f, -0.3f), Packet),
        new("trick_left", Between(-0.3f, 0.5f, -0.2f, 0.7f), Packet),
        new("trick_top", Between(0.4f, 1.3f, 0.6f, 1.5f), Packet),
        new("trick_right", Between(1.2f, 0.5f, 1.3f, 0.7f), Packet),
    ]);

    private static StackLayout Packet => new() { Scale = TrickScale, RegulateShadows = true };

    /// <summary>Names the regions of a trick game as seen from a seat, and the additional regions of the game.</summary>
    public static RegionMapper Mapper(int localSeat, params IEnumerable<(byte Region, string Name)> more) => new(
    [
        (Regions.DrawPile, "draw_pile"),
        (Regions.PlayPile, "play_pile"),
        .. Around("hand", localSeat, Regions.Hand),
        .. Around("trick", localSeat, Regions.Tricks),
        .. more,
    ]);

    /// <summary>Names a region of each seat, such as "hand_self" and "hand_left".</summary>
    public static IEnumerable<(byte Region, string Name)> Around(string kind, int localSeat, Func<int, byte> regionOf) =>
        Sides.Select((side, i) => (regionOf((localSeat + i) % Sides.Length), $"{kind}_{side}"));

    /// <summary>The name of a seat's hand, as seen from another seat.</summary>
    public static string HandOf(int seat, int localSeat) => $"hand_{Sides[(seat - localSeat + Sides.Length) % Sides.Length]}";

    /// <summary>The direction from the middle of the table to a seat, as seen by the local player.</summary>
    public static Vector2 SideOf(int seat, int localSeat) => Ways[(seat - localSeat + Ways.Length) % Ways.Length];

    private static LinearLayout OtherHand(Direction direction) => new() { Direction = direction, Spacing = 0.2f, Scale = 0.7f, FanRadius = 13 };
}
