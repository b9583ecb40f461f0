using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>The cards of Solitaire. A tap sends a card to the best place, and a drag also carries the cards that lie on it.</summary>
public sealed class SolitaireCardVisualizer(TableSetup<SolitaireData> table)
    : CardVisualizer<SolitaireData>(table.Start, TableOfOne.Description, TableOfOne.Mapper, table.Decks[table.Players.Local])
{
    private const double Stagger = 0.1;
    private const double HintHighlightDuration = 2;

    private const double FinishSeconds = 2;

    private bool isFinishing;
    private bool isCelebrating;
    private IReadOnlyList<CardVisual> hinted = [];
    private ScheduledCall? endOfHint;

    public override void PushGame(SolitaireData data)
    {
        StopHintHighlight();
        isCelebrating &= data.Phase == SolitairePhase.End;
        isFinishing = false;
        base.PushGame(data);
        foreach (var card in data.Cards)
            Table.GetCardByID(card.ID)?.Highlighted = IsToTurnUp(card.ID);
    }

    /// <summary>
    /// Waits until the player plays a card, turns one up, or draws. A dropped card goes to the pile under the pointer. If
    /// it can't go there, it goes to the pile under the card's middle, so that the player can hold it by its edge.
    /// </summary>
    public Task<SolitaireData> AskTurn(CancellationToken ct) => Ask(
        move => Take(move) ?? Take(move with { RegionToId = Table.RegionBelow(Table.GetCardByID(move.CardId)!) }),
        ct);

    /// <summary>Highlights the card to move for a moment, or the pile from which it will be drawn.</summary>
    public void HighlightHint(AiMoveData move)
    {
        if (move.CardToMove == Card.None)
            return;
        var card = Data.Cards.GetCard(move.CardToMove.ID);
        if (card.Region == StockPile || (card.Region == TalonPile && !Data.IsLastCardInTalon(card)))
            card = Data.Cards.In(Data.Cards.AnyIn(StockPile) ? StockPile : TalonPile)[^1];
        StopHintHighlight();
        // The cards that lie on the hinted card move with it.
        hinted = [Table.GetCard(card), .. Data.GetAllAttachedToMe(card).Select(Table.GetCard)];
        foreach (var lit in hinted)
            lit.Highlighted = true;
        endOfHint = Table.After(HintHighlightDuration, StopHintHighlight);
    }

    /// <summary>Moves all changed cards to their places in the new state, one after the other, slowly enough to watch.</summary>
    public async Task Finish(SolitaireData next, CancellationToken ct)
    {
        isFinishing = true;
        var waiting = new Queue<Card>(Data.Cards
            .Where(card => card.Region != next.Cards.GetCard(card.ID).Region)
            .OrderBy(card => next.Cards.GetCard(card.ID).LastPlayedOrder));
        var pace = Math.Min(Stagger, FinishSeconds / waiting.Count);
        while (waiting.TryDequeue(out _))
        {
            Table.VisualiseCards(next.Cards.Select(card => waiting.FirstOrDefault(other => other.ID == card.ID, card)));
            await Clock.FrameDelay(pace, ct);
        }
    }

    /// <summary>Moves all cards from their piles to a ring around the table, where they stay until the next deal.</summary>
    public void Celebrate()
    {
        isCelebrating = true;
        ShowAgain();
    }

    public override ICardLayout GetLayout(RegionData region) => isCelebrating && TableOfOne.Mapper.Reverse(region.Id) is var id && IsFoundation(id)
        ? new RingLayout(Table.AreaOf(TableOfOne.Whole.Rect), FoundationPiles.IndexOf(id), FoundationPiles.Length)
        : base.GetLayout(region);

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card)
    {
        var id = card.Card.ID;
        return behaviour switch
        {
            _ when isFinishing || Data.Phase != SolitairePhase.Play => new IgnoreBehaviour(),
            "draw" when card.Card == Data.Cards.In(StockPile)[^1] => new SelectCardBehaviour(TalonPile),
            "talon" when !Data.IsLastCardInTalon(card.Card) => new IgnoreBehaviour(),
            "tableau" when Data.CanFlipCard(id) => new SelectCardBehaviour(card.Card.Region),
            "tableau" when !card.IsFaceUp => new IgnoreBehaviour(),
            "tableau" or "talon" or "foundation" => new TapCardBehaviour(
                Data.GetOptimalMove(id), [.. Data.GetAllAttachedToMe(card.Card).Select(Table.GetCard)]),
            _ => new IgnoreBehaviour(),
        };
    }

    public override void AnimateCard(CardTransition transition) =>
        transition.Card.AnimateCard(transition.Position, delay: DelayOf(transition), onStart: PlayCardSound);

    /// <summary>The state after a card has moved from one region to another; null if that isn't an allowed move.</summary>
    private SolitaireData? Take(CardTransaction move)
    {
        var turn = (move.RegionFromId, move.RegionToId) switch
        {
            (StockPile, TalonPile) => new SolitaireTurn(SolitaireAction.DrawCards),
            var (from, to) when from == to => new SolitaireTurn(SolitaireAction.Flip, move.CardId),
            var (_, to) => new SolitaireTurn(SolitaireAction.PlayCard, move.CardId, to),
        };
        return turn.IsAllowed(Data) ? turn.Apply(Data) : null;
    }

    /// <summary>The seconds that a card waits for the cards before it.</summary>
    private double DelayOf(CardTransition transition)
    {
        var (card, drawn) = (transition.Card.Card, Data.Config.NextTalonCardsCount);
        return (transition.From, transition.To) switch
        {
            _ when isCelebrating => 0.02 * CardOrders.AceLow.IndexOf(card.Face),
            (DealPile, StockPile) => Stagger * TableauPiles.Length * (TableauPiles.Length + 1) / 2,
            (DealPile, var to) when IsTableau(to) => Stagger * PlaceInDeal(Data.Cards.In(to).IndexOf(card), TableauPiles.IndexOf(to)),
            (StockPile, TalonPile) when drawn > 1 => Stagger * Math.Max(0, drawn - FromTop(card)),
            _ => 0,
        };
    }

    /// <summary>The place of a card in the order of the deal. It goes from row to row, and each row begins one column further to the right.</summary>
    private static int PlaceInDeal(int row, int column) => (row * TableauPiles.Length) - (row * (row - 1) / 2) + column;

    private int FromTop(Card card)
    {
        var talon = Data.Cards.In(TalonPile);
        return talon.Length - talon.IndexOf(card);
    }

    private void StopHintHighlight()
    {
        endOfHint?.Dispose();
        foreach (var lit in hinted)
            lit.Highlighted = IsToTurnUp(lit.Card.ID);
        hinted = [];
    }

    /// <summary>Whether the player has to turn up this card, the last of its column. A light around the card shows that.</summary>
    private bool IsToTurnUp(int card) => Data.Phase == SolitairePhase.Play && Data.CanFlipCard(card);

    /// <summary>A part of a ring of cards around the table.</summary>
    private sealed class RingLayout(Area table, int part, int parts) : ICardLayout
    {
        private const float Scale = 0.62f;

        public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) => cards.Select((card, i) =>
        {
            var angle = MathF.Tau * (part + ((i + 0.5f) / cards.Count)) / parts;
            var (sin, cos) = MathF.SinCos(angle);
            var radii = (table.Size / 2) - new Vector2(card.Size.Y * Scale * 0.6f);
            return new CardPosition(table.Centre + (radii * new Vector2(sin, cos)), -angle * 180 / MathF.PI, Scale, i);
        });
    }
}
