namespace Tavorin.Nimbrel.Views;

/// <summary>A screen's own content and the choices it offers. It sits beside the <see cref="Views.View"/> that opens and closes it.</summary>
public interface IView
{
    View View { get; }

    /// <summary>What the statistics call it.</summary>
    string DisplayName { get; }

    /// <summary>The screen class, by which the controller finds templates, objects and history entries.</summary>
    Type Type { get; }
}

/// <summary>Something that has to be ready before its screen may show.</summary>
public interface IViewLoader
{
    void Load(View view, Action loadComplete);
}

/// <summary>Something that brings its screen in and takes it out.</summary>
public interface IViewPresenter
{
    void Show(Action onComplete);

    void Hide(Action onComplete);
}
