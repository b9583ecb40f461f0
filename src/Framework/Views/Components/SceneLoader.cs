using Tavorin.Nimbrel.Logging;

namespace Tavorin.Nimbrel.Views.Components;

/// <summary>
/// Loads a scene that belongs to a screen, and lies behind its content. The screen is shown when the scene is there, or when it couldn't be loaded.
/// The scene is removed after the screen has been hidden.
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
                scene = await load();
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

    protected override void Created() => Object.Get<View>()!.OnVisualHideComplete += _ => scene?.Destroy();
}
