using static Tavorin.Zorvik.Table.RegionData;

namespace Tavorin.Zorvik.Table;

/// <summary>The table of two who draw and discard: both hands, between them the stock and the discard pile.</summary>
public static class TableOfTwo
{
    public static readonly GameVisualData Description = new(
    [
        new("draw_pile", Between(0.34f, 0.4f, 0.48f, 0.72f), "deck", Behaviour: "draw") { Properties = Pile },
        new("play_pile", Between(0.52f, 0.4f, 0.66f, 0.72f), "stack", Behaviour: "draw") { Properties = Pile },
        new("hand_self", Between(0.15f, 0, 0.85f, 0.24f), "hand", "hand", "hand")
        {
            Properties = new() { ["mode"] = "space", ["spacing"] = "0.5", ["fanRadius"] = "13" },
        },
        new("hand_top", Between(0.3f, 0.88f, 0.7f, 1.04f), "hand", "hand")
        {
            Properties = new() { ["direction"] = "down", ["mode"] = "space", ["scale"] = "0.8", ["fanRadius"] = "13" },
        },
        new("trick_self", Between(0.4f, -0.5f, 0.6f, -0.3f), "stack") { Properties = Pile },
        new("trick_top", Between(0.4f, 1.3f, 0.6f, 1.5f), "stack") { Properties = Pile },
    ]);

    /// <summary>Where the cards are laid out when a round is counted.</summary>
    public static readonly GameVisualData Showing = new(
    [
        new("left_off_screen", Between(-0.4f, 0.4f, -0.2f, 0.7f)),
        new("right_off_screen", Between(1.2f, 0.4f, 1.4f, 0.7f)),
        new("meld_top", Between(0.12f, 0.62f, 0.6f, 0.86f)) { Properties = Row("left") },
        new("deadwood_top", Between(0.62f, 0.62f, 0.88f, 0.86f)) { Properties = Row("right") },
        new("meld_self", Between(0.12f, 0.1f, 0.6f, 0.34f)) { Properties = Row("left") },
        new("deadwood_self", Between(0.62f, 0.1f, 0.88f, 0.34f)) { Properties = Row("right") },
    ]);

    public static RegionMapper Mapper(int localSeat) => new(
    [
        (0, "draw_pile"),
        (1, "play_pile"),
        ((byte)(2 + (2 * localSeat)), "hand_self"),
        ((byte)(3 + (2 * localSeat)), "trick_self"),
        ((byte)(4 - (2 * localSeat)), "hand_top"),
        ((byte)(5 - (2 * localSeat)), "trick_top"),
    ]);

    private static Properties Pile => new() { ["scale"] = "0.8", ["regulateShadows"] = "true" };

    private static Properties Row(string align) => new() { ["align"] = align, ["scale"] = "0.8", ["spacing"] = "0.36" };
}
