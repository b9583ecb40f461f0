using System.Numerics;

namespace Tavorin.Zorvik.Table;

/// <summary>Where a card belongs.</summary>
/// <param name="Position">Its middle, in units of the table from the lower left corner.</param>
/// <param name="Angle">In degrees, counter-clockwise.</param>
/// <param name="Scale">1 is as large as the table's description says.</param>
/// <param name="Order">Cards of a higher order are drawn on top.</param>
/// <param name="Shadow">Off where many cards lie on each other: their shadows would add up to a black one.</param>
public readonly record struct CardPosition(Vector2 Position, float Angle, float Scale, int Order, bool Shadow = true);

/// <summary>A card on its way.</summary>
/// <param name="Card">The card.</param>
/// <param name="Position">Where it goes.</param>
/// <param name="From">The region it leaves.</param>
/// <param name="To">The region it enters, which may be the same.</param>
public readonly record struct CardTransition(CardVisual Card, CardPosition Position, byte From, byte To);

/// <summary>What a player did with a card on the table. Whether that is a move is for the game to say.</summary>
public readonly record struct CardTransaction(int CardId, byte RegionFromId, byte RegionToId);
