using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The card table of a running game, as large as its parent. It shows each state that it gets, and moves the cards
/// to their places. It reports the player's moves with <see cref="OnCardPlayedByPlayer"/>.
/// </summary>
/// <param name="describe">Gives the table's description. It is called again when the window's size changes.</param>
/// <param name="mapper">Translates between the regions of the state and those of the table.</param>
/// <param name="game">Sorts and arranges the cards, and decides what the player can do with them.</param>
/// <param name="deck">The cards' looks.</param>
public sealed class Visualizer(Func<GameVisualData> describe, RegionMapper mapper, IVisualBehaviourProvider game, CardDeck deck)
    : Component, ISizeChanged, ILateUpdated
{
    /// <summary>The height of the largest table for a width. In a higher window the cards don't get larger.</summary>
    private const float HeightPerWidth = 9 / 16f;

    private const double ResizeSeconds = 0.2;

    /// <summary>Two taps within this time and distance are a double click.</summary>
    private const double DoubleClickSeconds = 0.25;
    private const float DoubleClickSlack = 12;

    private readonly Dictionary<int, CardVisual> visuals = [];
    private readonly HashSet<CardVisual> dropped = [];
    private IReadOnlyList<Region> regions = [];
    private IReadOnlyList<CardVisual> shown = [];
    private SceneObject container = null!;
    private Vector2 size;
    private bool hasChanged;
    private (Vector2 Place, double Time) lastTap;

    /// <summary>Raised for every card that was dropped on a region or tapped.</summary>
    public event Action<CardTransaction>? OnCardPlayedByPlayer;

    /// <summary>The design of the cards, from the next state on.</summary>
    public CardDeck Deck { get; set; } = deck;

    /// <summary>The size of a card at a scale of 1; zero until the first state is shown.</summary>
    public Vector2 CardSize { get; private set; }

    /// <summary>Shows the cards of a state. Cards whose place has changed move there, except those that the player is dragging.</summary>
    public void VisualiseCards(IEnumerable<Card> cards)
    {
        if (regions.Count == 0)
            ReadRegions();
        shown = [.. cards.Select(Learn)];
        dropped.Clear();
        Arrange(game.AnimateCard);
        foreach (var card in shown)
        {
            // A card that waits for its turn to move isn't turned over yet.
            if (!card.HasToDepart)
                card.TurnOver();
        }
        ChooseBehaviours();
    }

    /// <summary>The card on the table with the id of this one, which it shows from now on.</summary>
    public CardVisual GetCard(Card card)
    {
        var visual = Learn(card);
        visual.TurnOver();
        return visual;
    }

    public CardVisual? GetCardByID(int id) => visuals.GetValueOrDefault(id);

    public bool HasRegion(byte id) => regions.Any(region => region.Id == id);

    /// <summary>The middle of a region; the table's corner if there is no such region.</summary>
    public Vector2 GetPosOfRegion(byte id) => regions.FirstOrDefault(region => region.Id == id)?.Area.Centre ?? Vector2.Zero;

    /// <summary>The region under the middle of a card; <see cref="Card.NoRegion"/> if there is none.</summary>
    public byte RegionBelow(CardVisual card) => RegionsAt(card.Object.Position).FirstOrDefault()?.Id ?? Card.NoRegion;

    /// <summary>Converts a part of this table from fractions to the units in which cards move.</summary>
    public Area AreaOf(Area part) => new(part.Min * container.Size, part.Size * container.Size);

    void ISizeChanged.SizeChanged()
    {
        var before = size;
        ReadRegions();
        Arrange(transition => transition.Card.AnimateCard(transition.Position, ResizeSeconds));
        // Cards outside all regions keep their relative place on the table.
        foreach (var card in shown)
        {
            if (card is { Card.Region: Card.NoRegion, Place: { } place } && before != Vector2.Zero)
                card.AnimateCard(place with { Position = place.Position * size / before }, ResizeSeconds);
        }
    }

    void ILateUpdated.LateUpdate()
    {
        if (!hasChanged)
            return;
        hasChanged = false;
        var covered = new HashSet<(Vector2, float, float)>();
        var above = new Dictionary<byte, CardVisual>();
        foreach (var card in shown.OrderByDescending(card => card.Object.Order))
        {
            var (place, rotation, scale) = (card.Object.Position, card.Object.Rotation, card.Object.Scale.X);
            card.IsDrawn = !card.IsAtRest || covered.Add((place, rotation, scale)) || card.Place is { Shadow: true };
            if (!card.IsHeld)
                card.IsCovered = card.Place is { Covered: true } && above.TryGetValue(card.Region, out var next) && LiesOn(next, card);
            above[card.Region] = card;
        }
    }

    protected override void Created() => container = new SceneObject("cards", Object)
    {
        AnchorMin = Vector2.Zero,
        AnchorMax = Vector2.One,
        Pivot = Vector2.Zero,
    };

    private void ReadRegions()
    {
        container.LayoutNow();
        size = container.Size;
        var table = describe();
        regions = [.. table.Regions.Select(data => new Region(mapper.Reverse(data.Id), data, AreaOf(data.Rect)))];
        var height = table.CardHeight * MathF.Min(container.Height, container.Width * HeightPerWidth);
        CardSize = new(height * CardFaces.Width / CardFaces.Height, height);
        foreach (var card in visuals.Values)
            card.Object.Size = CardSize;
    }

    /// <summary>Updates a card from the state. A new card is invisible until it lies in a region.</summary>
    private CardVisual Learn(Card card)
    {
        if (!visuals.TryGetValue(card.ID, out var visual))
        {
            // The place is measured from the table's corner, so a card arrives right even while the window changes its size.
            visual = new SceneObject($"Card {card.ID}", container)
            {
                AnchorMin = Vector2.Zero,
                AnchorMax = Vector2.Zero,
                Size = CardSize,
                Active = false,
            }.Add<CardVisual>();
            visual.OnPickedUp += () => Arrange(game.AnimateCard);
            visual.OnDropped += Dropped;
            visual.OnPutBack += PutBack;
            visual.OnTapped += Tapped;
            visual.OnSettled += () => hasChanged = true;
            visuals.Add(card.ID, visual);
        }
        visual.Learn(card, Deck);
        return visual;
    }

    /// <summary>Arranges all regions, and moves the cards whose place has changed.</summary>
    private void Arrange(Action<CardTransition> animate)
    {
        foreach (var region in regions.DistinctBy(region => region.Id))
        {
            var order = Comparer<Card>.Create(game.GetSort(region.Data.Sort));
            var cards = shown
                .Where(card => card.Card.Region == region.Id && !card.IsHeld && !dropped.Contains(card))
                .OrderBy(card => card.Card, order)
                .ToList();
            // A card without a place was dropped, and flies back.
            var arrived = cards.ConvertAll(card => card.Region != region.Id || card.Place is null);
            foreach (var (card, place) in cards.Zip(game.GetLayout(region.Data).GetLayout(region.Area, cards)))
            {
                var from = card.Region;
                card.Region = region.Id;
                if (from == Card.NoRegion)
                    game.BringCard(new(card, place, from, region.Id));
                else if (card.GoesTo(place))
                    card.Take(place);
                else
                    animate(new(card, place, from, region.Id));
            }
            // A card that comes to lie on top is drawn above all others on its way. One that comes to lie between others isn't.
            for (var i = cards.Count - 1; i >= 0 && arrived[i]; i--)
                cards[i].FlyAbove();
        }
        hasChanged = true;
    }

    private void Dropped(CardVisual card, IReadOnlyList<CardVisual> carried, PointerEvent pointer)
    {
        card.LetGo();
        foreach (var other in carried)
            other.LetGo();

        var target = RegionsAt(pointer.In(container)).FirstOrDefault()
            ?? RegionsAt(card.Object.Position).FirstOrDefault(region => region.Id != card.Region);
        if (OnCardPlayedByPlayer is { } played && target is not null)
        {
            // The cards stay where they were dropped until the game sends the next state.
            dropped.UnionWith([card, .. carried]);
            played(new(card.Card.ID, card.Region, target.Id));
        }
        else
        {
            PutBack();
        }
    }

    /// <summary>Returns the cards that the player holds to their places. The turn may have changed meanwhile.</summary>
    private void PutBack()
    {
        foreach (var card in shown.Where(card => card.IsHeld))
            card.LetGo();
        Arrange(game.AnimateCard);
        ChooseBehaviours();
    }

    private void ChooseBehaviours()
    {
        foreach (var card in shown)
        {
            if (!card.IsHeld && regions.FirstOrDefault(region => region.Id == card.Region) is { } region)
                card.Behaviour = game.GetCardBehaviour(region.Data.Behaviour, card);
        }
    }

    private void Tapped(CardVisual card, byte to, PointerEvent pointer)
    {
        // The second click of a double click isn't meant for a card that the first one has uncovered. Only hidden cards can be drawn that fast.
        if (card.IsFaceUp && Clock.Time - lastTap.Time < DoubleClickSeconds && Vector2.Distance(pointer.Position, lastTap.Place) < DoubleClickSlack)
            return;
        lastTap = (pointer.Position, Clock.Time);
        OnCardPlayedByPlayer?.Invoke(new(card.Card.ID, card.Region, to));
    }

    /// <summary>Whether a card lies in the same column as the other one, and not still on its way there.</summary>
    private static bool LiesOn(CardVisual card, CardVisual other)
    {
        var apart = Vector2.Abs(card.Object.Position - other.Object.Position);
        return apart.X < 1 && apart.Y < other.Size.Y;
    }

    private IEnumerable<Region> RegionsAt(Vector2 point) => regions.Where(region => region.Area.Contains(point));

    private sealed record Region(byte Id, RegionData Data, Area Area);
}
