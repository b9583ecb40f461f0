using System.Numerics;

namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>Which rows are indented, counted from one.</summary>
public enum OffsetMode
{
    UnevenRows,
    EvenRows,
}

/// <summary>A fixed number of rows of equal cells in which every other row is shifted sideways, like bricks.</summary>
public sealed class OffsetGridLayout : LayoutGroup
{
    public OffsetMode OffsetMode { get; set => Set(ref field, value); }

    /// <summary>The corner where the first cell lies; see <see cref="Align"/>.</summary>
    public Vector2 StartCorner { get; set => Set(ref field, value); } = Align.UpperLeft;

    /// <summary>Whether children fill a row first, or a column.</summary>
    public Axis StartAxis { get; set => Set(ref field, value); }

    public Vector2 CellSize { get; set => Set(ref field, value); } = new(100);

    /// <summary>The gaps between columns and between rows; below 0 the cells overlap.</summary>
    public new Vector2 Spacing { get; set => Set(ref field, value); }

    /// <summary>How much farther than half a cell indented rows are shifted, to the right and downward.</summary>
    public Vector2 IndentedRowOffset { get; set => Set(ref field, value); }

    public int RowCount { get; set => Set(ref field, Math.Max(1, value)); } = 2;

    /// <summary>Whether every row counts as an even one.</summary>
    public bool SkipSideOffset { get; set => Set(ref field, value); }

    private Vector2 Indent => IndentedRowOffset + new Vector2((CellSize.X + Spacing.X) / 2, 0);

    protected override Extent Measure(Axis axis)
    {
        var i = (int)axis;
        var cells = axis == Axis.Vertical ? RowCount : MathF.Ceiling((Items.Count() / (float)RowCount) - 0.001f);
        var length = (cells * (CellSize[i] + Spacing[i])) - Spacing[i] + RoomForIndent(axis);
        return new Extent(length, length);
    }

    protected override void Place(Axis axis)
    {
        var items = Items.ToArray();
        if (items.Length == 0)
            return;
        var perRow = (items.Length + RowCount - 1) / RowCount;
        var byRows = StartAxis == Axis.Horizontal;
        var line = byRows ? perRow : RowCount;
        var lines = (items.Length + line - 1) / line;
        var (columns, rows) = byRows ? (perRow, lines) : (lines, Math.Min(RowCount, items.Length));

        var i = (int)axis;
        var cell = CellSize[i] + Spacing[i];
        var content = ((axis == Axis.Horizontal ? columns : rows) * cell) - Spacing[i];
        var start = (Room(axis) - RoomForIndent(axis) - content) * Before(axis);
        for (var number = 0; number < items.Length; number++)
        {
            var (column, row) = byRows ? (number % line, number / line) : (number / line, number % line);
            if (StartCorner.X == 1)
                column = columns - 1 - column;
            if (StartCorner.Y == 0)
                row = rows - 1 - row;
            var shift = IsIndented(row) ? Indent[i] : 0;
            Place(items[number], axis, start + shift + ((axis == Axis.Horizontal ? column : row) * cell), CellSize[i]);
        }
    }

    private bool IsIndented(int row)
    {
        var even = row % 2 == 1 || SkipSideOffset;
        return OffsetMode == OffsetMode.EvenRows ? even : !even && RowCount > 1;
    }

    /// <summary>The extra room for indented rows, which stand out at the right if all rows are full. Whole units keep the edge sharp.</summary>
    private float RoomForIndent(Axis axis) =>
        axis == Axis.Horizontal && Items.Count() % 2 == 0 ? MathF.Truncate(Indent.X) : 0;
}
