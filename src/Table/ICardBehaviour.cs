using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.Table;

/// <summary>What a card does with the pointer. A card gets a new behaviour with every state of the game.</summary>
public interface ICardBehaviour
{
    /// <summary>Off where the card is shown as one that can't be played now.</summary>
    bool IsPlayable => true;

    /// <summary>Whether the card rises under the pointer to say that a tap moves it.</summary>
    bool Invites => false;

    /// <summary>The card was pressed for so many seconds and released without being dragged.</summary>
    void Tap(PointerEvent pointer, double seconds)
    {
    }

    /// <summary>The card begins to follow the pointer.</summary>
    /// <param name="pointer">Where the card was pressed.</param>
    void BeginDrag(PointerEvent pointer)
    {
    }

    void Drag(PointerEvent pointer)
    {
    }

    void EndDrag(PointerEvent pointer)
    {
    }
}
