using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>Tab and Shift+Tab move the focus through the controls of the topmost screen that has any, in tree order.</summary>
internal static class FocusOrder
{
    public static void Move(Scene scene, Keyboard keys, bool backward)
    {
        for (var i = scene.Root.ChildrenAsDrawn.Count - 1; i >= 0; i--)
        {
            var stops = scene.Root.ChildrenAsDrawn[i].FindAll<IKeyTarget>().Where(target => target.CanTakeFocus).ToArray();
            if (stops.Length == 0)
                continue;
            var at = Array.IndexOf(stops, keys.Focus);
            var next = at < 0 ? (backward ? stops.Length - 1 : 0) : (at + (backward ? stops.Length - 1 : 1)) % stops.Length;
            keys.SetFocus(stops[next], byKey: true);
            stops[next].Object.FindAbove<ScrollArea>()?.ScrollTo(stops[next].FocusedPart);
            return;
        }
    }
}
