/*
 * Checks where each card layout puts its cards, how far it turns them, their drawing order and
 * their shadows. The tests show cards first, take their visuals, hand these to a layout together
 * with an area, and compare the places that come back. The table of layouts compares whole results
 * as text, written by Write, while the other tests measure distances between neighbours. Y grows
 * upwards, so a card lower in a column has a smaller Y.
 */
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Tests;

/// <summary>All regions are 1000 wide and 500 high, with the middle at (500, 250); a card is 128.57 x 180.</summary>
public sealed class LayoutTests : TableTest
{
    private static readonly Area Region = new(new(0, 0), new(1000, 500));

    /// <summary>
    /// Half the width of a card, 64.29. A card that touches the left edge therefore has its middle
    /// at 64, and one that touches the right edge at 936.
    /// </summary>
    private const float Half = 180 / 1.4f / 2;

    /// <summary>
    /// Each row holds a layout, a number of cards and the places as "x,y,angle,order", with a dash
    /// at the end if the card has no shadow. For instance, a stack with Step 0.1 lifts its second
    /// card by 0.1 × 180 = 18, from 250 to 268, and with MaxCards 2 the third starts again at 250.
    /// A linear layout gives a lone card StartZOrder itself, but counts from one more when there
    /// are several.
    /// </summary>
    public static TheoryData<ICardLayout, int, string> Layouts => new()
    {
        { new LinearLayout(), 1, "500,250,0,0" },
        { new LinearLayout { StartZOrder = 4 }, 1, "500,250,0,4" },
        { new LinearLayout { StartZOrder = 4 }, 3, "64,250,0,5 500,250,0,6 936,250,0,7" },
        { new LinearLayout { Spacing = 0.2f }, 2, "487,250,0,1 513,250,0,2" },
        { new LinearLayout { Direction = Direction.Left }, 2, "500,64,90,1 500,436,90,2" },
        { new LinearLayout { Direction = Direction.Right }, 2, "500,436,90,1 500,64,90,2" },
        { new LinearLayout { Direction = Direction.Down }, 2, "936,250,180,1 64,250,180,2" },
        { new LinearLayout { Scale = 10 }, 2, "643,250,180,1 357,250,180,2" },
        { new PileLayout(), 5, "500,250,45,0 500,250,15,1 500,250,-15,2 500,250,-45,3 500,250,-75,4" },
        { new StackLayout(), 2, "500,250,0,1 500,250,0,2" },
        { new StackLayout { MaxCards = 2, Step = 0.1f }, 3, "500,250,0,1 500,268,0,2 500,250,0,3" },
        { new StackLayout { MaxCards = 2, Step = 0.1f, RegulateShadows = true }, 4, "500,250,0,1 500,268,0,2 500,250,0,3 500,268,0,4-" },
        { new TableauLayout(0, 0), 1, "500,410,0,0" },
        { new TableauLayout(OpenStrip: 0.5f, 0), 3, "500,410,0,1 500,323,0,2 500,235,0,3" },
        { new TalonLayout(), 5, "64,250,0,1- 64,250,0,2- 64,250,0,3 355,250,0,4 645,250,0,5" },
    };

    /// <summary>
    /// The rows hold layout objects, so they are enumerated when the test runs and not while tests
    /// are being discovered.
    /// </summary>
    [Theory]
    [MemberData(nameof(Layouts), DisableDiscoveryEnumeration = true)]
    public void Cards_lie_where_the_layout_says(ICardLayout layout, int cards, string expected)
    {
        Show(HandOf(cards));

        var positions = layout.GetLayout(Region, [.. Enumerable.Range(0, cards).Select(Visual)]);

        Assert.Equal(expected, string.Join(' ', positions.Select(Write)));
    }

