namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The colours of the players, which are the same wherever a player is named or shown.</summary>
public static class PlayerColorManager
{
    private static readonly Color Default = "#8FA9A0";
    private static readonly Color[] Players = ["#EE8276", "#62A5FB", "#D383B2", "#C4FADC"];

    /// <summary>The colour of a seat from 1 to 4. All other seats share a grey one.</summary>
    public static Color GetColorFromPosition(long position) => position is >= 1 and <= 4 ? Players[position - 1] : Default;
}
