namespace Tavorin.Nimbrel.Engine;

/// <summary>A scene object or one of its components.</summary>
public interface IScenePart
{
    SceneObject Object { get; }
}

public static class ScenePartExtensions
{
    /// <summary>False for null, and for a part that was destroyed.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this IScenePart? part) =>
        part is { Object.IsAlive: true } and not Component { IsAlive: false };

    /// <summary>Lays out what has changed, so that sizes and places are right in the caller's next line, not only in the next frame.</summary>
    public static void LayoutNow(this IScenePart part)
    {
        // An object that is not shown is measured by itself, up to the parent that is switched off.
        var top = part.Object;
        while (top is { Active: true, Parent: { } parent })
            top = parent;
        top.LayOut();
    }
}
