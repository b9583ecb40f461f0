using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>A page in the window of the settings: a line for each thing that can be read or set.</summary>
public abstract class SettingsPage : Screen
{
    private const float LineHeight = 48;

    /// <summary>Raised with the height of the page, at first and whenever it changes.</summary>
    public event Action<float>? Resized;

    protected abstract SceneObject BuildPage();

    protected sealed override SceneObject Build()
    {
        var page = BuildPage();
        page.Add(new Ruler(this));
        return Layer().With(MenuView.Place(page));
    }

    /// <summary>The window stays in sight below the page. The page is kept while another screen covers it.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = view.DestroyWhenClosed = false;

    protected override void Created()
    {
        base.Created();
        Object.Add(new FocusPassage());
    }

    protected static SceneObject Lines(params IEnumerable<SceneObject> lines) => Column(spacing: 4).With(lines);

    /// <summary>A line with a label on the left, and a value or buttons on the right.</summary>
    protected static SceneObject Line(string key, params IEnumerable<SceneObject> parts) =>
        Row().GrowWidth().Height(LineHeight).With(Label(TextStyle.Body, key).OnOneLine(), Space()).With(parts);

    /// <summary>A line with a divider above it. Hiding the line hides both.</summary>
    protected static SceneObject NextLine(string key, params IEnumerable<SceneObject> parts) =>
        Column(spacing: 4).GrowWidth().With(Divider(), Line(key, parts));

    /// <summary>A small text about the line above.</summary>
    protected static SceneObject Note(string key) =>
        Row(padding: new Insets(0, 0, 0, 12)).GrowWidth().With(Label(TextStyle.Small, key).GrowWidth());

    private sealed class Ruler(SettingsPage page) : Component, ISizeChanged
    {
        public void SizeChanged() => page.Resized?.Invoke(Object.Height);
    }
}
