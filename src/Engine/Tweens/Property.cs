/*
 * Pairs a getter and a setter with a way to mix two values, so that one tween class can change any
 * kind of value. A tween reads its start through Get, then passes each mixed value to Set.
 * Properties without a mix of their own take one from Mixing, chosen by value type when they are
 * constructed. The shared instances also serve as keys: StopTweens finds tweens by comparing
 * property objects, not the values they touch.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>A value of a target that a tween can read, write and mix.</summary>
public abstract class Property
{
    public static readonly Property<SceneObject, Vector2> Position = new(part => part.Position, (part, to) => part.Position = to);
    /// <summary>
    /// Writes the whole position but rereads the other coordinate each time, so tweens of X and Y
    /// can run together. Stopping Position doesn't stop a tween of X, as they are different
    /// objects.
    /// </summary>
    public static readonly Property<SceneObject, float> X = new(part => part.Position.X, (part, to) => part.Position = part.Position with { X = to });
    public static readonly Property<SceneObject, float> Y = new(part => part.Position.Y, (part, to) => part.Position = part.Position with { Y = to });
    public static readonly Property<SceneObject, Vector2> WorldPosition = new(part => part.WorldPosition, (part, to) => part.WorldPosition = to);
    public static readonly Property<SceneObject, Vector2> Offset = new(part => part.Offset, (part, to) => part.Offset = to);
    public static readonly Property<SceneObject, Vector2> Size = new(part => part.Size, (part, to) => part.Size = to);
    public static readonly Property<SceneObject, Vector2> SizeDelta = new(part => part.SizeDelta, (part, to) => part.SizeDelta = to);
    public static readonly Property<SceneObject, Vector2> Scale = new(part => part.Scale, (part, to) => part.Scale = to);
    public static readonly Property<SceneObject, float> ScaleX = new(part => part.Scale.X, (part, to) => part.Scale = part.Scale with { X = to });
    public static readonly Property<SceneObject, float> ScaleY = new(part => part.Scale.Y, (part, to) => part.Scale = part.Scale with { Y = to });
    public static readonly Property<SceneObject, float> Opacity = new(part => part.Opacity, (part, to) => part.Opacity = to);
    public static readonly Property<Graphic, Color> Color = new(graphic => graphic.Color, (graphic, to) => graphic.Color = to);

    /// <summary>The rotation as a number: from 0 to 360 is a full turn.</summary>
    public static readonly Property<SceneObject, float> Rotation = new(part => part.Rotation, (part, to) => part.Rotation = to);

    /// <summary>The rotation as a direction: the object turns the shorter way round.</summary>
    public static readonly Property<SceneObject, float> Direction = new(
        part => part.Rotation,
        (part, to) => part.Rotation = to,
        (from, to, done) => from + (MathF.IEEERemainder(to - from, 360) * done));
}

public sealed class Property<TTarget, T>(Func<TTarget, T> get, Action<TTarget, T> set, Func<T, T, float, T>? mix = null) : Property
{
    public Func<TTarget, T> Get { get; } = get;

    public Action<TTarget, T> Set { get; } = set;

    /// <summary>
    /// Easing can push the third argument below 0 or above 1, so a mix must cope with both.
    /// Direction brings its own: from 350 to 10 the remainder is 20, so halfway gives 360.
    /// </summary>
    public Func<T, T, float, T> Mix { get; } = mix ?? Mixing.Of<T>();
}

internal static class Mixing
{
    /// <summary>
    /// Keyed by return type, so a second mix for the same type would throw here. Whole numbers
    /// round halves to even: 0 to 5 at 0.5 gives 2.
    /// </summary>
    private static readonly Dictionary<Type, Delegate> Known = new Delegate[]
    {
        (float from, float to, float done) => float.Lerp(from, to, done),
        (double from, double to, float done) => double.Lerp(from, to, done),
        (int from, int to, float done) => (int)MathF.Round(float.Lerp(from, to, done)),
        (Vector2 from, Vector2 to, float done) => Vector2.Lerp(from, to, done),
        (Color from, Color to, float done) => Color.Lerp(from, to, done),
    }.ToDictionary(mix => mix.Method.ReturnType);

    /// <summary>
    /// An unsupported type fails while the property is constructed, before any tween uses it.
    /// </summary>
    public static Func<T, T, float, T> Of<T>() => Known.TryGetValue(typeof(T), out var mix)
        ? (Func<T, T, float, T>)mix
        : throw new NotSupportedException($"There is no default for mixing two values of {typeof(T).Name}. Give the property a mix.");
}
