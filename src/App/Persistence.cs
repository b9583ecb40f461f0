using System.Text.Encodings.Web;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App;

/// <summary>
/// One value in a file of its own, with a label that tells how it is laid out. A file with another label, or one that can't be read,
/// counts as none.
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

    /// <summary>Null while nothing is stored.</summary>
    public T? Load()
    {
        try
        {
            var text = File.Exists(path) ? File.ReadAllText(path) : "";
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

    /// <exception cref="IOException">The file can't be written.</exception>
    public void Save(T value) =>
        WholeFile.Write(path, JsonSerializer.SerializeToUtf8Bytes(new PersistenceDto(version, JsonSerializer.Serialize(value, Format)), Format));

    /// <summary>For what people can do without. On a full disk it is forgotten when the app ends, and the log tells why.</summary>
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

    /// <summary>What the file holds: the value is JSON within JSON, so that its label can be read whatever it is.</summary>
    private sealed record PersistenceDto(string? Version, string? Json);
}
