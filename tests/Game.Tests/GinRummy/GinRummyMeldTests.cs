/*
 * Tests how Gin Rummy finds the best melds of a hand and how deadwood is laid off on the melds of
 * another. Hand-picked cases fix the results and the choice between equals, and thousands of
 * random hands are compared with PlainMelds, a second implementation of the same rules. Melds are
 * compared as text, so the order of melds and of cards within them matters too. The random source
 * is seeded, which makes a failure repeatable.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.Tests.CardNames;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummyMeldTests : LoopTest
{
    private static readonly Deck Deck = CardUtils.GenerateDeck();

    private readonly Random random = new(7);

    /// <summary>
    /// The ace is low: QH KH AH is no run, so 10 + 10 + 1 = 21 points stay. In the third case the
    /// run and the set of queens both leave 29.
    /// </summary>
    [Theory]
    [InlineData("AS KH 2C QS", "", 23)]
    [InlineData("AS 2S 3S QH KH AH", "AS 2S 3S", 21)]
    // A run comes before a set that is worth the same, ...
    [InlineData("JS QS KS QH QD 2C 7D", "JS QS KS", 29)]
    // ... small melds before large ones, ...
    [InlineData("4S 5S 6S 7S 7H 7D 7C 2C 3D KH", "7H 7D 7C 7S, 4S 5S 6S", 15)]
    // ... and so two short runs before a long one.
    [InlineData("AS 2S 3S 4S 5S 6S 9H 9D 9C KD", "AS 2S 3S, 9D 9C 9H, 4S 5S 6S", 10)]
    [InlineData("AS 2S 3S 4S 5S 6S 7S 8S 9S TS JS", "AS 2S 3S 4S 5S 6S 7S 8S, 9S TS JS", 0)]
    public void The_best_melds_leave_the_least_deadwood(string hand, string melds, int deadwood)
    {
        var cards = Cards(hand);

        var best = GinRummyRules.GetBestMelds(cards);

        Assert.Equal(melds, Write(best));
        Assert.Equal(deadwood, cards.RemoveAll(best.IsInMeld).GetDeadwoodScoreOfCards());
    }

    /// <summary>
    /// 7S fits both the run and the set. With 8S and 9S at hand it goes to the run, which lets them
    /// follow; alone it goes to the sevens. 8S without 7S finds no place, and AS cannot follow a
    /// king.
    /// </summary>
    [Theory]
    [InlineData("4S 5S 6S, 7H 7D 7C", "8S 7S 3S 9S 2D", "3S 4S 5S 6S 7S 8S 9S, 7H 7D 7C", "2D")]
    [InlineData("4S 5S 6S, 7H 7D 7C", "7S 2S KD", "7H 7D 7C 7S, 4S 5S 6S", "2S KD")]
    [InlineData("4S 5S 6S, 7H 7D 7C", "8S 2S KD", "4S 5S 6S, 7H 7D 7C", "8S 2S KD")]
    [InlineData("JS QS KS", "AS TS", "TS JS QS KS", "AS")]
    [InlineData("4S 5S 6S", "", "4S 5S 6S", "")]
    [InlineData("", "4S 5S 6S", "", "4S 5S 6S")]
    public void As_much_deadwood_as_possible_is_laid_off(string melds, string deadwood, string meldsAfter, string left)
    {
        var (after, rest) = GinRummyRules.GetDeadwoodDump(Melds(melds), Cards(deadwood));

        Assert.Equal((meldsAfter, left), (Write(after), Names(rest)));
    }

    /// <summary>
    /// 7S could join either meld, so switching off one kind shows in the result. Melds already on
    /// the table stay there in both cases.
    /// </summary>
    [Theory]
    [InlineData("gin-rummy_no_follow_melds", "7D 7C 7S", "7H 7D 7C 7S, 4S 5S 6S")]
    [InlineData("gin-rummy_no_face_melds", "4S 5S 6S 7S", "4S 5S 6S 7S, 7H 7D 7C")]
    public void Flags_leave_out_one_kind_of_melds(string flag, string melds, string laidOff)
    {
        FeatureFlags.SetEnabledFlags([flag]);

        Assert.Equal(melds, Write(GinRummyRules.GetBestMelds(Cards("4S 5S 6S 7S 7D 7C"))));
        Assert.Equal(laidOff, Write(GinRummyRules.GetDeadwoodDump(Melds("4S 5S 6S, 7H 7D 7C"), Cards("7S")).Melds));
    }

    /// <summary>
    /// Hidden cards share one blank face, which must not be mistaken for a set.
    /// </summary>
    [Fact]
    public void Hidden_cards_make_no_melds() =>
        Assert.Empty(GinRummyRules.GetBestMelds(Deck.Take(10).Select(card => card.Anonymize())));

    [Fact]
    public void The_search_finds_the_same_melds_as_the_plain_one()
    {
        for (var i = 0; i < 3000; i++)
        {
            // The upper bound is exclusive, so hands have 9 to 11 cards.
            var hand = DrawFromFewFaces(random.Next(9, 12));

            Assert.Equal(Write(PlainMelds.GetBestMelds([.. hand])), Write(GinRummyRules.GetBestMelds(hand)));
        }
    }

    [Fact]
    public void The_lay_off_is_the_same_as_the_plain_one()
    {
        var laidOff = 0;
        for (var i = 0; i < 3000; i++)
        {
            var cards = DrawFromFewFaces(16);
            // The first 11 cards act as the knocker's hand and the other 5 as deadwood to lay off.
            var melds = GinRummyRules.GetBestMelds(cards[..11]);
            var deadwood = cards[11..];

            var (plainMelds, plainLeft) = PlainMelds.GetDeadwoodDump([.. melds.Select(meld => meld.Cards.ToList())], [.. deadwood]);
            var (after, left) = GinRummyRules.GetDeadwoodDump(melds, deadwood);

            Assert.Equal((Write(plainMelds), Names(plainLeft)), (Write(after), Names(left)));
            laidOff += deadwood.Length - left.Length;
        }
        // Guards against a run in which hardly any card fitted and both sides agreed on doing
        // nothing. The limit is a tenth of the 15,000 cards tried.
        Assert.True(laidOff > 1500, $"Only {laidOff} cards could be laid off, so little was compared.");
    }

    private static ImmutableArray<Card> Cards(string names) => [.. Ids(names).Select(Deck.GetCard)];

    private static ImmutableArray<Meld> Melds(string melds) =>
        [.. melds.Split(", ", StringSplitOptions.RemoveEmptyEntries).Select(meld => new Meld(Cards(meld)))];

    private static string Write(IEnumerable<Meld> melds) => Write(melds.Select(meld => meld.Cards.ToList()));

    private static string Write(IEnumerable<List<Card>> melds) => string.Join(", ", melds.Select(Names));

    /// <summary>Cards of neighbouring faces make many melds, and many that are worth the same.</summary>
    private ImmutableArray<Card> DrawFromFewFaces(int count)
    {
        // Five to eight faces give 20 to 32 cards, enough for the 16 that are asked for at most.
        var faces = random.Next(5, 9);
        // The highest face is lowest + faces - 1, which this bound keeps at 13 or less: five faces
        // start at 9 at the latest.
        var lowest = random.Next(1, 15 - faces);
        var cards = Deck.Where(card => (int)card.Face >= lowest && (int)card.Face < lowest + faces).ToArray();
        random.Shuffle(cards);
        return [.. cards.Take(count)];
    }
}
