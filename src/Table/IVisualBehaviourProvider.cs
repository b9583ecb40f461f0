using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>The rules of a game for its table. They are read anew with every state, so they may depend on it.</summary>
public interface IVisualBehaviourProvider
{
    /// <summary>What the player can do with a card.</summary>
    /// <param name="behaviour">The name that the description gives the card's region.</param>
    /// <param name="card">The card.</param>
    CardBehaviour GetCardBehaviour(string behaviour, CardVisual card);

    /// <summary>The order of a region's cards, the lowest first. Equal cards keep the order of the state.</summary>
    Comparison<Card> GetSort(string sortName) => CardSorting.SortRecent;

    ICardLayout GetLayout(RegionData region) => region.Layout;

    /// <summary>Puts a card on the table that wasn't there before.</summary>
    void BringCard(CardTransition transition) => transition.Card.AnimateCardFast(transition.Position);

    /// <summary>Moves a card to its new place.</summary>
    void AnimateCard(CardTransition transition) => transition.Card.AnimateCard(transition.Position);
}
