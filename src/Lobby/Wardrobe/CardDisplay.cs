using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>A row of cards on the table, and perhaps a small pile beside it. A press on any card counts for the whole display.</summary>
public sealed class CardDisplay : Component
{
    /// <summary>The number of cards in the row.</summary>
    public const int Count = 13;

    private const float DealSeconds = 1;
    private const float PileSeconds = 1;
    private const float PileDelay = 0.2f;
    private const float LeaveSeconds = 0.4f;

    /// <summary>The height at which a part is out of sight, seen from the display.</summary>
    private const float Away = -1000;

    private readonly SceneObject row = new("row");
    private readonly SceneObject pile = new("pile");
    private readonly List<Sprite> cards = [];
    private readonly float step;
    private readonly Vector2 pilePlace;

    private CardDisplay(float width, float step, int pileCount, Vector2 pilePlace)
    {
        (this.step, this.pilePlace) = (step, pilePlace);
        var size = new Vector2(width, width * CardFaces.Height / CardFaces.Width);
        row.Size = size with { X = width + (step * (Count - 1)) };
        pile.Size = size * 1.5f;
        for (var number = 0; number < Count + pileCount; number++)
            cards.Add(new SceneObject("card", number < Count ? row : pile) { Size = size }.Add(new Sprite()));
        pile.Add(new PileLayout { Radius = width, SpaceBetweenCards = 18 });
        Rest();
    }

    public event Action? Pressed;

    /// <param name="width">The width of a card.</param>
    /// <param name="step">The distance from one card to the next.</param>
    /// <param name="pileCount">The number of cards in the pile.</param>
    /// <param name="pilePlace">The place of the pile, from the middle of the row.</param>
    public static CardDisplay Make(float width, float step, int pileCount = 0, Vector2 pilePlace = default) =>
        new SceneObject("display").Add(new CardDisplay(width, step, pileCount, pilePlace));

    /// <summary>Where the first card of a row stands. If the number of cards is even, it stands a card's width farther to the left.</summary>
    public static float FirstPlace(int count, float step, float width) => (-step * (count / 2)) - (count % 2 == 0 ? width : 0);

    /// <summary>Shows these sides, from the last card to the first. If there are too few, they repeat.</summary>
    public void SetData(IReadOnlyList<CardSide?> sides)
    {
        for (var number = 0; number < cards.Count; number++)
            cards[^(number + 1)].Artwork = sides[number % sides.Count]?.With(CardHalo.Shadow);
    }

    /// <summary>Deals the row, card by card from a point of the world, while the pile slides in.</summary>
    public Task Show(Vector2 dealFrom, CancellationToken ct)
    {
        Rest();
        Object.Active = true;
        var moves = new Sequence();
        foreach (var card in row.Children)
            moves.Append(card.GlideTo(card.Position, DealSeconds / Count).From(row.FromWorld(dealFrom)));
        moves.Insert(PileDelay, pile.GlideTo(pilePlace, PileSeconds).From(pilePlace with { Y = Away }));
        return moves.AwaitCompletion(ct);
    }

    public async Task Hide(CancellationToken ct)
    {
        Rest();
        await new Sequence()
            .Join(row.GlideTo(new Vector2(0, Away), LeaveSeconds).With(Ease.InQuad))
            .Join(pile.GlideTo(pilePlace with { Y = Away }, LeaveSeconds).With(Ease.InQuad))
            .AwaitCompletion(ct);
        Object.Active = false;
        Rest();
    }

    protected override void Created()
    {
        foreach (var part in new[] { row, pile })
        {
            part.Parent = Object;
            part.Add(new ClickZone { TakesFocus = false }).Clicked += () => Pressed?.Invoke();
        }
        Object.Active = false;
    }

    /// <summary>Ends all moves, and puts each card in its place.</summary>
    private void Rest()
    {
        foreach (var part in row.Children.Append(row).Append(pile))
            part.StopTweens();
        (row.Position, pile.Position) = (Vector2.Zero, pilePlace);
        var first = FirstPlace(Count, step, cards[0].Object.Width);
        for (var number = 0; number < Count; number++)
            row.Children[number].Position = new Vector2(first + (number * step), 0);
    }
}
