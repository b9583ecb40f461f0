using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The cards of one game, as the local player sees them. It shows every state on the table, and turns the player's taps
/// and drags into moves. A card that was moved against the rules returns to its place.
/// </summary>
public abstract class CardVisualizer<TData> : IVisualBehaviourProvider
    where TData : GameData
{
    /// <summary>After a wrong move, the next question waits for so long, so that the player sees the card return.</summary>
    private const double RefusalSeconds = 0.5;

    private bool isAsking;

    /// <param name="start">The state before the first deal.</param>
    /// <param name="description">The regions.</param>
    /// <param name="mapper">The regions' names, as seen from the local player's seat.</param>
    /// <param name="deck">The cards' looks.</param>
    protected CardVisualizer(TData start, GameVisualData description, RegionMapper mapper, CardDeck deck)
    {
        Data = start;
        Table = Place.Add(new Visualizer(() => description, mapper, this, deck));
        Table.OnCardPlayedByPlayer += _ =>
        {
            if (!isAsking)
                ShowAgain();
        };
    }

    /// <summary>The part of the screen that the table covers.</summary>
    public SceneObject Place { get; } = Layer().Named("cards");

    public Visualizer Table { get; }

    /// <summary>The state that the table shows.</summary>
    protected TData Data { get; private set; }

    /// <summary>Whether the cards are being dealt. They then move and sound differently.</summary>
    protected bool IsDealing => Data.Stage == RoundStage.Deal;

    public virtual void PushGame(TData data)
    {
        Data = data;
        ShowAgain();
    }

    /// <summary>
    /// Waits until the player moves a card as the rules allow, and answers the state after that move.
    /// </summary>
    /// <param name="apply">Makes the state after a card was moved; null if that isn't an allowed move.</param>
    /// <param name="ct">Cancels the wait.</param>
    public async Task<TData> Ask(Func<CardTransaction, TData?> apply, CancellationToken ct)
    {
        while (true)
        {
            if (apply(await NextMove(ct)) is { } next)
                return next;
            ShowAgain();
            await Clock.Delay(RefusalSeconds, ct);
        }
    }

    public abstract CardBehaviour GetCardBehaviour(string behaviour, CardVisual card);

    public virtual Comparison<Card> GetSort(string sortName) => CardSorting.SortRecent;

    public virtual ICardLayout GetLayout(RegionData region) => region.Layout;

    public virtual void BringCard(CardTransition transition) => transition.Card.AnimateCardFast(transition.Position);

    public virtual void AnimateCard(CardTransition transition) => transition.Card.AnimateCard(transition.Position, onStart: PlayCardSound);

    /// <summary>Moves every card to its place in the last state.</summary>
    protected virtual void ShowAgain() => Table.VisualiseCards(Data.Cards);

    protected void PlayCardSound() => (IsDealing ? "game.general.deal_card" : "game.general.play_card").PlaySound();

    private async Task<CardTransaction> NextMove(CancellationToken ct)
    {
        isAsking = true;
        try
        {
            return await NextEvent.Value<CardTransaction>(
                handler => Table.OnCardPlayedByPlayer += handler, handler => Table.OnCardPlayedByPlayer -= handler, ct);
        }
        finally
        {
            isAsking = false;
        }
    }
}
