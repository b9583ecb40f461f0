namespace Tavorin.Zorvik.Table.Tests;

/// <summary>All regions are 1000 wide and 500 high, with the middle at (500, 250); a card is 128.57 x 180.</summary>
public sealed class LayoutTests : TableTest
{
    private static readonly Area Region = new(new(0, 0), new(1000, 500));

    private const float Half = 180 / 1.4f / 2;

    [Theory]
    [InlineData("linear", "", 1, "500,250,0,0")]
    [InlineData("linear", "startZOrder:4", 1, "500,250,0,4")]
    [InlineData("linear", "startZOrder:4", 3, "64,250,0,5 500,250,0,6 936,250,0,7")]
    [InlineData("linear", "mode:space", 2, "487,250,0,1 513,250,0,2")]
    [InlineData("linear", "direction:left", 2, "500,64,90,1 500,436,90,2")]
    [InlineData("linear", "direction:right", 2, "500,436,90,1 500,64,90,2")]
    [InlineData("linear", "direction:down", 2, "936,250,180,1 64,250,180,2")]
    [InlineData("linear", "scale:10", 2, "643,250,180,1 357,250,180,2")]
    [InlineData("pile", "", 5, "500,250,45,0 500,250,15,1 500,250,-15,2 500,250,-45,3 500,250,-75,4")]
    [InlineData("stack", "", 2, "500,250,0,1 500,250,0,2")]
    [InlineData("stack", "maxCards:2 cardHeightStackPercentage:0.1", 3, "500,250,0,1 500,268,0,2 500,250,0,3")]
    [InlineData("stack", "maxCards:2 cardHeightStackPercentage:0.1 regulateShadows:true", 4, "500,250,0,1 500,268,0,2 500,250,0,3 500,268,0,4-")]
    [InlineData("tableau", "sortUp:false", 1, "500,410,0,0")]
    [InlineData("tableau", "sortUp:false faceUpCardHeightStackPercentage:0.5", 3, "500,410,0,1 500,323,0,2 500,235,0,3")]
    [InlineData("talon", "", 5, "64,250,0,1- 64,250,0,2- 64,250,0,3 355,250,0,4 645,250,0,5")]
    public void Cards_lie_where_the_description_says(string layout, string properties, int cards, string expected)
    {
        var region = new RegionData("pile", Region, layout) { Properties = Read(properties) };
        Show(HandOf(cards));

        var positions = CardLayout.Of(region).GetLayout(Region, [.. Enumerable.Range(0, cards).Select(Visual)]);

        Assert.Equal(expected, string.Join(' ', positions.Select(Write)));
    }

    [Fact]
    public void A_hidden_card_leaves_a_narrower_strip_than_an_open_one()
    {
        Show(Card(0, Hand, known: false), Card(1, Hand), Card(2, Hand));
        var layout = new TableauLayout(Read("sortUp:false faceDownCardHeightStackPercentage:0.1 faceUpCardHeightStackPercentage:0.5"));

        var positions = layout.GetLayout(Region, [Visual(0), Visual(1), Visual(2)]).ToList();

        Assert.Equal(0.97f * 18, positions[0].Position.Y - positions[1].Position.Y, 0.01f);
        Assert.Equal(0.97f * 90, positions[1].Position.Y - positions[2].Position.Y, 0.01f);
    }

    [Theory]
    [InlineData("left", Half)]
    [InlineData("center", 500 - (0.3f * Half * 2))]
    [InlineData("right", 1000 - Half - (0.6f * Half * 2))]
    public void Groups_stand_apart(string align, float first)
    {
        Show(HandOf(4));
        var layout = new MeldLayout(new() { ["align"] = align });

        var places = layout.GetLayout(Region, [[Visual(0), Visual(1)], [Visual(2), Visual(3)]], gap: 0.5f).Select(one => one.Position.Position.X).ToList();

        var (step, gap) = (0.2f * Half * 2, 0.5f * Half * 2);
        Assert.Equal([first, first + step, first + (2 * step) + gap, first + (3 * step) + gap], places, (one, other) => MathF.Abs(one - other) < 0.01f);
    }

    [Fact]
    public void A_fan_turns_its_cards_away_from_the_middle_and_lowers_its_ends()
    {
        Show(HandOf(3));

        var fan = new LinearLayout(Read("fanRadius:10")).GetLayout(Region, [Visual(0), Visual(1), Visual(2)]).ToList();

        Assert.True(fan[0].Angle > 5 && fan[1].Angle == 0 && fan[2].Angle == -fan[0].Angle);
        Assert.True(fan[0].Position.Y < fan[1].Position.Y && fan[0].Position.Y == fan[2].Position.Y);
    }

    private static Properties Read(string text)
    {
        var properties = new Properties();
        foreach (var pair in text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(pair => pair.Split(':')))
            properties[pair[0]] = pair[1];
        return properties;
    }

    private static string Write(CardPosition place) => FormattableString.Invariant(
        $"{place.Position.X:0},{place.Position.Y:0},{place.Angle:0},{place.Order}{(place.Shadow ? "" : "-")}");
}
