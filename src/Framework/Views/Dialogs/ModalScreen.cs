using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>A panel in front of everything, with the page behind it veiled and out of reach.</summary>
public abstract class ModalScreen : Screen
{
    protected const float Padding = 28;

    /// <summary>The page behind: a press there is a press beside the panel.</summary>
    protected Button Backdrop { get; } = Veil();

    /// <summary>What Escape presses: whatever declines. Where nothing does, Escape does nothing.</summary>
    protected abstract Button? WayOut { get; }

    /// <summary>Whether it stays in front of pages that open later.</summary>
    protected virtual bool StaysAbovePages => false;

    /// <summary>Ends when the panel has gone, also when a page that was opened later took its place.</summary>
    public Task SelectGone(CancellationToken ct) => AsyncUtil.WaitUntil(ct, () => !IsAlive);

    protected abstract SceneObject BuildPanel();

    protected override void Created()
    {
        base.Created();
        BorrowFocus();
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
    /// As high as its content, which has to scroll once the screen is full. The panel itself takes presses, so that they are
    /// none beside it.
    /// </summary>
    protected static SceneObject Window(float width)
    {
        var panel = Elements.Panel(Theme.Surface, radius: 22, padding: Padding, shadow: Shadow.High)
            .Width(width).HeightUpTo(Canvas.ReferenceSize.Y - (2 * Padding)).Centred();
        panel.Add(new PressBlocker());
        return panel;
    }

    /// <summary>Enter must not press again what led here, but afterwards a person goes on where they were.</summary>
    private void BorrowFocus()
    {
        var keys = GameLoop.Current.Keys;
        var (before, byKey) = (keys.Focus, keys.FocusCameByKey);
        keys.SetFocus(null);
        View.OnVisualHide += () =>
        {
            var isHere = keys.Focus is null || keys.Focus.Object.FindAbove<ModalScreen>() == this;
            if (isHere && before is { CanTakeFocus: true })
                keys.SetFocus(before, byKey);
        };
    }
}
