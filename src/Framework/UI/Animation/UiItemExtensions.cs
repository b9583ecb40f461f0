using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>Shows and hides elements, as steps that can be awaited.</summary>
public static class UiItemExtensions
{
    public static Task Show(this UiItemBase item, CancellationToken ct = default) => Change(item, visible: true, ct);

    public static Task Hide(this UiItemBase item, CancellationToken ct = default) => Change(item, visible: false, ct);

    /// <summary>The object's animated item; null if it has none.</summary>
    public static UiItemBase? GetUIItemBase(this SceneObject part) => part.Get<UiItemBase>();

    public static SceneObject AnimateVisible(this SceneObject part)
    {
        part.GetUIItemBase()?.SetVisibility(true);
        return part;
    }

    /// <summary>
    /// Starts a change and waits for its end. A cancelled wait doesn't stop the change. If the change is reversed, the wait ends, too.
    /// </summary>
    private static async Task Change(UiItemBase item, bool visible, CancellationToken ct)
    {
        if (item.Visible == visible)
            return;
        var done = false;
        item.OnShowComplete += Note;
        item.OnHideComplete += Note;
        if (visible)
            item.OnHide += Note;
        else
            item.OnShow += Note;
        try
        {
            item.SetVisibility(visible);
            await AsyncUtil.WaitUntil(ct, () => done || !item.Exists());
        }
        finally
        {
            item.OnShowComplete -= Note;
            item.OnHideComplete -= Note;
            item.OnShow -= Note;
            item.OnHide -= Note;
        }

        void Note() => done = true;
    }
}

/// <summary>Tweens that many screens share. Those that hide an element return null if it is hidden already.</summary>
public static class TweenUtil
{
    /// <summary>Waits for the end of a tween. A cancelled token stops the tween where it is, without an exception.</summary>
    public static async Task AwaitCompletion(this Tween tween, CancellationToken ct)
    {
        using var _ = ct.Register(tween.Stop);
        await tween.Ended(CancellationToken.None);
    }

    public static Tween ScaleIn(this IScenePart part, Action? onComplete = null, float duration = 0.5f)
    {
        part.Object.Active = true;
        return part.ScaleTo(1, duration).From(System.Numerics.Vector2.Zero).With(Ease.OutBack).Then(onComplete);
    }

    public static Tween? ScaleOut(
        this IScenePart part, Action? onComplete = null, float duration = 0.5f, bool setInactiveOnComplete = true)
    {
        if (!part.Object.Active)
            return null;
        return part.ScaleTo(0, duration).From(System.Numerics.Vector2.One).With(Ease.InBack).Then(() =>
        {
            part.Object.Active = !setInactiveOnComplete;
            onComplete?.Invoke();
        });
    }

    public static Tween Scale(this IScenePart part, float targetScale, Action? onComplete = null, float duration = 0.5f) =>
        part.ScaleTo(targetScale, duration).With(Ease.OutBack).Then(onComplete);

    /// <summary>Moves the element down, out of the screen.</summary>
    public static Tween MoveToBottom(this IScenePart part, float duration) =>
        part.GlideTo(BelowScreen(part.Object), duration).With(Ease.InBack);

    /// <summary>Rises from below the screen to where the element stands now.</summary>
    public static Tween MoveFromBottom(this IScenePart part, float duration) =>
        part.GlideTo(part.Object.Position, duration).From(BelowScreen(part.Object)).With(Ease.OutBack);

    public static Tween FadeIn(this Graphic picture, float endAlpha = 1, Action? onComplete = null, float duration = 1)
    {
        picture.Color = picture.Color.Fade(0);
        picture.Object.Active = true;
        return picture.TintTo(picture.Color.Fade(endAlpha), duration).Then(onComplete);
    }

    public static Tween? FadeOut(this Graphic picture, Action? onComplete = null, float duration = 1)
    {
        if (!picture.Object.Active)
            return null;
        return picture.TintTo(picture.Color.Fade(0), duration).Then(() =>
        {
            picture.Object.Active = false;
            onComplete?.Invoke();
        });
    }

    private static System.Numerics.Vector2 BelowScreen(SceneObject part)
    {
        var screen = part.FindAbove<Canvas>()?.Object ?? GameLoop.Current.Scene.Root;
        return part.Position with { Y = -((2 * part.Height) + screen.Height) };
    }
}
