/*
 * Follows the picture and width of a single card while the table is given new states of it. A turn
 * narrows the card, swaps the artwork near the middle and widens it again, so stepping the loop to
 * either side of 0.3 seconds tells which side shows. Other tests change the card during a turn, or
 * check the dimming that its behaviour causes.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Table.Tests;

public sealed class CardVisualTests : TableTest
{
    private static readonly Artwork Back = Artworks.Of(CardBacks.All[0], CardHalo.Shadow);

    private Sprite Picture => Visual(0).Object.Find<Sprite>()!;

    private Artwork? Shown => Picture.Artwork;

    /// <summary>
    /// 1 when the card lies flat, and less while it turns.
    /// </summary>
    private float Width => Visual(0).Object.Children[0].Scale.X;

    [Fact]
    public void A_card_turns_over_in_six_tenths_of_a_second()
    {
        Show(Card(0, Hand, known: false));
        Table.VisualiseCards([Card(0, Hand)]);
        // Just before the middle of the turn the old side still shows; at 0.35 seconds it is the
        // new one, and at 0.65 the turn is over.
        Loop.Step(0.25);
        Assert.Equal(Back, Shown);
        Assert.InRange(Width, 0.01f, 0.9f);

        Loop.Step(0.1);
        Assert.Equal(Face(CardFace.Ace), Shown);
        Assert.InRange(Width, 0.01f, 0.9f);

        Loop.Step(0.3);
        Assert.Equal(1, Width);
    }

    [Fact]
    public void A_card_that_is_turned_back_at_once_shows_its_back_in_the_end()
    {
        Show(Card(0, Hand, known: false));
        Table.VisualiseCards([Card(0, Hand)]);
        Loop.Step(0.1);
        // After 0.1 seconds the back is still up, so the second turn begins before the first has
        // swapped the artwork.
        Table.VisualiseCards([Card(0, Hand).Anonymize()]);
        Loop.Step(1);

        Assert.Equal((Back, 1), (Shown, Width));
    }

    [Fact]
    public void A_card_whose_face_is_taken_away_shows_it_until_it_has_turned()
    {
        Show(Card(0, Hand));
        Table.VisualiseCards([Card(0, Hand).Anonymize()]);
        Loop.Step(0.25);
        Assert.Equal(Face(CardFace.Ace), Shown);
        Loop.Step(0.1);
        Assert.Equal(Back, Shown);
    }

    [Fact]
    public void The_face_comes_from_each_state_even_while_the_card_turns()
    {
        Show(Card(0, Hand));
        Show(Card(0, Hand, CardFace.Nine));
        Assert.Equal(Face(CardFace.Nine), Shown);

        Show(Card(0, Hand).Anonymize());
        Table.VisualiseCards([Card(0, Hand)]);
        Loop.Step(0.5);
        // The ace became known half a second ago, so its turn has passed the middle but not ended
        // when the face changes to the ten.
        Table.VisualiseCards([Card(0, Hand, CardFace.Ten)]);
        Loop.Step(0.5);
        Assert.Equal(Face(CardFace.Ten), Shown);
    }

    [Fact]
    public void A_card_that_cannot_be_played_is_dimmed_until_it_can()
    {
        Behaviour = _ => new DisabledBehaviour();
        Show(Card(0, Hand, known: false));
        // A hidden card keeps its full colour, even though its behaviour is the disabled one.
        Assert.Equal(Tavorin.Nimbrel.Engine.Color.White, Picture.Color);
        Show(Card(0, Hand));
        Assert.True(Picture.Color.R < 0.8f);

        Behaviour = card => new TapCardBehaviour(Pile);
        Show(Card(0, Hand));
        Assert.Equal(Tavorin.Nimbrel.Engine.Color.White, Picture.Color);
    }

    private static Artwork Face(CardFace face) => Artworks.Of(CardSuit.Spades, face, CardFaceSet.Classic, CardHalo.Shadow);
}
