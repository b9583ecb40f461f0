using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A list that keeps a row for each key. A refresh only changes what the row shows, so a button on it can be pressed meanwhile.</summary>
/// <param name="keyOf">The key by which an item keeps its row.</param>
/// <param name="make">Makes a new row, which is filled afterwards.</param>
/// <param name="whenEmpty">The key of the text that an empty list shows.</param>
public sealed class Rows<T, TRow>(Func<T, object> keyOf, Func<TRow> make, string whenEmpty) : Component
    where TRow : Component, IDataView<T>
{
    private readonly OrderedDictionary<object, TRow> rows = [];
    private readonly Label note = Label(TextStyle.Small, whenEmpty, Align.UpperLeft).GrowWidth().Hidden();

    /// <summary>All rows, from the first to the last.</summary>
    public IReadOnlyList<TRow> All => [.. rows.Values];

    /// <param name="keyOf">The key by which an item keeps its row.</param>
    /// <param name="make">Makes a new row.</param>
    /// <param name="whenEmpty">The key of the text that an empty list shows, if any.</param>
    /// <param name="place">A grid or a row that takes the rows, in place of a column.</param>
    public static Rows<T, TRow> Make(Func<T, object> keyOf, Func<TRow> make, string whenEmpty = "", SceneObject? place = null) =>
        (place ?? Column(spacing: 8)).GrowWidth().Add(new Rows<T, TRow>(keyOf, make, whenEmpty));

    public void Show(IEnumerable<T> items)
    {
        var before = rows.ToDictionary();
        rows.Clear();
        foreach (var item in items.DistinctBy(keyOf))
        {
            var key = keyOf(item);
            if (!before.Remove(key, out var row))
            {
                row = make();
                row.Object.Parent = Object;
            }
            if (row.Object.SiblingIndex != rows.Count)
                row.Object.SiblingIndex = rows.Count;
            rows.Add(key, row);
            row.SetData(item);
        }
        foreach (var gone in before.Values)
            gone.Object.Destroy();
        note.ShownIf(rows.Count == 0 && whenEmpty.Length > 0);
    }

    protected override void Created() => Object.With(note);
}
