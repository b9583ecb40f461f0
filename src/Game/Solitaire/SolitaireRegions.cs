using System.Collections.Immutable;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>Where cards lie.</summary>
public static class SolitaireRegions
{
    public const byte DealPile = Regions.DrawPile;

    /// <summary>Face down; the first card is the next to be drawn.</summary>
    public const byte StockPile = 1;

    /// <summary>The drawn cards; only the last one may be played.</summary>
    public const byte TalonPile = 2;

    public static readonly ImmutableArray<byte> FoundationPiles = [3, 4, 5, 6];
    public static readonly ImmutableArray<byte> TableauPiles = [7, 8, 9, 10, 11, 12, 13];

    public static bool Exists(byte region) => region <= 13;

    public static bool IsFoundation(byte region) => region is >= 3 and <= 6;

    public static bool IsTableau(byte region) => region is >= 7 and <= 13;
}
