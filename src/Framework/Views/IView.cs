namespace Tavorin.Nimbrel.Views;

/// <summary>A screen's own content and the choices it offers. It sits beside the <see cref="Views.View"/> that opens and closes it.</summary>
public interface IView
{
    View View { get; }

    /// <summary>The name of the screen in the statistics.</summary>
    string DisplayName { get; }

    /// <summary>The screen's class, by which the controller finds its template, its object and its history entries.</summary>
    Type Type { get; }
}

/// <summary>Loads something that a screen needs before it can be shown.</summary>
public interface IViewLoader
{
    void Load(View view, Action loadComplete);
}

/// <summary>Animates a screen when it is shown and hidden.</summary>
public interface IViewPresenter
{
    void Show(Action onComplete);

    void Hide(Action onComplete);
}
