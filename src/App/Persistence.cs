using System.Text.Encodings.Web;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App;

/// <summary>
/// Saves one value in a file of its own, with the version of its format. A
/// file with another version, or one that can't be read, counts as empty.
/// </summary>
public sealed class Persistence<T>(string path, string version)
    where T : class
{
    private static readonly JsonSerializerOptions Format = new()
    {
        IncludeFields = true,
        PropertyNameCaseInsensitive = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    private readonly SavedFile file = new(path);

    /// <summary>Null if nothing is saved.</summary>
    public T? Load()
    {
        try
        {
            var text = file.Read() ?? [];
            if (text.Length == 0)
                return Nothing("File was empty");
            var stored = JsonSerializer.Deserialize<PersistenceDto>(text, Format) ?? throw new JsonException("The file holds nothing.");
            if (stored.Version != version)
                return Nothing($"Version {version} does not match the version in the file.");
            return string.IsNullOrEmpty(stored.Json)
                ? Nothing("File internal data was empty")
                : JsonSerializer.Deserialize<T>(stored.Json, Format);
        }
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"Something went wrong while loading persistence, returning default. {error.Message}");
            return null;
        }
    }

    /// <exception cref="IOException">The file can't be written, or another program had it to itself when it should be read.</exception>
    public void Save(T value) =>
        file.Write(JsonSerializer.SerializeToUtf8Bytes(new PersistenceDto(version, JsonSerializer.Serialize(value, Format)), Format));

    /// <summary>
    /// Saves data that the user can do without. A failure, such as a full
    /// disk, is only logged, and the data is lost when the app ends.
    /// </summary>
    public void TrySave(T value)
    {
        try
        {
            Save(value);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"{path} can't be written: {error.Message}");
        }
    }

    private static T? Nothing(string reason)
    {
        Log.Warning(reason);
        return null;
    }

    /// <summary>
    /// The content of the file. The value is a JSON text within the JSON,
    /// so that the version can be read even if the value has an old format.
    /// </summary>
    private sealed record PersistenceDto(string? Version, string? Json);
}
