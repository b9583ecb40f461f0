namespace Tavorin.Nimbrel.Views;

/// <summary>
/// Says how the screens are made that <see cref="ViewController.OpenView{T}(ViewData?)"/> opens on one form of device. A screen without a template
/// is made by its constructor without arguments.
/// </summary>
public class ViewContainer
{
    private readonly Dictionary<Type, Func<Screen>> templates = [];

    /// <summary>Sets how a screen is made, such as with fewer columns for a phone.</summary>
    public void Add<T>(Func<T> template)
        where T : Screen => templates.Add(typeof(T), template);

    public virtual Func<Screen> GetTemplate(Type type) => FindTemplate(type) ?? (() => (Screen)Activator.CreateInstance(type)!);

    protected Func<Screen>? FindTemplate(Type type) => templates.GetValueOrDefault(type);
}

/// <summary>Has templates only for the screens that differ from those of another set.</summary>
public sealed class ViewContainerOverride(ViewContainer baseContainer) : ViewContainer
{
    public override Func<Screen> GetTemplate(Type type) => FindTemplate(type) ?? baseContainer.GetTemplate(type);
}
