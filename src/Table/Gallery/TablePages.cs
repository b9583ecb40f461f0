/*
 * Supplies gallery pages that each build a demo table under the root they receive. Reading the
 * page list builds no table; that happens when a page's delegate runs. The hover and drag pages
 * first await the shared trick scene and then move the pointer, while the layouts page fills one
 * region for each entry of the sample list.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Gallery;

/// <summary>The card tables, each layout, and the movements of cards.</summary>
internal sealed class TablePages : IGalleryPages
{
    /// <summary>
    /// The index in this list is also the region number on the layouts page, and the third
    /// argument's place in the grid. Keep all three in step when adding or moving a sample.
    /// </summary>
    private static readonly RegionData[] LayoutSamples =
    [
        Sample("linear", 0, new LinearLayout()),
        Sample("fan", 1, new LinearLayout { Spacing = 0.4f, FanRadius = 6 }),
        Sample("column", 2, new LinearLayout { Spacing = 0.2f, Direction = Direction.Right }),
        Sample("pile", 3, new PileLayout()),
        Sample("stack", 4, new StackLayout { MaxCards = 8, Step = 0.02f }),
        Sample("talon", 5, new TalonLayout()),
        Sample("tableau", 6, new TableauLayout(OpenStrip: 0.2f, HiddenStrip: 0.1f)),
        Sample("fold", 7, new FoldLayout()),
    ];

    public IEnumerable<GalleryPage> Pages =>
    [
        new("table/deal-begins", root => new DemoOfFour(root).Deal()) { Seconds = 0.45 },
        new("table/deal-goes-on", root => new DemoOfFour(root).Deal()) { Seconds = 1.2 },
        new("table/trick", Trick) { Seconds = 4 },
        new("table/hover", async root =>
        {
            await Trick(root);
            GameLoop.Current.Pointer.Move(new(900, 120));
        }) { Seconds = 5 },
        new("table/drag", async root =>
        {
            await Trick(root);
            // The press has to come before the move, and no release follows, so the pointer is
            // still held at the end.
            GameLoop.Current.Pointer.Press(new(900, 120));
            GameLoop.Current.Pointer.Move(new(720, 260));
        }) { Seconds = 5 },
        new("table/of-one", root =>
        {
            var table = new DemoTable(root, TableOfOne.Description, TableOfOne.Mapper);
            table.Put(1, 12, faceUp: false).Put(2, 5).Put(3, 2).Put(4, 1);
            // Column 3, for example, is region 10 and gets three face-down cards before one more;
            // column 4 gets five more instead.
            for (byte column = 0; column < 7; column++)
                table.Put((byte)(7 + column), column, faceUp: false).Put((byte)(7 + column), column == 4 ? 5 : 1);
        }),
        new("table/of-two", root => new DemoTable(root, TableOfTwo.Description, TableOfTwo.Mapper(localSeat: 0))
            .Put(0, 20, faceUp: false).Put(1, 3).Put(2, 10).Put(4, 10, faceUp: false)),
        new("table/marks", root =>
        {
            var table = new DemoTable(root, TableOfTwo.Description, TableOfTwo.Mapper(localSeat: 0)).Put(1, 3).Put(2, 10).Table;
            // The bound matches the 3 + 10 cards put down above, since each ID must find a card.
            for (var id = 0; id < 13; id++)
            {
                var card = table.GetCardByID(id)!;
                card.Highlighted = id is 2 or 12;
                card.Band = id switch
                {
                    < 3 => Color.Clear,
                    < 6 => Theme.OwnTeam,
                    < 10 => Theme.OtherTeam,
                    _ => Color.Clear,
                };
            }
        }),
        new("table/layouts", root =>
        {
            var table = new DemoTable(
                root, new GameVisualData(LayoutSamples, 0.2f), new RegionMapper(LayoutSamples.Select((region, i) => ((byte)i, region.Id))));
            // Region 4 is the stack, filled up to its MaxCards of 8.
            for (byte region = 0; region < LayoutSamples.Length; region++)
                table.Put(region, region == 4 ? 8 : 5);
        }),
    ];

    private static RegionData Sample(string id, int place, ICardLayout layout)
    {
        // Four places fit in a row, the first four in the upper one. Place 5 gives left 0.265 and
        // bottom 0.03, so it ends at 0.49 and 0.47.
        var (left, bottom) = (0.02f + (place % 4 * 0.245f), place < 4 ? 0.53f : 0.03f);
        return new(id, RegionData.Between(left, bottom, left + 0.225f, bottom + 0.44f), layout);
    }

    /// <summary>
    /// The delays add up to four seconds, so pages that continue from here need a longer time than
    /// that.
    /// </summary>
    private static async Task Trick(SceneObject root)
    {
        var table = new DemoOfFour(root);
        table.Deal();
        await Clock.FrameDelay(3);
        table.PlayFrom(1, 2, 3);
        await Clock.FrameDelay(1);
    }
}
