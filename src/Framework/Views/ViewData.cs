namespace Tavorin.Nimbrel.Views;

/// <summary>The data with which a screen is opened.</summary>
public sealed class ViewData
{
    public Dictionary<string, object?> Metadata { get; } = [];

    public ViewData SetMeta(string key, object? value)
    {
        Metadata[key] = value;
        return this;
    }

    /// <summary>The value of a key, or the fallback if there is none. A value of another type throws an exception.</summary>
    public T? GetMeta<T>(string key, T? fallback = default) =>
        !Metadata.TryGetValue(key, out var value) ? fallback : value is null ? default : (T)value;
}
