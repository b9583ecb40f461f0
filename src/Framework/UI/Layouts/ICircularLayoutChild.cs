namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>An item of a <see cref="CircularLayout{T}"/>.</summary>
public interface ICircularLayoutChild
{
    /// <summary>The place in the endless row, negative ones included.</summary>
    int Index { get; set; }

    SceneObject UiRect { get; }
}
