using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>A page in the window of the settings: a line for each thing that can be read or set.</summary>
public abstract class SettingsPage : Screen
{
    private const float LineHeight = 48;

    /// <summary>How a page comes and goes together with the window.</summary>
    public static readonly UiAnimation Appear = UiAnimation.Fade(0.2f);

    private readonly UiItem item = new() { UiAnimation = Appear };

    /// <summary>How the page comes or goes the next time.</summary>
    public UiAnimation Motion { set => item.UiAnimation = value; }

    protected abstract SceneObject BuildPage();

    protected sealed override SceneObject Build()
    {
        item.Target = BuildPage();
        return Layer().With(MenuView.Place(item.Target));
    }

    protected sealed override UiItemBase Animate(SceneObject content) => content.Add(item);

    /// <summary>The window stays in sight below the page. The page is kept while another screen covers it.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = view.DestroyWhenClosed = false;

    protected override void Created()
    {
        base.Created();
        Object.Add(new FocusPassage());
        View.OnVisualShowComplete += () => Motion = Appear;
    }

    protected static SceneObject Lines(params IEnumerable<SceneObject> lines) => Column(spacing: 4, padding: MenuView.Gap).With(lines);

    /// <summary>A line with a label on the left, and a value or buttons on the right.</summary>
    protected static SceneObject Line(string key, params IEnumerable<SceneObject> parts) =>
        Row().GrowWidth().Height(LineHeight).With(Label(TextStyle.Body, key).OnOneLine(), Space()).With(parts);

    /// <summary>A line with a divider above it. Hiding the line hides both.</summary>
    protected static SceneObject NextLine(string key, params IEnumerable<SceneObject> parts) =>
        Column(spacing: 4).GrowWidth().With(Divider(), Line(key, parts));

    /// <summary>A small text about the line above.</summary>
    protected static SceneObject Note(string key) =>
        Row(padding: new Insets(0, 0, 0, 12)).GrowWidth().With(Label(TextStyle.Small, key).GrowWidth());
}
