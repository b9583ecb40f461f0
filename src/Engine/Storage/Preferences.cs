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

    private readonly SortedDictionary<string, string> values = new(StringComparer.Ordinal);
    private readonly string? path;
    private readonly SavedFile? file;

    /// <summary>Preferences that end with the process, for tests and tools.</summary>
    public Preferences()
    {
    }

    /// <summary>Blocks for two seconds if another program has the file to itself, so it is made before the window opens.</summary>
    public Preferences(string path)
    {
        (this.path, file) = (path, new SavedFile(path));
        Load(file.ReadWhenFree);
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

    /// <summary>Adds what is in the file. If this run has changed a value already, that one holds.</summary>
    private void Load(Func<byte[]?> read)
    {
        try
        {
            foreach (var (key, value) in read() is { } content ? Parse(content) : [])
                values.TryAdd(key, value);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The preferences in {path} cannot be read, so this run goes on without them: {error.Message}");
        }
    }

    private Dictionary<string, string> Parse(byte[] content)
    {
        try
        {
            return JsonSerializer.Deserialize<Dictionary<string, string>>(content) ?? [];
        }
        catch (JsonException error)
        {
            Log.Warning($"The preferences were damaged and start anew; what was left of them is in {file!.PutAside()}. {error.Message}");
            return [];
        }
    }

    private void Save()
    {
        if (file is null)
            return;
        // Another program had the file to itself until now.
        if (!file.IsKnown)
            Load(file.Read);
        try
        {
            file.Write(JsonSerializer.SerializeToUtf8Bytes(values, Readable));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The preferences cannot be saved to {path}, so they last for this run only: {error.Message}");
        }
    }
}
