using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.Json.Nodes;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// What the operator of the service tells all apps, such as that it is being repaired. The file "notices.json" in its folder is read
/// anew each time, so that it can be changed at any time. What it leaves out has its usual value.
/// </summary>
internal sealed class Notices(string folder)
{
    private const string FileName = "notices.json";

    private readonly string path = Path.Combine(folder, FileName);
    private readonly JsonNode usual = JsonNode.Parse(Packaged.Text("service/" + FileName))!;
    private readonly ConcurrentDictionary<string, JsonNode> last = new();

    public T Get<T>(string part)
    {
        try
        {
            var said = Complete((File.Exists(path) ? JsonNode.Parse(File.ReadAllBytes(path)) : null)?[part], usual[part])!;
            var notice = Read<T>(said);
            last[part] = said;
            return notice;
        }
        // The last of these means that the file has a list in place of an object.
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException or InvalidOperationException)
        {
            Log.Warning($"{path} can't be read, so what it said before of \"{part}\" still holds: {error.Message}");
            return Read<T>(last.GetValueOrDefault(part) ?? usual[part]!);
        }
    }

    private static T Read<T>(JsonNode notice) => (T)RecordJson.Read(JsonSerializer.SerializeToUtf8Bytes(notice), typeof(T))!;

    /// <summary>Adds the usual values to what the file says. A list in the file replaces the usual one as a whole.</summary>
    private static JsonNode? Complete(JsonNode? said, JsonNode? usual)
    {
        if (said is not JsonObject changes || usual is not JsonObject others)
            return said ?? usual;
        var all = (JsonObject)others.DeepClone();
        foreach (var (name, value) in changes)
            all[name] = Complete(value, others[name])?.DeepClone();
        return all;
    }
}
