namespace Tavorin.Zorvik.Game.Core;

/// <summary>Where cards lie in all games with hands. The numbers travel in messages.</summary>
public static class Regions
{
    /// <summary>The cards that aren't dealt, face down. In every game, all cards lie here before the first deal.</summary>
    public const byte DrawPile = 0;

    /// <summary>The played cards, face up.</summary>
    public const byte PlayPile = 1;

    public static byte Hand(int seat) => (byte)(2 + (2 * seat));

    /// <summary>The tricks that a player has won. On the table, a dealer's cards come from there, also in games without tricks.</summary>
    public static byte Tricks(int seat) => (byte)(3 + (2 * seat));

    public static IEnumerable<byte> OtherHands(int seat, int players = 4) =>
        Enumerable.Range(1, players - 1).Select(next => Hand((seat + next) % players));
}
