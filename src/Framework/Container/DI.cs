using System.Reflection;

namespace Tavorin.Nimbrel.Container;

/// <summary>
/// Finds the app's long-lived objects, each by exactly the type it was registered under.
/// The scope "Main" is always open. Newer scopes are searched before it, and can hide what it holds.
/// </summary>
public static class DI
{
    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    private static readonly PerLoop<DependencyStack> Stack = new(() => new DependencyStack());

    /// <summary>Registers an instance in "Main" under the type named at the call, often an interface.</summary>
    public static void Register<TSpecific>(TSpecific instance) => Register(instance, Stack.Current.Main);

    public static void Register<TGeneric, TSpecific>(TSpecific instance)
        where TSpecific : TGeneric => Register<TGeneric>(instance);

    public static void Register<TSpecific>(TSpecific instance, Scope scope) =>
        Stack.Current.Register(typeof(TSpecific), instance, scope.Id);

    /// <summary>The instance of the newest scope that knows the type; null is a valid answer if null was registered.</summary>
    public static T Get<T>() => (T)Stack.Current.Get(typeof(T))!;

    /// <summary>
    /// Fills the members marked with <see cref="InjectAttribute"/> that <typeparamref name="T"/> can see.
    /// T is the declared type at the call: a base class with private marked fields injects them in its own constructor.
    /// </summary>
    public static T Inject<T>(T thing)
        where T : class
    {
        foreach (var field in typeof(T).GetFields(Members).Where(IsMarked))
            field.SetValue(thing, Stack.Current.Get(field.FieldType));
        foreach (var property in typeof(T).GetProperties(Members).Where(IsMarked))
            typeof(T).GetField($"<{property.Name}>k__BackingField", Members)?.SetValue(thing, Stack.Current.Get(property.PropertyType));
        return thing;
    }

    /// <summary>Opens a scope that is searched first, until it is disposed.</summary>
    public static Scope StartScope(string scopeId) => new(Stack.Current, scopeId);

    private static bool IsMarked(MemberInfo member) => member.IsDefined(typeof(InjectAttribute));
}
