namespace Tavorin.Nimbrel.Collections;

/// <summary>An entry of a list that is searched by key.</summary>
public sealed class SerializableKeyValue<T>
{
    public string Key { get; set; } = "";

    public T? Value { get; set; }
}

public static class SerializableKeyValueExtensions
{
    /// <summary>The first entry with exactly this key; null if there is none. An empty key finds nothing.</summary>
    public static SerializableKeyValue<T>? Get<T>(this IEnumerable<SerializableKeyValue<T>> keyVals, string? id) =>
        string.IsNullOrEmpty(id) ? null : keyVals.FirstOrDefault(entry => entry.Key == id);

    public static T? GetVal<T>(this IEnumerable<SerializableKeyValue<T>> keyVals, string? id) =>
        keyVals.Get(id) is { } found ? found.Value : default;
}
