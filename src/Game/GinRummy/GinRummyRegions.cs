using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Where cards lie. The numbers are the same as at a table where tricks are played.</summary>
public static class GinRummyRegions
{
    /// <summary>The stock, face down.</summary>
    public const byte DrawPile = TrickGameData.DrawPile;

    /// <summary>The discard pile, face up.</summary>
    public const byte PlayPile = TrickGameData.PlayPile;

    public static byte Hand(int seat) => TrickGameData.HandRegion(seat);
}
