/*
 * Arranges children in a table, one axis at a time. Widths come first, because unless Columns is
 * set the object's width decides how many columns fit, and so which children share a row and how
 * high it is. Nothing is kept between passes: columns and rows are worked out anew from the
 * children on each call.
 */
namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>Children in rows of cells that are equally wide; each row is as high as its highest child.</summary>
public sealed class Grid : LayoutGroup
{
    /// <summary>How many cells stand in a row; 0 for as many as fit.</summary>
    public int Columns { get; set => Set(ref field, value); }

    /// <summary>The height of all cells; 0 for that of the highest child in each row.</summary>
    public float CellHeight { get; set => Set(ref field, value); }

    /// <summary>Whether the cells share the whole width.</summary>
    public bool Stretch { get; set => Set(ref field, value); }

    protected override Extent Measure(Axis axis)
    {
        if (axis == Axis.Vertical)
        {
            var height = Rows().Sum(Height) + (Spacing * Math.Max(0, Rows().Count() - 1));
            return new Extent(height, height);
        }
        var count = Items.Count();
        if (count == 0)
            return default;
        var least = Items.Max(item => Measure(item, Axis.Horizontal).Min);
        // With Columns at 0, the least width is one cell and the preferred width puts all children
        // in one row.
        return new Extent(Line(Columns > 0 ? Columns : 1, least), Line(Columns > 0 ? Columns : count, PreferredCellWidth()), Stretch ? 1 : 0);

        float Line(int cells, float width) => (cells * (width + Spacing)) - Spacing;
    }

    protected override void Place(Axis axis)
    {
        if (axis == Axis.Horizontal)
            PlaceColumns();
        else
            PlaceRows();
    }

    private void PlaceColumns()
    {
        var (columns, room) = (ColumnsNow(), Room(Axis.Horizontal));
        // The added spacing stands for the gap that the last cell lacks: room 320, spacing 10 and
        // 3 columns give 330 / 3 - 10 = 100.
        var shared = ((room + Spacing) / columns) - Spacing;
        var cell = Stretch ? shared : MathF.Min(PreferredCellWidth(), shared);
        var start = (room + Spacing - (columns * (cell + Spacing))) * Before(Axis.Horizontal);
        var i = 0;
        foreach (var item in Items)
            Place(item, Axis.Horizontal, start + (i++ % columns * (cell + Spacing)), cell);
    }

    private void PlaceRows()
    {
        var at = (Room(Axis.Vertical) - Measure(Axis.Vertical).Preferred) * Before(Axis.Vertical);
        foreach (var row in Rows())
        {
            var height = Height(row);
            foreach (var item in row)
                Place(item, Axis.Vertical, at, height);
            at += height + Spacing;
        }
    }

    /// <summary>
    /// Without children this is 0, where Max alone would throw.
    /// </summary>
    private float PreferredCellWidth() => Items.Select(item => Measure(item, Axis.Horizontal).Preferred).DefaultIfEmpty().Max();

    /// <summary>
    /// The 0.01 keeps rounding from losing a column that just fits. The upper bound is at least 1,
    /// since Clamp throws if it lies below the lower one.
    /// </summary>
    private int ColumnsNow() => Columns > 0
        ? Columns
        : Math.Clamp((int)((Room(Axis.Horizontal) + Spacing + 0.01f) / MathF.Max(1, PreferredCellWidth() + Spacing)), 1, Math.Max(1, Items.Count()));

    private IEnumerable<SceneObject[]> Rows() => Items.Chunk(ColumnsNow());

    private float Height(SceneObject[] row) => CellHeight > 0 ? CellHeight : row.Max(item => Measure(item, Axis.Vertical).Preferred);
}
