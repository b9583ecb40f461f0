/*
 * Shows a deck on a table and carries out the moves that a player makes with it. A change goes
 * through Show, which stores the new deck and passes it to the visualiser. Moves by hand arrive as
 * an event in Play, which a derived table can override to refuse some.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table.Gallery;

/// <summary>A table without rules: a face-up card can be moved anywhere.</summary>
internal class DemoTable : IVisualBehaviourProvider
{
    public DemoTable(SceneObject root, GameVisualData description, RegionMapper mapper)
    {
        new SceneObject("cloth", root).Fill().Add<Sprite>().Artwork = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        var looks = new CardDeck(
            PackagedContent.Backs[CardContentConstants.DefaultBackId], PackagedContent.Fronts[CardContentConstants.DefaultFrontId]);
        // The visualiser gets this object before the constructor of a derived class has run its
        // body.
        Table = new SceneObject("table", new SceneObject("screen", root).Add<Canvas>()).Fill()
            .Add(new Visualizer(() => description, mapper, this, looks));
        Table.OnCardPlayedByPlayer += Play;
    }

    public Visualizer Table { get; }

    /// <summary>
    /// The fixed seed gives the same order of cards on each run, so the pages look alike.
    /// </summary>
    protected Deck Cards { get; private set; } = CardUtils.GenerateDeck().Shuffle(new Random(5));

    /// <summary>Moves the next cards of the deck to a region.</summary>
    public DemoTable Put(byte region, int count, bool faceUp = true)
    {
        // Cards that already lie in a region are skipped, so successive calls don't take the same
        // card. If fewer than count are left, only those move.
        Show(Cards.Move(Cards.Where(card => card.Region == Card.NoRegion).Take(count), region, faceUp));
        return this;
    }

    public virtual CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) =>
        card.Card.IsKnown ? new BasicCardBehaviour() : new IgnoreBehaviour();

    protected void Show(Deck next)
    {
        Cards = next;
        Table.VisualiseCards(Cards);
    }

    protected virtual void Play(CardTransaction move)
    {
        Log.Info($"{move}");
        Show(Cards.Move(Cards.GetCard(move.CardId), move.RegionToId));
    }
}
