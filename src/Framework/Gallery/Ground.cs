using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>What a page of the gallery stands on.</summary>
public static class Ground
{
    /// <summary>Covers the window, with the night unless told otherwise, and takes what is shown.</summary>
    public static SceneObject Lay(SceneObject root, Fill? fill = null)
    {
        var page = new SceneObject("page", root);
        page.Add(new Canvas());
        page.Add(new Box { Fill = fill ?? Theme.Night });
        return page;
    }

    /// <summary>Opens a screen above the night, as the app would.</summary>
    public static T Open<T>(SceneObject root)
        where T : IView
    {
        Lay(root);
        return ViewController.Create().OpenView<T>();
    }
}
