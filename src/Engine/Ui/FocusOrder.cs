using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>
/// Tab and Shift+Tab move the focus through the controls of the topmost screen that has any, in the order in which they are drawn,
/// and then through those of the screens below it to which a <see cref="FocusPassage"/> leads.
/// A cover that keeps presses from the screens below keeps the focus from them, too.
/// </summary>
internal static class FocusOrder
{
    public static void Move(Scene scene, Keyboard keys, bool backward)
    {
        var stops = FindStops(scene).ToArray();
        if (stops.Length == 0)
            return;
        var at = Array.IndexOf(stops, keys.Focus);
        var next = at < 0 ? (backward ? stops.Length - 1 : 0) : (at + (backward ? stops.Length - 1 : 1)) % stops.Length;
        keys.SetFocus(stops[next], byKey: true);
        stops[next].Object.FindAbove<ScrollArea>()?.ScrollTo(stops[next].FocusedPart);
    }

    /// <summary>Whether a cover lies in front of an element's screen. One that is about to disappear doesn't count.</summary>
    public static bool IsCovered(Scene scene, IKeyTarget target) => FromTheTop(scene.Root)
        .TakeWhile(screen => !Holds(screen, target.Object))
        .Any(screen => !screen.IsLeaving && HasCover(screen));

    private static IEnumerable<IKeyTarget> FindStops(Scene scene)
    {
        foreach (var screen in FromTheTop(scene.Root))
        {
            var reached = screen.FindAll<FocusScope>().LastOrDefault(scope => scope.IsActive)?.Object ?? screen;
            var stops = reached.FindAllAsDrawn<IKeyTarget>().Where(target => target.CanTakeFocus).ToArray();
            foreach (var stop in stops)
                yield return stop;
            var isEnd = stops.Length > 0 && screen.Get<FocusPassage>() is null;
            if (isEnd || HasCover(screen))
                yield break;
        }
    }

    private static bool Holds(SceneObject screen, SceneObject? part) => part is not null && (part == screen || Holds(screen, part.Parent));

    private static bool HasCover(SceneObject screen) => screen.FindAll<PressBlocker>().Any(blocker => blocker.IsActive);

    /// <summary>The screens from the topmost down. Each canvas is a screen, and so is each object beside one.</summary>
    private static IEnumerable<SceneObject> FromTheTop(SceneObject part) => part.ChildrenAsDrawn.Reverse().SelectMany(
        child => child.Get<Canvas>() is null && child.Find<Canvas>() is not null ? FromTheTop(child) : [child]);
}
