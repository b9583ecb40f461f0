using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>
/// Tab and Shift+Tab move the focus through the controls of the topmost screen that has any, in the order in which they are drawn,
/// and then through those of the screens below it to which a <see cref="FocusPassage"/> leads. They begin at the main button, if there is one.
/// A cover that keeps presses from the screens below keeps the focus from them, too.
/// </summary>
internal sealed class FocusOrder(Scene scene)
{
    /// <summary>Where Tab has led last, and the stop that came after it then, if it belongs to the same group, such as a hand of cards.</summary>
    private (IKeyTarget? Stop, IKeyTarget? Next) last;

    /// <summary>The main button among all stops. If there are several, none of them is what most people want, and the answer is null.</summary>
    public Button? Main => FindStops().OfType<Button>().Where(button => button.IsMain).Take(2).ToArray() is [var only] ? only : null;

    public void Move(Keyboard keys, bool backward)
    {
        var stops = FindStops().ToArray();
        if (stops.Length == 0)
            return;
        var at = Array.IndexOf(stops, keys.Focus);
        var following = keys.Focus == last.Stop ? Array.IndexOf(stops, last.Next) : -1;
        // Enter may have removed the element, or moved it behind the others, like a card that is played. Tab goes on where it was,
        // unless it would only come to the cards among which this one lies now.
        var next = !backward && following >= 0 && (at < 0 || (following < at && !stops[at].LiesWith(stops[following]))) ? following
            : at >= 0 ? (at + (backward ? stops.Length - 1 : 1)) % stops.Length
            : Main is { } main ? Array.IndexOf(stops, main)
            : backward ? stops.Length - 1 : 0;
        var after = stops.ElementAtOrDefault(next + 1);
        last = (stops[next], after?.Object.Parent == stops[next].Object.Parent ? after : null);
        keys.SetFocus(stops[next], byKey: true);
        stops[next].Object.FindAbove<ScrollArea>()?.ScrollTo(stops[next].FocusedPart);
    }

    /// <summary>
    /// Whether a cover lies in front of an element's screen, or a board in front of the rest of that screen.
    /// A cover that is about to disappear doesn't count.
    /// </summary>
    public bool IsCovered(IKeyTarget target)
    {
        foreach (var screen in FromTheTop(scene.Root))
        {
            if (Holds(screen, target.Object))
                return !Holds(FindOpenPart(screen), target.Object);
            if (!screen.IsLeaving && HasCover(screen))
                return true;
        }
        return false;
    }

    /// <summary>The element that gets the focus by a press: the pressed one, or the one that it is a part of, such as a button in a field.</summary>
    public static IKeyTarget? FindTaker(PointerTarget? pressed)
    {
        for (var at = pressed?.Object; at is not null; at = at.Parent)
        {
            if (at.Get<IKeyTarget>() is { CanTakeFocus: true } taker)
                return taker;
        }
        return null;
    }

    private IEnumerable<IKeyTarget> FindStops()
    {
        foreach (var screen in FromTheTop(scene.Root))
        {
            var stops = FindOpenPart(screen).FindAllAsDrawn<IKeyTarget>().Where(target => target.CanTakeFocus && CanBeSeen(target.Object)).ToArray();
            foreach (var stop in stops)
                yield return stop;
            var isEnd = stops.Length > 0 && screen.Get<FocusPassage>() is null;
            if (isEnd || HasCover(screen))
                yield break;
        }
    }

    /// <summary>Whether an element lies in the window, or can be scrolled there.</summary>
    private bool CanBeSeen(SceneObject part) => part.FindAbove<ScrollArea>() is not null
        || scene.Root.Area.Contains(scene.Root.FromWorld(part.ToWorld(part.Area.Centre)));

    /// <summary>The part of a screen that can be used: the board that is open in front of the rest, or all of it.</summary>
    private static SceneObject FindOpenPart(SceneObject screen) =>
        screen.FindAll<FocusScope>().LastOrDefault(scope => scope.IsActive)?.Object ?? screen;

    private static bool Holds(SceneObject screen, SceneObject? part) => part is not null && (part == screen || Holds(screen, part.Parent));

    private static bool HasCover(SceneObject screen) => screen.FindAll<PressBlocker>().Any(blocker => blocker.IsActive);

    /// <summary>The screens from the topmost down. Each canvas is a screen, and so is each object beside one.</summary>
    private static IEnumerable<SceneObject> FromTheTop(SceneObject part) => part.ChildrenAsDrawn.Reverse().SelectMany(
        child => child.Get<Canvas>() is null && child.Find<Canvas>() is not null ? FromTheTop(child) : [child]);
}
