namespace Tavorin.Nimbrel.Engine;

/// <summary>A scene object or one of its components: whatever has a place in the scene.</summary>
public interface IScenePart
{
    SceneObject Object { get; }
}

public static class ScenePartExtensions
{
    /// <summary>False for nothing, and for what was destroyed: both count as missing.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this IScenePart? part) =>
        part is { Object.IsAlive: true } and not Component { IsAlive: false };
}
