using System.Globalization;
using System.Text.Json;

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>
/// Small settings by key: whole numbers, numbers and texts. Each change is saved at once.
/// A damaged file is put aside, and one that cannot be opened or written is reported: the app runs on either way.
/// </summary>
public sealed class Preferences
{
    private static readonly JsonSerializerOptions Readable = new() { WriteIndented = true };

    private readonly SortedDictionary<string, string> values;
    private readonly string? path;
    private readonly SavedFile? file;

    /// <summary>Preferences that end with the process, for tests and tools.</summary>
    public Preferences() => values = new(StringComparer.Ordinal);

    /// <summary>Blocks for two seconds if another program has the file to itself, so it is made before the window opens.</summary>
    public Preferences(string path)
    {
        (this.path, file) = (path, new SavedFile(path));
        values = new(Read(file), StringComparer.Ordinal);
    }

    public bool Has(string key) => values.ContainsKey(key);

    /// <summary>The stored value, or the other one if nothing of this type is stored.</summary>
    public T Get<T>(string key, T otherwise)
        where T : IParsable<T> =>
        values.TryGetValue(key, out var text) && T.TryParse(text, CultureInfo.InvariantCulture, out var value) ? value : otherwise;

    public void Set<T>(string key, T value)
        where T : IParsable<T>
    {
        var text = Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";
        if (values.TryGetValue(key, out var stored) && stored == text)
            return;
        values[key] = text;
        Save();
    }

    public void Remove(string key)
    {
        if (values.Remove(key))
            Save();
    }

    private Dictionary<string, string> Read(SavedFile saved)
    {
        try
        {
            return saved.ReadWhenFree() is { } content ? Read(saved, content) : [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The preferences in {path} cannot be read, so this run starts without them, and saves none: {error.Message}");
        }
        return [];
    }

    private static Dictionary<string, string> Read(SavedFile saved, byte[] content)
    {
        try
        {
            return JsonSerializer.Deserialize<Dictionary<string, string>>(content) ?? [];
        }
        catch (JsonException error)
        {
            Log.Warning($"The preferences were damaged and start anew; what was left of them is in {saved.PutAside()}. {error.Message}");
            return [];
        }
    }

    private void Save()
    {
        try
        {
            file?.Write(JsonSerializer.SerializeToUtf8Bytes(values, Readable));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The preferences cannot be saved to {path}, so they last for this run only: {error.Message}");
        }
    }
}
