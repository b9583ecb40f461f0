using System.Numerics;

namespace Tavorin.Nimbrel.Engine;

/// <summary>The tree of all scene objects. Everything below <see cref="Root"/> is updated, laid out and drawn.</summary>
public sealed class Scene
{
    private readonly List<Component> starting = [];
    private readonly List<IUpdated> updated = [];
    private readonly List<ILateUpdated> lateUpdated = [];
    private readonly List<SceneObject> ending = [];

    public Scene()
    {
        Root = new SceneObject("scene") { IsRoot = true, Pivot = Vector2.Zero };
        Root.Refresh();
    }

    /// <summary>The window: as large as it is in pixels, its lower left corner is the origin of the world.</summary>
    public SceneObject Root { get; }

    public IEnumerable<T> FindAll<T>()
        where T : class => Root.FindAll<T>();

    public T? Find<T>()
        where T : class => Root.Find<T>();

    /// <summary>Destroys all objects but those that survive a change of scene.</summary>
    public void Change()
    {
        foreach (var child in Root.Children.Where(child => !child.SurvivesSceneChange).ToArray())
            child.Destroy();
    }

    /// <summary>Calls a step of every component, inactive ones too.</summary>
    public void Broadcast(Action<Component> step)
    {
        foreach (var component in FindAll<Component>())
            GameLoop.Guard(() => step(component));
    }

    internal void Update()
    {
        Start();
        ForEach(updated, component => component.Update());
    }

    internal void LateUpdate()
    {
        // Components that updates and tweens have added are drawn in this frame, too.
        Start();
        ForEach(lateUpdated, component => component.LateUpdate());
    }

    internal void Layout() => Root.LayOut();

    internal void EndFrame()
    {
        for (var i = 0; i < ending.Count; i++)
            ending[i].End();
        ending.Clear();
    }

    internal void EndLater(SceneObject destroyed) => ending.Add(destroyed);

    /// <summary>
    /// Destroys all objects. Newer ones come first, since they may use older ones: a journey is cancelled before its screens are gone.
    /// </summary>
    internal void Clear()
    {
        foreach (var child in Root.Children.Reverse().ToArray())
            child.DestroyNow();
        EndFrame();
    }

    /// <summary>Lists an active component for the updates that it wants, or takes it off.</summary>
    internal void Track(Component component, bool active)
    {
        if (active)
            starting.Add(component);
        Track(updated, component, active);
        Track(lateUpdated, component, active);
    }

    private void Start()
    {
        for (var i = 0; i < starting.Count; i++)
            starting[i].Start();
        starting.Clear();
    }

    private static void Track<T>(List<T> list, Component component, bool active)
        where T : class
    {
        if (component is not T turn)
            return;
        if (active)
            list.Add(turn);
        else
            list.Remove(turn);
    }

    /// <summary>
    /// Updates a copy of the list, since components come and go meanwhile. Removed ones are skipped, new ones wait for the next frame.
    /// </summary>
    private static void ForEach<T>(List<T> list, Action<T> turn)
        where T : class
    {
        foreach (var component in list.ToArray())
        {
            if (component is not Component { IsActive: true })
                continue;
            try
            {
                turn(component);
            }
            catch (Exception error)
            {
                Log.Exception(error);
            }
        }
    }
}
