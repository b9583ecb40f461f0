using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Cards.Content;

/// <summary>One side of a card, which can be drawn with a shadow or a glow around it.</summary>
public sealed class CardSide(Func<CardHalo?, Artwork> draw)
{
    /// <summary>The side as it looks when another card covers all but its upper edge; null for one that always looks the same.</summary>
    public CardSide? Covered { get; init; }

    public Artwork With(CardHalo? halo) => draw(halo);
}

/// <summary>The faces of one deck.</summary>
public sealed class CardFronts(IReadOnlyDictionary<CardSuitFaceData, CardSide> fronts)
{
    public int Count => fronts.Count;

    public IEnumerable<KeyValuePair<CardSuitFaceData, CardSide>> Items => fronts;

    /// <summary>A card's face; null if the set lacks it, as for a hidden card.</summary>
    public CardSide? this[CardSuit suit, CardFace face] => fronts.GetValueOrDefault(new CardSuitFaceData(face, suit));

    /// <summary>These faces, and those of another set for the cards that this one lacks.</summary>
    public CardFronts MergeFronts(CardFronts others) => new(others.Items.Concat(Items)
        .GroupBy(front => front.Key)
        .ToDictionary(card => card.Key, card => card.Last().Value));
}

/// <summary>What a player's cards look like from both sides.</summary>
public sealed record CardDeck(CardSide Back, CardFronts Fronts);
