using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The card table of a running game, as large as its parent. It shows every state that it is given and sends the cards
/// to their places; what the player does with them comes back as <see cref="OnCardPlayedByPlayer"/>.
/// </summary>
/// <param name="describe">What the table looks like; asked again when the window has another size.</param>
/// <param name="mapper">Which region of the state is which on the table.</param>
/// <param name="game">Sorts and lays out the cards and says what can be done with them.</param>
/// <param name="deck">The cards' looks.</param>
public sealed class Visualizer(Func<GameVisualData> describe, RegionMapper mapper, IVisualBehaviourProvider game, CardDeck deck)
    : Component, ISizeChanged, ILateUpdated
{
    /// <summary>The table keeps these proportions when the window does not: a high window shows no larger cards.</summary>
    private const float HeightPerWidth = 9 / 16f;

    private const double ResizeSeconds = 0.2;

    /// <summary>Two taps so close to each other, in time and in pixels, are a double click.</summary>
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

    /// <summary>The looks of the cards from the next state on.</summary>
    public CardDeck Deck { get; set; } = deck;

    /// <summary>At a scale of 1; nothing before the first state is shown.</summary>
    public Vector2 CardSize { get; private set; }

    /// <summary>
    /// Shows the cards of a state. Those that lie elsewhere now go to their places; one that the player is dragging
    /// stays in the hand.
    /// </summary>
    public void VisualiseCards(IEnumerable<Card> cards)
    {
        if (regions.Count == 0)
            ReadRegions();
        shown = [.. cards.Select(Learn)];
        dropped.Clear();
        Arrange(game.AnimateCard);
        foreach (var card in shown)
        {
            // A card turns over on its way, not while it waits for it.
            if (!card.HasToDepart)
                card.TurnOver();
        }
        ChooseBehaviours();
    }

    /// <summary>The card on the table, which shows this copy of it from now on.</summary>
    public CardVisual GetCard(Card card)
    {
        var visual = Learn(card);
        visual.TurnOver();
        return visual;
    }

    public CardVisual? GetCardByID(int id) => visuals.GetValueOrDefault(id);

    public bool HasRegion(byte id) => regions.Any(region => region.Id == id);

    /// <summary>The middle of a region, or the table's corner where there is none.</summary>
    public Vector2 GetPosOfRegion(byte id) => regions.FirstOrDefault(region => region.Id == id)?.Area.Centre ?? Vector2.Zero;

    /// <summary>The region that the middle of a card lies in, or no region.</summary>
    public byte RegionBelow(CardVisual card) => RegionsAt(card.Object.Position).FirstOrDefault()?.Id ?? Card.NoRegion;

    /// <summary>A part of this table, told in fractions of it, in the units in which cards move.</summary>
    public Area AreaOf(Area part) => new(part.Min * container.Size, part.Size * container.Size);

    void ISizeChanged.SizeChanged()
    {
        var before = size;
        ReadRegions();
        Arrange(transition => transition.Card.AnimateCard(transition.Position, ResizeSeconds));
        // What lies outside all regions keeps its place on the table.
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
        foreach (var card in shown.OrderByDescending(card => card.Object.Order))
        {
            var (place, rotation, scale) = (card.Object.Position, card.Object.Rotation, card.Object.Scale.X);
            card.IsDrawn = !card.IsAtRest || covered.Add((place, rotation, scale)) || card.Place is { Shadow: true };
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

    /// <summary>Tells a card what the state says about it. A new card is not seen before it lies in a region.</summary>
    private CardVisual Learn(Card card)
    {
        if (!visuals.TryGetValue(card.ID, out var visual))
        {
            visual = new SceneObject($"Card {card.ID}", container) { Size = CardSize, Active = false }.Add<CardVisual>();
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

    /// <summary>Lays out all regions and moves the cards that do not lie right.</summary>
    private void Arrange(Action<CardTransition> animate)
    {
        foreach (var region in regions.DistinctBy(region => region.Id))
        {
            var order = Comparer<Card>.Create(game.GetSort(region.Data.Sort));
            var cards = shown
                .Where(card => card.Card.Region == region.Id && !card.IsHeld && !dropped.Contains(card))
                .OrderBy(card => card.Card, order)
                .ToList();
            var arrived = cards.ConvertAll(card => card.Region != region.Id);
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
            // Who comes to lie on top flies above everything; who slips in between others does so from the start.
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
            // The cards stay where they were dropped until the game has answered with a state.
            dropped.UnionWith([card, .. carried]);
            played(new(card.Card.ID, card.Region, target.Id));
        }
        else
        {
            PutBack();
        }
    }

    /// <summary>What the player holds returns to its place. Meanwhile the turn may have come or gone.</summary>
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
        // Who clicks twice has not yet seen what the first click uncovered or turned up. Face-down cards may be drawn that fast.
        if (card.IsFaceUp && Clock.Time - lastTap.Time < DoubleClickSeconds && Vector2.Distance(pointer.Position, lastTap.Place) < DoubleClickSlack)
            return;
        lastTap = (pointer.Position, Clock.Time);
        OnCardPlayedByPlayer?.Invoke(new(card.Card.ID, card.Region, to));
    }

    private IEnumerable<Region> RegionsAt(Vector2 point) => regions.Where(region => region.Area.Contains(point));

    private sealed record Region(byte Id, RegionData Data, Area Area);
}
