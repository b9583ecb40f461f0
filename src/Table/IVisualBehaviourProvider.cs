using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table;

/// <summary>What a game says about its table. It is asked again with every state, so all answers may follow the state.</summary>
public interface IVisualBehaviourProvider
{
    /// <summary>What the player can do with a card.</summary>
    /// <param name="behaviour">The name that the description gives the card's region.</param>
    /// <param name="card">The card.</param>
    CardBehaviour GetCardBehaviour(string behaviour, CardVisual card);

    /// <summary>The order of a region's cards, the lowest first. Equal ones stay in the order of the state.</summary>
    Comparison<Card> GetSort(string sortName) => CardSorting.SortRecent;

    ICardLayout GetLayout(RegionData region) => region.Layout;

    /// <summary>Brings a card that was not on the table before.</summary>
    void BringCard(CardTransition transition) => transition.Card.AnimateCardFast(transition.Position);

    /// <summary>Sends a card to its new place.</summary>
    void AnimateCard(CardTransition transition) => transition.Card.AnimateCard(transition.Position);
}
