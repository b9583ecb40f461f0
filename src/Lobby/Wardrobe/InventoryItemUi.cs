using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>An item among others of its kind, of which one can be chosen.</summary>
public static class InventoryItemUi
{
    /// <param name="Id">Of the item in the user's inventory.</param>
    /// <param name="Title">Its name.</param>
    /// <param name="Sprites">One picture; of a deck some of its fronts.</param>
    /// <param name="Type">What can be put on in its place.</param>
    public sealed record Data(long Id, string Title, IReadOnlyList<Artwork> Sprites, InventoryItemType Type);
}
