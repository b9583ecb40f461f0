namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>An item of a <see cref="CircularLayout"/>.</summary>
public interface ICircularLayoutChild
{
    /// <summary>The place in the endless row, negative ones included.</summary>
    int Index { get; set; }

    SceneObject UiRect { get; }

    /// <summary>What the item shows; several items may show the same.</summary>
    string Id { get; }

    int VisualId { get; }
}

/// <summary>Makes the items that come into sight, and takes back those that leave. A short list repeats itself for any index.</summary>
public interface ICircularLayoutChildProvider
{
    event Action<int>? OnChildPressed;

    event Action<SceneObject>? OnItemSpawned;

    void ReturnItem(ICircularLayoutChild item);

    ICircularLayoutChild? GetItem(int index);

    string? GetIdOfItemAtIndex(int index);

    void UpdateData(ICircularLayoutChild item);

    int GetCount();
}
