using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby;

/// <summary>A screen that has the window to itself, and so all keys.</summary>
public abstract class WholeScreen : Screen
{
    /// <summary>The button that Escape presses; null if Escape does nothing.</summary>
    protected virtual Button? WayBack => null;

    /// <summary>
    /// Gets the focus when the screen opens or comes back: the next field to fill in, or a switch. Null if there is only a button to press.
    /// </summary>
    protected virtual IKeyTarget? First => null;

    protected override void Created()
    {
        base.Created();
        View.OnVisualShow += () => GameLoop.Current.Keys.SetFocus(First, byKey: true);
        BackHandler.Answer(() => WayBack?.Click(), Lifetime).Forget();
    }
}
