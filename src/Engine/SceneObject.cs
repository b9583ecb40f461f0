namespace Tavorin.Nimbrel.Engine;

/// <summary>A node of the scene's tree. Its components decide what it is and does.</summary>
public sealed partial class SceneObject : IScenePart
{
    private readonly List<SceneObject> children = [];
    private readonly List<Component> components = [];
    private bool active = true;

    public SceneObject(string name = "", SceneObject? parent = null)
    {
        Name = name;
        if (parent is not null)
            Parent = parent;
    }

    SceneObject IScenePart.Object => this;

    public string Name { get; set; }

    /// <summary>False from the moment the object is destroyed. Its components may be told only at the end of the frame.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>Whether the object survives a change of scene.</summary>
    public bool SurvivesSceneChange { get; set; }

    public IReadOnlyList<SceneObject> Children => children;

    public IReadOnlyList<Component> Components => components;

    /// <summary>The object's own switch. <see cref="IsActive"/> also counts those of its parents.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value)
                return;
            active = value;
            Parent?.RequestLayout();
            Refresh();
        }
    }

    /// <summary>Active itself, with all its parents, and part of the scene.</summary>
    public bool IsActive { get; private set; }

    /// <summary>The object above this one. A new parent takes it as its last child, and it keeps its place relative to the parent.</summary>
    public SceneObject? Parent
    {
        get;
        set
        {
            if (field == value)
                return;
            for (var above = value; above is not null; above = above.Parent)
            {
                if (above == this)
                    throw new InvalidOperationException($"\"{Name}\" cannot become part of itself.");
            }
            field?.Forget(this);
            field = value;
            value?.Take(this);
            Refresh();
        }
    }

    /// <summary>The place among the siblings; 0 is the first, which is drawn below the others.</summary>
    public int SiblingIndex
    {
        get => Parent?.children.IndexOf(this) ?? 0;
        set
        {
            if (Parent is not { } parent)
                return;
            parent.children.Remove(this);
            parent.children.Insert(Math.Clamp(value, 0, parent.children.Count), this);
            parent.ChildrenChanged();
        }
    }

    internal bool IsRoot { get; init; }

    internal bool IsWithinDestroyed => !IsAlive || Parent?.IsWithinDestroyed == true;

    public T Add<T>()
        where T : Component, new() => Add(new T());

    public T Add<T>(T component)
        where T : Component
    {
        components.Add(component);
        component.AddTo(this);
        RequestLayout();
        return component;
    }

    /// <summary>This object's component of a type or interface, if it has one.</summary>
    public T? Get<T>()
        where T : class
    {
        foreach (var component in components)
        {
            if (component is T found)
                return found;
        }
        return null;
    }

    public T GetOrAdd<T>()
        where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>The nearest component of a type, on this object or above it.</summary>
    public T? FindAbove<T>()
        where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
        {
            if (at.Get<T>() is { } found)
                return found;
        }
        return null;
    }

    /// <summary>All components of a type on this object and below it, in tree order, inactive ones too.</summary>
    public IEnumerable<T> FindAll<T>()
        where T : class => FindAll<T>(part => part.children.ToArray());

    /// <summary>As <see cref="FindAll{T}()"/>, but in the order of drawing.</summary>
    internal IEnumerable<T> FindAllAsDrawn<T>()
        where T : class => FindAll<T>(part => part.ChildrenAsDrawn);

    public T? Find<T>()
        where T : class => FindAll<T>().FirstOrDefault();

    public SceneObject? FindNamed(string name) =>
        Name == name ? this : children.Select(child => child.FindNamed(name)).FirstOrDefault(found => found is not null);

    public void MoveToFront() => SiblingIndex = int.MaxValue;

    public void MoveToBack() => SiblingIndex = 0;

    /// <summary>
    /// Takes the object out of the scene at once: it counts as missing and takes no room. Its components are told at
    /// the end of the frame, so a component that destroys its object can finish its own step.
    /// </summary>
    public void Destroy()
    {
        if (!IsAlive)
            return;
        MarkDestroyed();
        Parent = null;
        GameLoop.Current.Scene.EndLater(this);
    }

    /// <summary>Destroys the object with all its callbacks before the next line.</summary>
    public void DestroyNow()
    {
        Destroy();
        End();
    }

    public void DestroyChildren()
    {
        foreach (var child in children.ToArray())
            child.Destroy();
    }

    internal void Remove(Component component)
    {
        if (!components.Remove(component))
            return;
        component.End();
        RequestLayout();
    }

    internal void End()
    {
        foreach (var child in children.ToArray())
            child.End();
        foreach (var component in components.ToArray())
            component.End();
    }

    /// <summary>Brings <see cref="IsActive"/> up to date for this object and all below it.</summary>
    internal void Refresh()
    {
        var now = active && IsAlive && (Parent?.IsActive ?? IsRoot);
        if (now == IsActive)
            return;
        IsActive = now;
        foreach (var component in components.ToArray())
            component.Refresh();
        foreach (var child in children.ToArray())
            child.Refresh();
        Parent?.ChildrenChanged();
    }

    private void MarkDestroyed()
    {
        IsAlive = false;
        foreach (var child in children)
            child.MarkDestroyed();
    }

    private void Take(SceneObject child)
    {
        children.Add(child);
        ChildrenChanged();
    }

    private void Forget(SceneObject child)
    {
        children.Remove(child);
        ChildrenChanged();
    }

    private void ChildrenChanged()
    {
        drawnOrder = null;
        Changed();
        RequestLayout();
    }

    private IEnumerable<T> FindAll<T>(Func<SceneObject, IReadOnlyList<SceneObject>> childrenOf)
        where T : class
    {
        foreach (var component in components.ToArray())
        {
            if (component is T found)
                yield return found;
        }
        foreach (var child in childrenOf(this))
        {
            foreach (var found in child.FindAll<T>(childrenOf))
                yield return found;
        }
    }
}
