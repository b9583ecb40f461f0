namespace Tavorin.Nimbrel.Views;

/// <summary>What a screen is given when it is opened.</summary>
public sealed class ViewData
{
    public Dictionary<string, object?> Metadata { get; } = [];

    public ViewData SetMeta(string key, object? value)
    {
        Metadata[key] = value;
        return this;
    }

    /// <summary>The value under a key; the fallback when there is none. A value of another type is an error.</summary>
    public T? GetMeta<T>(string key, T? fallback = default) =>
        !Metadata.TryGetValue(key, out var value) ? fallback : value is null ? default : (T)value;
}
