using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>A panel in front of all pages. The page behind it is darkened, and can't be used.</summary>
public abstract class ModalScreen : Screen
{
    protected const float Padding = 28;

    /// <summary>The darkened page behind. A press on it is a press beside the panel.</summary>
    protected Button Backdrop { get; } = Veil();

    /// <summary>The button that Escape presses, which declines. If it is null, Escape does nothing.</summary>
    protected abstract Button? WayOut { get; }

    /// <summary>Whether the panel stays in front of pages that are opened later.</summary>
    protected virtual bool StaysAbovePages => false;

    /// <summary>Waits until the panel has closed, also if a page that was opened later has replaced it.</summary>
    public Task SelectGone(CancellationToken ct) => AsyncUtil.WaitUntil(ct, () => !IsAlive);

    protected abstract SceneObject BuildPanel();

    protected override void Created()
    {
        base.Created();
        Object.Add(new ViewInteraction());
        var scope = Object.Add(new FocusScope());
        View.OnVisualHide += () => scope.Enabled = false;
        BackHandler.Answer(() => WayOut?.Click(), Lifetime, comesFirst: StaysAbovePages).Forget();
    }

    protected sealed override SceneObject Build()
    {
        Backdrop.TakesFocus = false;
        return Layer().With(Backdrop, BuildPanel());
    }

    protected override UiItemBase Animate(SceneObject content) =>
        content.Add(new UiItem { UiAnimation = UiAnimation.PopUp(content.Children[^1]) });

    protected override void Configure(View view)
    {
        view.DisableViewsUnderneath = false;
        view.OneObjectPerOpening = true;
        view.StaysAbovePages = StaysAbovePages;
    }

    /// <summary>
    /// A panel as high as its content, which scrolls if the screen is too low. The panel takes presses itself, so
    /// that they don't count as presses beside it.
    /// </summary>
    protected static SceneObject Window(float width, float padding = Padding)
    {
        var panel = Elements.Panel(Theme.Surface, radius: 22, padding: padding, shadow: Shadow.High)
            .Width(width).HeightUpTo(Canvas.ReferenceSize.Y - (2 * Padding)).Centred();
        panel.Add(new PressBlocker());
        return panel;
    }
}
