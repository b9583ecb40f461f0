namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The colours of won and lost points. Both are easy to read on a board.</summary>
public static class ScoreColors
{
    public static readonly Color Gain = "#85D121";
    public static readonly Color Loss = "#FF7088";
}
