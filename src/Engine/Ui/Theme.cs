using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>The app's colours, named after their use.</summary>
public static class Theme
{
    public static readonly Color Accent = "#F2B84B";
    public static readonly Color OnAccent = "#10201E";
    public static readonly Color Agree = "#45C98B";
    public static readonly Color Warn = "#D8344A";
    public static readonly Color Text = "#FFFFFF";

    /// <summary>For warnings in text. <see cref="Warn"/> is too dark to be read on a dark background.</summary>
    public static readonly Color TextWarn = "#FF7088";

    public static readonly Color TextOnTable = "#BFE3D5";
    public static readonly Color TextQuiet = "#9FB3C8";
    public static readonly Color Paper = "#FDFBF6";
    public static readonly Color Ink = "#10201E";
    public static readonly Color OwnTeam = "#E36A5C";
    public static readonly Color OtherTeam = "#3E8EF7";

    /// <summary>Panels and dialogs that stand in front of everything.</summary>
    public static readonly Color Surface = "#1B2C47";

    /// <summary>A panel within a page, a little lighter than the page.</summary>
    public static readonly Color Panel = new(1, 1, 1, 0.06f);

    /// <summary>Plates and pills on the card table.</summary>
    public static readonly Color Plate = Color.Parse("#0B1F1C").Fade(0.85f);

    public static readonly Fill Night = Fill.Downward("#14233B", "#0B1322");
    public static readonly Fill Felt = Fill.Outward("#1E7A5F", "#0C3B33");

    /// <summary>The shade that a dialog lays over the page behind it.</summary>
    public static readonly Color Veil = new(0.02f, 0.05f, 0.09f, 0.6f);
}
