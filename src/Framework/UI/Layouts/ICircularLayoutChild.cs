namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>An item of a <see cref="CircularLayout{T}"/>.</summary>
public interface ICircularLayoutChild
{
    /// <summary>The item's place in the endless row. It may be negative.</summary>
    int Index { get; set; }

    /// <summary>Names what the item shows. Several items can show the same.</summary>
    string Id { get; }

    SceneObject UiRect { get; }
}
