using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Ui;
using Tavorin.Nimbrel.UI;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>A panel in front of everything, with the page behind it veiled and out of reach.</summary>
public abstract class ModalScreen : Screen
{
    private static readonly UiAnimation Appearing = UiAnimation.PopUp();

    /// <summary>The page behind: a press there is a press beside the panel.</summary>
    protected Button Backdrop { get; private set; } = null!;

    protected abstract SceneObject BuildPanel();

    protected sealed override SceneObject Build()
    {
        var veil = new SceneObject("backdrop").Filling();
        veil.Add(new Box { Fill = Theme.Veil });
        Backdrop = veil.Add(new Button { Colors = new StateColors { Highlighted = Color.White, Pressed = Color.White } });
        return Layer().With(veil, BuildPanel());
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem { UiAnimation = Appearing });

    protected override void Configure(View view)
    {
        view.DisableViewsUnderneath = false;
        view.OneObjectPerOpening = true;
    }

    /// <summary>The panel itself takes presses, so that they are none beside it.</summary>
    protected static SceneObject Window(float width)
    {
        var panel = Elements.Panel(Theme.Surface, radius: 22, padding: 28, shadow: Shadow.High).Width(width).Centred();
        panel.Add(new PressBlocker());
        return panel;
    }
}
