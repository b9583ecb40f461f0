using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby;

/// <summary>A screen that nothing else stands beside, so that all keys are meant for it.</summary>
public abstract class WholeScreen : Screen
{
    /// <summary>What Escape presses, if it can be pressed.</summary>
    protected virtual Button? WayBack => null;

    /// <summary>
    /// What has the keys when the screen comes in, or comes back: the field to fill in next, or the button that goes on. Null where people
    /// only wait.
    /// </summary>
    protected abstract IKeyTarget? First { get; }

    protected override void Created()
    {
        base.Created();
        View.OnVisualShow += () => GameLoop.Current.Keys.SetFocus(First);
        BackHandler.Answer(() => WayBack?.Click(), Lifetime).Forget();
    }
}
