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
    /// Gets the focus when the screen opens or comes back: the next field to fill in, or the button that goes on. Null if the user can only wait.
    /// </summary>
    protected abstract IKeyTarget? First { get; }

    protected override void Created()
    {
        base.Created();
        View.OnVisualShow += () => GameLoop.Current.Keys.SetFocus(First);
        BackHandler.Answer(() => WayBack?.Click(), Lifetime).Forget();
    }
}
