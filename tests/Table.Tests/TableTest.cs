/*
 * Gives card tests a Visualizer with three regions in a scene of 1280 × 720. A test shows cards
 * with Show, moves them with the pointer, and reads the resulting moves from Played. The class is
 * also the behaviour provider of the table, and passes each request on to the replaceable
 * Behaviour. Regions is read through a lambda, so a test may replace it before it shows cards.
 */
using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Tests;

/// <summary>A small table with a hand and two piles that overlap, stepped by hand.</summary>
public abstract class TableTest : LoopTest, IVisualBehaviourProvider
{
    protected const byte Pile = 1, Hand = 2, Corner = 3;

    /// <summary>
    /// The pile covers x 384 to 768 and y 360 to 576, the corner x 640 to 1152 and y 432 to 648. So
    /// (700, 500) lies in both, (500, 400) only in the pile, and (40, 700) in no region.
    /// </summary>
    protected static readonly Vector2 InPile = new(500, 400), InBoth = new(700, 500), Nowhere = new(40, 700);

    private static readonly CardDeck Looks = new(
        PackagedContent.Backs[CardContentConstants.DefaultBackId], PackagedContent.Fronts[CardContentConstants.DefaultFrontId]);

    protected TableTest()
    {
        Loop.Scene.Root.Size = new(1280, 720);
        Table = new SceneObject("table", Loop.Scene.Root).Fill().Add(new Visualizer(
            () => new GameVisualData(Regions), new RegionMapper([(Pile, "pile"), (Hand, "hand"), (Corner, "corner")]), this, Looks));
        // This is the only handler of the event here; a test can remove it to get a table where
        // nobody takes the move.
        Table.OnCardPlayedByPlayer += Played.Add;
    }

    protected Visualizer Table { get; }

    protected List<CardTransaction> Played { get; } = [];

    protected IReadOnlyList<RegionData> Regions { get; set; } =
    [
        new("pile", RegionData.Between(0.3f, 0.5f, 0.6f, 0.8f), new StackLayout()),
        new("corner", RegionData.Between(0.5f, 0.6f, 0.9f, 0.9f), new StackLayout()),
        new("hand", RegionData.Between(0.2f, 0, 0.8f, 0.25f), new LinearLayout()),
    ];

    protected Func<CardVisual, CardBehaviour> Behaviour { get; set; } = card => new BasicCardBehaviour();

    public CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) => Behaviour(card);

    /// <summary>
    /// LastPlayedOrder follows the id, so cards made here have a definite order unless a test
    /// overwrites it.
    /// </summary>
    protected static Card Card(int id, byte region, CardFace face = CardFace.Ace, bool known = true) =>
        new(id) { Region = region, Face = face, Suit = CardSuit.Spades, IsKnown = known, LastPlayedOrder = id };

    protected static Card[] HandOf(int count) => [.. Enumerable.Range(0, count).Select(id => Card(id, Hand))];

    /// <summary>Shows a state and waits until no card moves any more.</summary>
    protected void Show(params IEnumerable<Card> cards)
    {
        Table.VisualiseCards(cards);
        Loop.Step(1);
    }

    protected CardVisual Visual(int id) => Table.GetCardByID(id)!;

    protected Vector2 PlaceOf(int id) => Visual(id).Object.WorldPosition;

    /// <summary>
    /// Leaves the card held. The caller has to release the pointer, and the 0.1 seconds count
    /// towards the length of the press.
    /// </summary>
    protected void Drag(int id, Vector2 to)
    {
        Loop.Pointer.Press(PlaceOf(id));
        Loop.Pointer.Move(to);
        Loop.Step(0.1);
    }
}
