using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>The cards of a patience: a tap sends a card where it should go, and a drag takes along what lies on it.</summary>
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
    /// Waits until the player plays or turns up a card, or draws. A card that is dropped goes to the pile under the pointer,
    /// or else to the one that it lies on: who took it by its edge need not aim.
    /// </summary>
    public Task<SolitaireData> AskTurn(CancellationToken ct) => Ask(
        move => Take(move) ?? Take(move with { RegionToId = Table.RegionBelow(Table.GetCardByID(move.CardId)!) }),
        ct);

    /// <summary>Lights up the card to move for a moment, or the pile that it will be drawn from.</summary>
    public void HighlightHint(AiMoveData move)
    {
        if (move.CardToMove == Card.None)
            return;
        var card = Data.Cards.GetCard(move.CardToMove.ID);
        if (card.Region == StockPile || (card.Region == TalonPile && !Data.IsLastCardInTalon(card)))
            card = Data.Cards.In(Data.Cards.AnyIn(StockPile) ? StockPile : TalonPile)[^1];
        StopHintHighlight();
        // Those that lie on it go along.
        hinted = [Table.GetCard(card), .. Data.GetAllAttachedToMe(card).Select(Table.GetCard)];
        foreach (var lit in hinted)
            lit.Highlighted = true;
        endOfHint = Table.After(HintHighlightDuration, StopHintHighlight);
    }

    /// <summary>Lets the cards that a state has moved follow each other to their places, at a pace that the eye can keep.</summary>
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

    /// <summary>All cards dance out of their piles and stand around the table, until the next deal.</summary>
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
            "draw" => new SelectCardBehaviour(TalonPile),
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

    /// <summary>The state after a card went from one region to another; nothing where that is no move.</summary>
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

    /// <summary>How long a card waits for those before it.</summary>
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

    /// <summary>The deal goes from row to row, each of which begins a column further on.</summary>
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

    /// <summary>Whether a column waits for the player to turn its last card up, which a light around the card tells.</summary>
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
