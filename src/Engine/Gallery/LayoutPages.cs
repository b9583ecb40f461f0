/*
 * Builds one gallery page that shows the layout components side by side. The build action fills
 * the root from the top down: a row of four line panels, then a row with a grid, two fitted
 * pictures and a scrolling list. Part makes every object here; Panel and Block call it with a
 * fixed look.
 */
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>Rows, columns, grids, proportions and lists, shown with plain boxes.</summary>
internal sealed class LayoutPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("toolkit/layout", root =>
        {
            var night = Part(root, new Canvas(), new Box { Fill = Theme.Night });
            var page = Part(night, new Column { Padding = 48, Spacing = 24, Stretch = true }).Fill();
            var rows = Part(page, new Row { Spacing = 24, Stretch = true });
            Lines(rows, Align.Left, flexible: false);
            Lines(rows, Align.Centre, flexible: false);
            Lines(rows, Align.Right, flexible: false);
            // Here the middle block takes the spare width, so the alignment has nothing left to
            // move.
            Lines(rows, Align.Left, flexible: true);

            var below = Part(page, new Row { Spacing = 24, Stretch = true }, new LayoutItem { FlexibleHeight = 1 });
            Grid(Panel(below, new Grid { Padding = 16, Spacing = 8, Columns = 4, Stretch = true }));
            Fitted(Panel(below, new Column { Padding = 16, Spacing = 16, Stretch = true }));
            List(Panel(below, new ScrollArea()));
        }),
    ];

    private static SceneObject Part(SceneObject parent, params Component[] components)
    {
        var part = new SceneObject("", parent);
        foreach (var component in components)
            part.Add(component);
        return part;
    }

    /// <summary>
    /// A preferred width of 0 and one flexible share each make the panels of a row equally wide,
    /// whatever they hold.
    /// </summary>
    private static SceneObject Panel(SceneObject parent, Component layout) => Part(
        parent, new Box { Fill = Theme.Panel, Radius = 14 }, layout, new LayoutItem { PreferredWidth = 0, FlexibleWidth = 1 });

    private static SceneObject Block(SceneObject parent, float width, float height, Color color)
    {
        var block = Part(parent, new Box { Fill = color, Radius = 6 });
        block.Size = new(width, height);
        return block;
    }

    private static void Lines(SceneObject parent, System.Numerics.Vector2 alignment, bool flexible)
    {
        var panel = Panel(parent, new Column { Padding = 16, Spacing = 12, Stretch = true });
        // With gaps of 8, the rigid rows are 32 + 8 + 40 + 8 + 32 = 120 and then 160 wide.
        foreach (var middle in new[] { 40, 80 })
        {
            var row = Part(panel, new Row { Spacing = 8, Alignment = alignment });
            Block(row, 32, 32, Theme.OtherTeam);
            Block(row, middle, 20, Theme.Accent).Add(new LayoutItem { FlexibleWidth = flexible ? 1 : 0 });
            Block(row, 32, 32, Theme.Agree);
        }
    }

    private static void Grid(SceneObject parent)
    {
        // Fourteen blocks in four columns leave the last row unfilled, and index 5 makes one block
        // higher than its neighbours.
        for (var i = 0; i < 14; i++)
            Block(parent, 40, i == 5 ? 80 : 48, i == 5 ? Theme.Accent : Theme.OtherTeam);
    }

    private static void Fitted(SceneObject parent)
    {
        foreach (var fills in new[] { false, true })
        {
            var frame = Part(parent, new Box { Fill = Theme.Panel }, new LayoutItem { FlexibleHeight = 1 });
            var picture = Part(frame, new AspectFit { Ratio = 1, Fills = fills }, new Box { Fill = Fill.Outward(Theme.Accent, Theme.Warn) });
            Part(picture, new Box { Fill = Theme.Paper, Radius = 30 }).Size = new(60);
        }
    }

    private static void List(SceneObject area)
    {
        var list = Part(area, new Column { Padding = 16, Spacing = 8, Stretch = true });
        for (var i = 0; i < 20; i++)
        {
            var row = Part(list, new Row { Padding = new(12, 8), Spacing = 12 }, new Box { Fill = Theme.Surface, Radius = 10 });
            Block(row, 28, 28, Theme.OtherTeam);
            // The remainder varies the widths without chance, so the picture stays the same: rows
            // 0 to 3 get 60, 97, 134 and 81.
            Block(row, 60 + (i * 37 % 90), 12, Theme.TextQuiet);
            // This empty part takes the row's spare width and so pushes the last block to the
            // right end.
            Part(row, new LayoutItem { FlexibleWidth = 1 });
            Block(row, 56, 28, Theme.Agree);
        }
        // The area must hold a ScrollArea, or this fails on null. The page runs for the default
        // second before its picture, which shows the list after it has moved.
        area.Get<ScrollArea>()!.Velocity = new(0, 300);
    }
}
