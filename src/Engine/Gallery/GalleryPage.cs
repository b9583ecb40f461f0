using System.Numerics;
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Text;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>A screen or widget in one named state, such as "dialog/yes-no".</summary>
/// <param name="Name">Lower case, the subject first; a slash makes a folder of pictures.</param>
/// <param name="Build">Puts the page into the scene's root, which is as large as the window. The page may go on working after that.</param>
public sealed partial record GalleryPage(string Name, Func<SceneObject, Task> Build)
{
    public static readonly Vector2 WindowSize = new(1280, 720);

    public GalleryPage(string name, Action<SceneObject> build)
        : this(name, root =>
        {
            build(root);
            return Task.CompletedTask;
        })
    {
    }

    /// <summary>How long the page moves before its picture is taken.</summary>
    public double Seconds { get; init; } = 1;

    /// <summary>Begins the page; a failure goes to the log.</summary>
    public void Show(Scene scene)
    {
        Started().Forget();

        async Task Started() => await Build(scene.Root);
    }

    /// <summary>Draws the page into a PNG file, on a clock moved by hand. Throws if the page has logged an error.</summary>
    public void WritePicture(string path, Vector2? size = null, double? seconds = null) =>
        Look(size, seconds, scene => SceneDrawing.WritePicture(scene, path));

    /// <summary>Searches the page's scene, for instance for texts that are hard to read.</summary>
    public T Find<T>(Func<Scene, T> search, Vector2? size = null, double? seconds = null)
    {
        T found = default!;
        Look(size, seconds, scene => found = search(scene));
        return found;
    }

    private void Look(Vector2? size, double? seconds, Action<Scene> look)
    {
        var errors = new List<string>();
        using var listening = Log.Listen(entry =>
        {
            if (entry.Level == LogLevel.Error)
                errors.Add(entry.Message);
        });
        using var loop = new GameLoop(new ManualTime());
        loop.Scene.Root.Size = size ?? WindowSize;
        Show(loop.Scene);
        loop.Step(seconds ?? Seconds);
        look(loop.Scene);
        errors.AddRange(loop.Scene.Root.FindAll<Label>()
            .Where(label => label is { IsActive: true, HasMarkup: true } && LooksLikeKey().IsMatch(label.Text))
            .Select(label => $"There is no text for the key \"{label.Text}\"."));
        if (errors.Count > 0)
            throw new InvalidOperationException($"The page \"{Name}\" has errors:\n{string.Join('\n', errors)}");
    }

    /// <summary>Matches text keys, such as "btn.cancel". A page that shows a name like that shows it without markup.</summary>
    [GeneratedRegex(@"^[a-z][a-z0-9_-]*(\.[A-Za-z0-9_-]+)+$")]
    private static partial Regex LooksLikeKey();
}