    [Fact]
    public void A_hidden_card_leaves_a_narrower_strip_than_an_open_one()
    {
        // The first card is the hidden one. The strip belongs to the card that is partly covered,
        // so the distance from the first to the second is the hidden strip, and the next one is
        // the open strip.
        Show(Card(0, Hand, known: false), Card(1, Hand), Card(2, Hand));
        var layout = new TableauLayout(OpenStrip: 0.5f, HiddenStrip: 0.1f);

        var positions = layout.GetLayout(Region, [Visual(0), Visual(1), Visual(2)]).ToList();

        // The strips are parts of the card's height, 0.1 × 180 = 18 and 0.5 × 180 = 90, and the
        // layout takes 0.97 of each.
        Assert.Equal(0.97f * 18, positions[0].Position.Y - positions[1].Position.Y, 0.01f);
        Assert.Equal(0.97f * 90, positions[1].Position.Y - positions[2].Position.Y, 0.01f);
    }

    /// <summary>In the longest column, each open card shows its rank and suit, which are 21 of the 140 parts of its height, and each hidden one an edge.</summary>
    [Fact]
    public void The_longest_column_hides_no_card()
    {
        // Six hidden cards lie under thirteen open ones.
        Show([.. Enumerable.Range(0, 19).Select(i => Card(i, Hand, known: i >= 6))]);
        var column = TableOfOne.Description.Regions[SolitaireRegions.TableauPiles[0]];
        // The description has its own unit of length. This factor turns it into the one used here,
        // in which a card is 180 high.
        var height = 180 / TableOfOne.Description.CardHeight;

        var places = column.Layout.GetLayout(
            new Area(default, new(Half * 2, column.Rect.Size.Y * height)), [.. Enumerable.Range(0, 19).Select(Visual)]).ToList();

        // Entry i is the part of card i that stays visible below the next card. 19 cards give 18
        // strips, and the first six belong to the hidden cards.
        var strips = places.Zip(places.Skip(1), (card, next) => card.Position.Y - next.Position.Y).ToList();
        Assert.All(strips[..6], strip => Assert.True(strip > 180 * 0.03f));
        Assert.All(strips[6..], strip => Assert.True(strip > 180 * 21 / 140f));
        // Half a card is 90 high, so the last card may reach at most one unit below the bottom of
        // the column.
        Assert.True(places[^1].Position.Y > 89);
    }

    /// <summary>
    /// The first place follows from three steps of 0.2 card widths, 0.6 in all: half of that is
    /// taken off the middle, or all of it off the right end. The gap is not part of this sum and
    /// just moves the second group to the right.
    /// </summary>
    [Theory]
    [InlineData(0, Half)]
    [InlineData(0.5f, 500 - (0.3f * Half * 2))]
    [InlineData(1, 1000 - Half - (0.6f * Half * 2))]
    public void Groups_stand_apart(float align, float first)
    {
        Show(HandOf(4));
        var layout = new MeldLayout { Align = align };

        var places = layout.GetLayout(Region, [[Visual(0), Visual(1)], [Visual(2), Visual(3)]], gap: 0.5f).Select(one => one.Position.Position.X).ToList();

        var (step, gap) = (0.2f * Half * 2, 0.5f * Half * 2);
        Assert.Equal([first, first + step, first + (2 * step) + gap, first + (3 * step) + gap], places, (one, other) => MathF.Abs(one - other) < 0.01f);
    }

    [Fact]
    public void A_fan_turns_its_cards_away_from_the_middle_and_lowers_its_ends()
    {
        Show(HandOf(3));

        var fan = new LinearLayout { FanRadius = 10 }.GetLayout(Region, [Visual(0), Visual(1), Visual(2)]).ToList();

        // The outer cards must mirror each other exactly, so their angles and heights are compared
        // without a tolerance.
        Assert.True(fan[0].Angle > 5 && fan[1].Angle == 0 && fan[2].Angle == -fan[0].Angle);
        Assert.True(fan[0].Position.Y < fan[1].Position.Y && fan[0].Position.Y == fan[2].Position.Y);
    }

    /// <summary>
    /// Rounds to whole numbers and ignores the machine's culture, so that the text is the same
    /// everywhere.
    /// </summary>
    private static string Write(CardPosition place) => FormattableString.Invariant(
        $"{place.Position.X:0},{place.Position.Y:0},{place.Angle:0},{place.Order}{(place.Shadow ? "" : "-")}");
}
