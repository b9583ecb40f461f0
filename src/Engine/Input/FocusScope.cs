namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>
/// Keeps the keys within this part of a screen while it is shown, such as a board that covers the table.
/// Afterwards the focus is again where it was before, unless something else lies in front of that by now, such as a question.
/// </summary>
public sealed class FocusScope : Component
{
    private (IKeyTarget? Focus, bool ByKey) before;

    protected override void Activated()
    {
        var keys = GameLoop.Current.Keys;
        before = (keys.Focus, keys.FocusCameByKey);
        keys.SetFocus(null);
    }

    protected override void Deactivated()
    {
        var keys = GameLoop.Current.Keys;
        if (keys.Focus is null || keys.Focus.Object.FindAbove<FocusScope>() == this)
            keys.SetFocus(keys.Reaches(before.Focus) && before.Focus.CanTakeFocus ? before.Focus : null, before.ByKey);
    }
}
