using System.Collections.ObjectModel;

namespace Tavorin.Nimbrel.Collections;

/// <summary>A list that raises an event with each item that is added or removed, and with its place.</summary>
public sealed class RuntimeSet<T>
{
    private readonly List<T> items = [];

    public event Action<T, int>? OnAdd, OnRemove;

    public event Action? OnClear;

    /// <summary>Whether the same item may be added twice.</summary>
    public bool AllowDuplicates { get; init; }

    public ReadOnlyCollection<T> Items => items.AsReadOnly();

    public void Add(T item) => Add(item, items.Count);

    public void Add(T item, int index)
    {
        if (!AllowDuplicates && items.Contains(item))
            return;
        items.Insert(index, item);
        OnAdd?.Invoke(item, index);
    }

    public void Remove(T item) => RemoveAt(items.IndexOf(item));

    public void RemoveFirst() => RemoveAt(0);

    public void RemoveLast() => RemoveAt(items.Count - 1);

    /// <summary>Removes the item at a place; nothing happens where there is none.</summary>
    public void RemoveAt(int index)
    {
        if (index < 0 || index >= items.Count)
            return;
        var item = items[index];
        items.RemoveAt(index);
        OnRemove?.Invoke(item, index);
    }

    public void Clear()
    {
        items.Clear();
        OnClear?.Invoke();
    }
}
