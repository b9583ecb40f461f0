namespace Tavorin.Zorvik.Table.Boards;

/// <summary>What points won and points lost are written in. Both can be read well on a board.</summary>
public static class ScoreColors
{
    public static readonly Color Gain = "#85D121";
    public static readonly Color Loss = "#FF7088";
}
