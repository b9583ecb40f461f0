using System.Numerics;

namespace Tavorin.Zorvik.Table;

/// <summary>The place of a card on the table.</summary>
/// <param name="Position">The card's middle, in units of the table from the lower left corner.</param>
/// <param name="Angle">The rotation in degrees, counter-clockwise.</param>
/// <param name="Scale">The card's size; 1 is that of the table's description.</param>
/// <param name="Order">Cards of a higher order are drawn on top.</param>
/// <param name="Shadow">Whether the card has a shadow. In a pile only some cards do, since many shadows would add up to black.</param>
/// <param name="Covered">Whether the region's next card covers all but the upper edge of this one.</param>
public readonly record struct CardPosition(Vector2 Position, float Angle, float Scale, int Order, bool Shadow = true, bool Covered = false);

/// <summary>A card that moves to a new place.</summary>
/// <param name="Card">The card.</param>
/// <param name="Position">The new place.</param>
/// <param name="From">The region that the card leaves.</param>
/// <param name="To">The region that the card enters, which may be the same.</param>
public readonly record struct CardTransition(CardVisual Card, CardPosition Position, byte From, byte To);

/// <summary>The player has moved a card on the table. The game decides whether that is an allowed move.</summary>
public readonly record struct CardTransaction(int CardId, byte RegionFromId, byte RegionToId);
