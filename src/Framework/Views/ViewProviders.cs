/*
 * Both providers leave the opening to a ViewController; the restricted one checks the type first
 * and lists its screens until their OnClose.
 */
namespace Tavorin.Nimbrel.Views;

/// <summary>Opens screens for a journey that doesn't need the whole controller.</summary>
public interface IViewProvider
{
    T OpenView<T>(ViewData? viewData = null)
        where T : IView;
}

public sealed class DefaultViewProvider(ViewController viewController) : IViewProvider
{
    public T OpenView<T>(ViewData? viewData = null)
        where T : IView => viewController.OpenView<T>(viewData);
}

/// <summary>Opens only screens of one base type, and remembers which are open.</summary>
public sealed class RestrictedViewProvider<TRestricted>(ViewController viewController) : IViewProvider
    where TRestricted : IView
{
    private readonly List<TRestricted> views = [];

    public T OpenView<T>(ViewData? viewData = null)
        where T : IView
    {
        // Checked at run time, because the interface's method has no such constraint on T, and
        // before the opening, so that a refused type opens nothing.
        if (!typeof(T).IsAssignableTo(typeof(TRestricted)))
            throw new InvalidOperationException($"Types of view are restricted to {typeof(TRestricted).FullName}");
        var opened = viewController.OpenView<T>(viewData);
        var tracked = (TRestricted)(object)opened;
        views.Add(tracked);
        opened.View.OnClose += () => views.Remove(tracked);
        return opened;
    }

    /// <summary>
    /// Walks a copy, because an action that closes a screen shortens the list, and List.ForEach
    /// throws if its list changes meanwhile.
    /// </summary>
    public void Foreach(Action<TRestricted> action) => views.ToList().ForEach(action);
}
