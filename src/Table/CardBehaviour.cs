using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Table;

/// <summary>What the player can do with a card. Each state of the game gives the card a new behaviour.</summary>
public abstract record CardBehaviour
{
    /// <summary>Whether the card can be played now. If not, it is dimmed.</summary>
    public virtual bool IsPlayable => true;

    /// <summary>Why the card can't be played, in the player's language; empty if no reason is shown.</summary>
    public string Reason { get; protected init; } = "";

    /// <summary>The region to which a tap sends the card; <see cref="Card.NoRegion"/> if a tap does nothing.</summary>
    public byte TapTo { get; protected init; } = Card.NoRegion;

    public bool CanDrag { get; protected init; }

    /// <summary>The cards that a drag takes along.</summary>
    public IReadOnlyList<CardVisual> Carried { get; protected init; } = [];

    /// <summary>Whether a tap moves the card, which it shows by rising under the pointer.</summary>
    public bool Invites => TapTo != Card.NoRegion;
}

/// <summary>The card can't be moved.</summary>
public sealed record IgnoreBehaviour : CardBehaviour;

/// <summary>The card can't be played now, and is dimmed.</summary>
public sealed record DisabledBehaviour : CardBehaviour
{
    public DisabledBehaviour(string reason = "") => Reason = reason;

    public override bool IsPlayable => false;
}

/// <summary>The card can only be tapped, which sends it to a region.</summary>
public sealed record SelectCardBehaviour : CardBehaviour
{
    public SelectCardBehaviour(byte region) => TapTo = region;
}

/// <summary>The card can be dragged, together with the cards that it carries.</summary>
public sealed record BasicCardBehaviour : CardBehaviour
{
    public BasicCardBehaviour(params IReadOnlyList<CardVisual> carried) => (CanDrag, Carried) = (true, carried);
}

/// <summary>The card can be dragged, or tapped, which sends it to a region. For some cards there is no region to send them to.</summary>
public sealed record TapCardBehaviour : CardBehaviour
{
    public TapCardBehaviour(byte region, params IReadOnlyList<CardVisual> carried) => (TapTo, CanDrag, Carried) = (region, true, carried);
}
