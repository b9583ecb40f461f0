namespace Tavorin.Nimbrel.Views;

/// <summary>
/// A set of screen templates. A screen class that builds itself needs no entry: the set holds what differs,
/// and asks the set it is based on for the rest.
/// </summary>
public class ViewContainer(ViewContainer? baseContainer = null)
{
    private readonly Dictionary<Type, Func<SceneObject>> templates = [];

    /// <summary>Names the template of a screen class, or of the interface that journeys open it by.</summary>
    public ViewContainer Add<T>(Func<SceneObject> template)
        where T : IView
    {
        templates.Add(typeof(T), template);
        return this;
    }

    public ViewContainer Add<T, TScreen>()
        where T : IView
        where TScreen : Screen, T, new() => Add<T>(Screen.Template<TScreen>);

    public Func<SceneObject> GetTemplate(Type type)
    {
        if (!type.IsAssignableTo(typeof(IView)))
            throw new InvalidOperationException($"{type} is an invalid type");
        return Find(type) ?? Screen.TemplateOf(type) ?? throw new InvalidOperationException($"Template not found for type {type}");
    }

    private Func<SceneObject>? Find(Type type) => templates.GetValueOrDefault(type) ?? baseContainer?.Find(type);
}
