/*
 * Keeps instances by scope id and then by exact type; constructing a Scope calls Start to open its
 * entry, and disposing it calls End to drop it.
 */
namespace Tavorin.Nimbrel.Container;

/// <summary>The open scopes, oldest first, each with at most one instance of a type.</summary>
internal sealed class DependencyStack
{
    private readonly OrderedDictionary<string, Dictionary<Type, object?>> scopes = [];

    /// <summary>
    /// The constructor of Scope calls back into Start, so the field initialiser must have made the
    /// dictionary by now; "Main" becomes its first entry.
    /// </summary>
    public DependencyStack() => Main = new Scope(this, "Main");

    public Scope Main { get; }

    public void Start(string id)
    {
        Log.Info($"Starting DI Scope {id}");
        if (!scopes.TryAdd(id, []))
            throw new ArgumentException($"Scope with id {id} already exists!");
    }

    public void End(string id)
    {
        if (!scopes.Remove(id, out var instances))
            throw NotOpen(id);
        Log.Info($"Ending DI Scope {id}");
        // The scope is already removed here, so a Dispose that looks something up no longer finds
        // this scope's instances. Distinct makes an object registered under two types be disposed
        // once.
        foreach (var instance in instances.Values.Reverse().OfType<IDisposable>().Distinct())
            instance.Dispose();
    }

    public void Register(Type type, object? instance, string scopeId)
    {
        if (!scopes.TryGetValue(scopeId, out var instances))
            throw NotOpen(scopeId);
        if (!instances.TryAdd(type, instance))
            throw new InvalidOperationException($"Injector Already contains an instance for type {type.FullName}");
    }

    public object? Get(Type type)
    {
        foreach (var instances in scopes.Values.Reverse())
        {
            // TryGetValue decides, not a null test, so a registered null ends the search.
            if (instances.TryGetValue(type, out var instance))
                return instance;
        }
        throw new InvalidOperationException($"Injector does not contain an instance for requested type {type.FullName}");
    }

    private static ArgumentException NotOpen(string id) => new($"Scope with id {id} doesn't exists!");
}
