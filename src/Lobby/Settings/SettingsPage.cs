using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>A page below the menu of the settings. Whoever opens and closes it says which way it moves.</summary>
public abstract class SettingsPage : LobbyPage
{
    /// <summary>That of a page with little on it.</summary>
    protected const float Narrow = 640;

    protected const float LineHeight = 52;

    private const float SlideSeconds = 0.3f;

    private readonly UiItem container = new() { UiAnimation = Still };

    /// <summary>For the settings as a whole, which come and go.</summary>
    public static UiAnimation Still { get; } = UiAnimation.Fade(0.2f);

    /// <summary>Comes from the left, and goes there.</summary>
    public static UiAnimation Left { get; } = Slide(SlideDirection.Left);

    /// <inheritdoc cref="Left"/>
    public static UiAnimation Right { get; } = Slide(SlideDirection.Right);

    /// <summary>How the page comes in, or goes, the next time.</summary>
    public void SetAnimation(UiAnimation animation)
    {
        // What the last one has hidden, the next one would not show.
        container.UiAnimation.Set(container.Target, visible: true);
        container.UiAnimation = animation;
    }

    protected override UiItemBase Animate(SceneObject content)
    {
        // What slides is the page within its place below the header.
        container.Target = content.Children[0];
        return content.Add(container);
    }

    /// <summary>A panel with a line for each thing that can be read or set.</summary>
    protected static SceneObject Lines(params IEnumerable<SceneObject> lines) =>
        Panel(padding: new Insets(24, 16), spacing: 4).With(lines);

    /// <summary>What it is on the left, and how it stands on the right.</summary>
    protected static SceneObject Line(string key, params IEnumerable<SceneObject> parts) =>
        Row().GrowWidth().Height(LineHeight).With(Label(TextStyle.Body, key).OnOneLine(), Space()).With(parts);

    /// <summary>A line that may be missing, with what parts it from the one above.</summary>
    protected static SceneObject NextLine(string key, IScenePart part) =>
        Column(spacing: 4).GrowWidth().With(Divider(), Line(key, part.Object));

    /// <summary>What there is to know about the line above.</summary>
    protected static SceneObject Note(string key) =>
        Row(padding: new Insets(0, 0, 0, 12)).GrowWidth().With(Label(TextStyle.Small, key).GrowWidth());

    private static UiAnimation Slide(SlideDirection direction) =>
        UiAnimation.Slide(SlideReference.Canvas, direction, direction).Lasting(SlideSeconds, Ease.OutQuad);
}
