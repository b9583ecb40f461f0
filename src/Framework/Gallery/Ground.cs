using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Backgrounds for the gallery's pages.</summary>
public static class Ground
{
    /// <summary>Covers the window with a background, by default the night. The page's elements go into the result.</summary>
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
