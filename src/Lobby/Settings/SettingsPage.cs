using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>A page in the window of the settings: a line for each thing that can be read or set.</summary>
public abstract class SettingsPage : Screen
{
    private const float LineHeight = 48;

    /// <summary>Told how high the page is, and again whenever that changes.</summary>
    public event Action<float>? Resized;

    protected abstract SceneObject BuildPage();

    protected sealed override SceneObject Build()
    {
        var page = BuildPage();
        page.Add(new Ruler(this));
        return Layer().With(MenuView.Place(page));
    }

    /// <summary>The window stays below it, and both come back from under a page that covers them.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = view.DestroyWhenClosed = false;

    protected override void Created()
    {
        base.Created();
        Object.Add(new FocusPassage());
    }

    protected static SceneObject Lines(params IEnumerable<SceneObject> lines) => Column(spacing: 4).With(lines);

    /// <summary>What it is on the left, and how it stands on the right.</summary>
    protected static SceneObject Line(string key, params IEnumerable<SceneObject> parts) =>
        Row().GrowWidth().Height(LineHeight).With(Label(TextStyle.Body, key).OnOneLine(), Space()).With(parts);

    /// <summary>A line with what parts it from the one above. Both may be missing.</summary>
    protected static SceneObject NextLine(string key, params IEnumerable<SceneObject> parts) =>
        Column(spacing: 4).GrowWidth().With(Divider(), Line(key, parts));

    /// <summary>What there is to know about the line above.</summary>
    protected static SceneObject Note(string key) =>
        Row(padding: new Insets(0, 0, 0, 12)).GrowWidth().With(Label(TextStyle.Small, key).GrowWidth());

    private sealed class Ruler(SettingsPage page) : Component, ISizeChanged
    {
        public void SizeChanged() => page.Resized?.Invoke(Object.Height);
    }
}
