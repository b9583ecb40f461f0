using Tavorin.Nimbrel.Logging;

namespace Tavorin.Nimbrel.Views.Components;

/// <summary>
/// Loads a scene that belongs to a screen, and lies behind its content. The screen is shown when the scene is there, or when it couldn't be loaded.
/// The scene is hidden while another screen covers this one, and removed after this one has closed.
/// </summary>
/// <param name="load">Makes the scene.</param>
public sealed class SceneLoader(Func<Task<SceneObject>> load) : Component, IViewLoader
{
    private SceneObject? scene;

    public void Load(View view, Action loadComplete)
    {
        LoadScene().Forget();

        async Task LoadScene()
        {
            try
            {
                var loaded = await load();
                // The screen may have been opened once more meanwhile.
                scene?.Destroy();
                scene = loaded;
                if (!IsAlive)
                {
                    scene.Destroy();
                    return;
                }
                scene.Parent = Object;
                scene.MoveToBack();
            }
            catch (Exception error) when (IsAlive)
            {
                Failures.Report(error);
            }
            loadComplete();
        }
    }

    protected override void Created()
    {
        var view = Object.Get<View>()!;
        view.OnVisualShow += () => scene?.Shown();
        view.OnVisualHideComplete += _ =>
        {
            if (view.IsCovered)
                scene?.Hidden();
            else
                scene?.Destroy();
        };
    }
}
