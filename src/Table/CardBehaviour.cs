using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Table;

/// <summary>What the player can do with a card. A card gets a new behaviour with every state of the game.</summary>
public abstract record CardBehaviour
{
    /// <summary>Off where the card is shown as one that can't be played now.</summary>
    public virtual bool IsPlayable => true;

    /// <summary>Why the card can't be played, in the player's language; the empty text where nobody asks.</summary>
    public string Reason { get; protected init; } = "";

    /// <summary>The region that a tap sends the card to; no region where a tap does nothing.</summary>
    public byte TapTo { get; protected init; } = Card.NoRegion;

    public bool CanDrag { get; protected init; }

    /// <summary>The cards that a drag takes along.</summary>
    public IReadOnlyList<CardVisual> Carried { get; protected init; } = [];

    /// <summary>Whether the card rises under the pointer to say that a tap moves it.</summary>
    public bool Invites => TapTo != Card.NoRegion;
}

/// <summary>Nothing happens to the card.</summary>
public sealed record IgnoreBehaviour : CardBehaviour;

/// <summary>The card can't be played now, and shows it.</summary>
public sealed record DisabledBehaviour : CardBehaviour
{
    public DisabledBehaviour(string reason = "") => Reason = reason;

    public override bool IsPlayable => false;
}

/// <summary>The card can't be moved, only chosen: that sends it to a region.</summary>
public sealed record SelectCardBehaviour : CardBehaviour
{
    public SelectCardBehaviour(byte region) => TapTo = region;
}

/// <summary>The card can be dragged, and carries others along.</summary>
public sealed record BasicCardBehaviour : CardBehaviour
{
    public BasicCardBehaviour(params IReadOnlyList<CardVisual> carried) => (CanDrag, Carried) = (true, carried);
}

/// <summary>The card can be dragged, or tapped, which sends it to a region. For some cards no region is a good one.</summary>
public sealed record TapCardBehaviour : CardBehaviour
{
    public TapCardBehaviour(byte region, params IReadOnlyList<CardVisual> carried) => (TapTo, CanDrag, Carried) = (region, true, carried);
}
