using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A scrolling list of any length, which only keeps the visible rows. All rows are equally high.</summary>
/// <param name="view">Scrolls the list.</param>
/// <param name="lines">Places the visible rows, and leaves room for the others.</param>
/// <param name="rows">The visible rows.</param>
public sealed class LongList<T, TRow>(ScrollArea view, Grid lines, Rows<T, TRow> rows) : Component, IUpdated, ISizeChanged
    where TRow : Component, IDataView<T>
{
    private IReadOnlyList<T> items = [];
    private Range shown;

    public int Count => items.Count;

    /// <summary>How many rows stand side by side. The default is 1.</summary>
    public int Columns
    {
        set
        {
            lines.Columns = value;
            Fill(FindLinesInSight());
        }
    }

    /// <summary>The distance from one line of rows to the next.</summary>
    private float Step => lines.CellHeight + lines.Spacing;

    private int LineCount => (items.Count + lines.Columns - 1) / lines.Columns;

    /// <param name="keyOf">The key by which an item keeps its row.</param>
    /// <param name="make">Makes a new row.</param>
    /// <param name="rowHeight">The height of every row.</param>
    /// <param name="whenEmpty">The key of the text that an empty list shows, if any.</param>
    public static LongList<T, TRow> Make(Func<T, object> keyOf, Func<TRow> make, float rowHeight, string whenEmpty = "")
    {
        var place = Grid(columns: 1, spacing: 8);
        var (lines, rows) = (place.Get<Grid>()!, Rows<T, TRow>.Make(keyOf, make, whenEmpty, place));
        lines.CellHeight = rowHeight;
        var view = Scroll(place);
        return view.Object.Add(new LongList<T, TRow>(view, lines, rows));
    }

    public void Show(IEnumerable<T> all)
    {
        items = [.. all];
        Fill(FindLinesInSight());
    }

    public void Update()
    {
        if (FindLinesInSight() is var now && !now.Equals(shown))
            Fill(now);
    }

    void ISizeChanged.SizeChanged() => Update();

    /// <summary>The visible lines, and one more at each end, so that the keyboard can reach it.</summary>
    private Range FindLinesInSight()
    {
        var top = Math.Clamp(view.ScrolledBy.Y, 0, Math.Max(0, (LineCount * Step) - lines.Spacing - Object.Height));
        return Math.Max(0, (int)(top / Step) - 1)..Math.Min(LineCount, (int)((top + Object.Height) / Step) + 2);
    }

    private void Fill(Range now)
    {
        shown = now;
        var (first, end) = (now.Start.Value, now.End.Value);
        rows.Show(items.Take((first * lines.Columns)..(end * lines.Columns)));
        lines.Padding = new(0, first * Step, 0, (LineCount - end) * Step);
    }
}
