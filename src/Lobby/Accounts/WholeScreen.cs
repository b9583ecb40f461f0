using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>A screen that nothing else stands beside, so that all keys are meant for it.</summary>
public abstract class WholeScreen : Screen
{
    private IKeyTarget? focus;

    /// <summary>What Escape presses, if it can be pressed.</summary>
    protected virtual Button? WayBack => null;

    /// <summary>What has the keys when the screen comes in: the field to fill in first, or the button that goes on.</summary>
    protected abstract IKeyTarget First { get; }

    protected override void Created()
    {
        base.Created();
        var keys = GameLoop.Current.Keys;
        // Whoever has read something in between goes on where they were.
        View.OnVisualShow += () => keys.SetFocus(focus is { CanTakeFocus: true } ? focus : First);
        View.OnVisualHide += () => focus = keys.Focus?.Object.FindAbove<WholeScreen>() == this ? keys.Focus : null;
        AnswerBackKey().Forget();
    }

    private async Task AnswerBackKey()
    {
        while (true)
        {
            await BackHandler.SelectBack(Lifetime);
            WayBack?.Click();
        }
    }
}
