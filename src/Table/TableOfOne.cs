using Tavorin.Zorvik.Table.Layouts;
using static Tavorin.Zorvik.Table.RegionData;

namespace Tavorin.Zorvik.Table;

/// <summary>The table of Solitaire: seven columns, and above them the stock, the drawn cards and four foundations.</summary>
public static class TableOfOne
{
    private const int Columns = 7;

    /// <summary>The distance between two columns. They have no gap, so a card that is dropped between two always hits one.</summary>
    private const float Step = 0.099f;

    private const float ColumnTop = 0.728f;

    /// <summary>The longest column ends as far from the rail as the top row begins.</summary>
    private const float ColumnBottom = 0.0333f;

    private const float Left = 0.5f - (Step * Columns / 2);

    /// <summary>The regions, in the order of their numbers in the state.</summary>
    private static readonly RegionData[] Regions =
    [
        new("deal_pile", Between(0.4f, -0.5f, 0.6f, -0.3f), Pile),
        TopRow("stock_pile", 0, Pile, "draw"),
        TopRow("talon_pile", 1.094f, new TalonLayout(), "talon", width: 1.67f),
        .. Enumerable.Range(0, 4).Select(i => TopRow($"foundation_pile_{i}", i + 3, Pile, "foundation")),
        .. Enumerable.Range(0, Columns).Select(i =>
            new RegionData(
                $"tableau_pile_{i}",
                Between(Edge(i), ColumnBottom, Edge(i + 1), ColumnTop),
                new TableauLayout(OpenStrip: 0.21f, HiddenStrip: 0.1f),
                Behaviour: "tableau")),
    ];

    /// <summary>The whole table within the rail. It isn't a region for cards.</summary>
    public static readonly RegionData Whole = new("whole", Between(0.02f, 0.035f, 0.98f, 0.965f), Pile);

    public static readonly GameVisualData Description = new(Regions, CardHeight: 0.2256f);

    public static readonly RegionMapper Mapper = new(Regions.Select((region, i) => ((byte)i, region.Id)));

    private static StackLayout Pile => new() { RegulateShadows = true };

    private static float Edge(float column) => Left + (Step * column);

    private static RegionData TopRow(string id, float column, ICardLayout layout, string behaviour, float width = 1) =>
        new(id, Between(Edge(column), ColumnTop, Edge(column) + (Step * width), 0.981f), layout, Behaviour: behaviour);
}
