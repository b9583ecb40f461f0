using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Where cards lie.</summary>
public static class GinRummyRegions
{
    /// <summary>The stock, face down.</summary>
    public const byte DrawPile = Regions.DrawPile;

    /// <summary>The discard pile, face up.</summary>
    public const byte PlayPile = Regions.PlayPile;

    public static byte Hand(int seat) => Regions.Hand(seat);
}
