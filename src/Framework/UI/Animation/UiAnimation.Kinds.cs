using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>The element whose size is the length of a slide.</summary>
public enum SlideReference
{
    Canvas,
    Parent,
    Local,
}

public enum SlideDirection
{
    Left,
    Right,
    Up,
    Down,
}

/// <summary>The kinds of animations. They differ only in the property that they change.</summary>
public abstract partial class UiAnimation
{
    private static readonly Property[] Rectangle =
    [
        Property.Offset, Property.Position, Property.X, Property.Y, Property.WorldPosition, Property.Size, Property.SizeDelta,
        Property.Scale, Property.ScaleX, Property.ScaleY, Property.Rotation, Property.Direction,
    ];

    private static readonly Property<LayoutItem, (Vector2 Min, Vector2 Preferred)> Room = new(
        item => (new(item.MinWidth ?? 0, item.MinHeight ?? 0), new(item.PreferredWidth ?? 0, item.PreferredHeight ?? 0)),
        (item, to) =>
        {
            (item.MinWidth, item.MinHeight) = (to.Min.X, to.Min.Y);
            (item.PreferredWidth, item.PreferredHeight) = (to.Preferred.X, to.Preferred.Y);
        },
        (from, to, done) => (Vector2.Lerp(from.Min, to.Min, done), Vector2.Lerp(from.Preferred, to.Preferred, done)));

    /// <summary>Fades the target. A fade begins at once, even if its timing has a delay.</summary>
    public static UiAnimation Fade(float seconds = 1, float hiddenAlpha = 0, float visibleAlpha = 1) =>
        new UiPropertyAnimation<SceneObject, float>(
            Itself, Property.Opacity, (_, end) => end == UiAnimationEnd.Visible ? visibleAlpha : hiddenAlpha)
        {
            BeginsAtOnce = true,
        }.Lasting(seconds);

    public static UiAnimation Move(Vector2 hidden, Vector2 visible) => Between(Property.Offset, hidden, visible, Rectangle);

    public static UiAnimation Scale(float hidden = 0, float visible = 1) =>
        Between(Property.Scale, new Vector2(hidden), new Vector2(visible), Rectangle);

    public static UiAnimation SizeDelta(Vector2 hidden, Vector2 visible) => Between(Property.SizeDelta, hidden, visible, Rectangle);

    /// <summary>Fades the target in, while a part of it, or all of it, grows to its size.</summary>
    public static UiAnimation PopUp(SceneObject part) => new UiJoinedAnimation(
        Fade(0.16f),
        new UiPropertyAnimation<SceneObject, Vector2>(
            _ => part,
            Property.Scale,
            (_, end) => new(end == UiAnimationEnd.HiddenBefore ? 0.94f : 1)).Lasting(0.2f, Ease.OutBack));

    /// <summary>Changes the room that the target asks of the layout above, so that its neighbours move aside or close up.</summary>
    public static UiAnimation LayoutSize((Vector2 Min, Vector2 Preferred) hidden, (Vector2 Min, Vector2 Preferred) visible) =>
        new UiPropertyAnimation<LayoutItem, (Vector2 Min, Vector2 Preferred)>(
            target => target.GetOrAdd<LayoutItem>(), Room, (_, end) => end == UiAnimationEnd.Visible ? visible : hidden);

    /// <summary>Tints the target's picture. The colours are read anew each time, so that they follow the theme.</summary>
    public static UiAnimation ColorShift(Func<Color> hidden, Func<Color> visible) =>
        new UiPropertyAnimation<Graphic, Color>(
            target => target.Get<Graphic>()!, Property.Color, (_, end) => end == UiAnimationEnd.Visible ? visible() : hidden());

    /// <summary>Changes a value of the target's material: <c>MaterialProperty(MaterialPicture.NumberNamed("shown"), 0, 1)</c></summary>
    public static UiAnimation MaterialProperty<T>(Property<MaterialPicture, T> property, T hidden, T visible) =>
        new UiPropertyAnimation<MaterialPicture, T>(
            target => target.Get<MaterialPicture>()!, property, (_, end) => end == UiAnimationEnd.Visible ? visible : hidden);

    /// <summary>Slides the target in from a side and out to a side, by the width or height of the canvas, the parent or the target.</summary>
    public static UiAnimation Slide(
        SlideReference reference = SlideReference.Canvas,
        SlideDirection inFrom = SlideDirection.Left,
        SlideDirection outTo = SlideDirection.Left) =>
        new UiPropertyAnimation<SceneObject, Vector2>(Itself, Property.Offset, (target, end) => end switch
        {
            UiAnimationEnd.Visible => Vector2.Zero,
            UiAnimationEnd.HiddenBefore => Beside(target, reference, inFrom),
            _ => Beside(target, reference, outTo),
        }, Rectangle);

    /// <summary>Runs animations on their targets. It calls back once when all are complete, and at once if there are none.</summary>
    private protected static void AnimateAll(
        IEnumerable<(UiAnimation Animation, SceneObject Target)> all, bool visible, Action? onComplete)
    {
        var joiner = new MultiCallback();
        joiner.OnComplete += () => onComplete?.Invoke();
        foreach (var (animation, target) in all.ToArray())
            animation.Animate(target, visible, joiner.GetCallback());
        joiner.Start();
    }

    private static UiPropertyAnimation<SceneObject, T> Between<T>(
        Property<SceneObject, T> property, T hidden, T visible, params Property[] stops) =>
        new(Itself, property, (_, end) => end == UiAnimationEnd.Visible ? visible : hidden, stops);

    private static SceneObject Itself(SceneObject target) => target;

    private static Vector2 Beside(SceneObject target, SlideReference reference, SlideDirection direction)
    {
        var canvas = target.FindAbove<Canvas>()?.Object ?? target;
        // A screen that is just opening has no size yet.
        canvas.LayoutNow();
        var size = reference switch
        {
            SlideReference.Canvas => canvas.Size,
            SlideReference.Parent => (target.Parent ?? target).Size,
            _ => target.Size,
        };
        return direction switch
        {
            SlideDirection.Right => new Vector2(size.X, 0),
            SlideDirection.Up => new Vector2(0, size.Y),
            SlideDirection.Down => new Vector2(0, -size.Y),
            _ => new Vector2(-size.X, 0),
        };
    }
}
