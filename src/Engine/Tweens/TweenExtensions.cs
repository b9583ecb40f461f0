using System.Numerics;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>The usual movements: <c>card.GlideTo(point, 0.25).With(Ease.OutBack).After(0.1).Then(Reveal)</c>.</summary>
public static class TweenExtensions
{
    /// <summary>Moves to a place within the parent.</summary>
    public static Tween<SceneObject, Vector2> GlideTo(this IScenePart part, Vector2 place, double seconds) =>
        new(part.Object, Property.Position, place, seconds);

    /// <summary>Moves to a place in the world, even if the parent moves meanwhile.</summary>
    public static Tween<SceneObject, Vector2> FlyTo(this IScenePart part, Vector2 place, double seconds) =>
        new(part.Object, Property.WorldPosition, place, seconds);

    /// <summary>Turns to a direction, the shortest way.</summary>
    public static Tween<SceneObject, float> TurnTo(this IScenePart part, float degrees, double seconds) =>
        new(part.Object, Property.Direction, degrees, seconds);

    /// <summary>Turns by the number of degrees: from 0 to 360 is a full turn.</summary>
    public static Tween<SceneObject, float> SpinTo(this IScenePart part, float degrees, double seconds) =>
        new(part.Object, Property.Rotation, degrees, seconds);

    public static Tween<SceneObject, Vector2> ScaleTo(this IScenePart part, float scale, double seconds) =>
        part.ScaleTo(new Vector2(scale), seconds);

    public static Tween<SceneObject, Vector2> ScaleTo(this IScenePart part, Vector2 scale, double seconds) =>
        new(part.Object, Property.Scale, scale, seconds);

    public static Tween<SceneObject, float> ScaleXTo(this IScenePart part, float scale, double seconds) =>
        new(part.Object, Property.ScaleX, scale, seconds);

    public static Tween<SceneObject, Vector2> ResizeTo(this IScenePart part, Vector2 size, double seconds) =>
        new(part.Object, Property.Size, size, seconds);

    /// <summary>Fades the object with all its children.</summary>
    public static Tween<SceneObject, float> FadeTo(this IScenePart part, float opacity, double seconds) =>
        new(part.Object, Property.Opacity, opacity, seconds);

    public static Tween<Graphic, Color> TintTo(this Graphic graphic, Color color, double seconds) =>
        new(graphic, Property.Color, color, seconds);

    /// <summary>Stops the tweens that change an object or its components, all of them or only those of these properties.</summary>
    public static void StopTweens(this IScenePart part, params ReadOnlySpan<Property> only) =>
        GameLoop.Current.Tweens.StopOn(part, only);
}
