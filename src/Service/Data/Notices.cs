using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// What the operator of the service tells all apps, such as that it is being repaired. The file "notices.json" in its folder can be changed at
/// any time. What it leaves out has its usual value. Each mistake in it is logged once.
/// </summary>
internal sealed class Notices
{
    private const string FileName = "notices.json";

    private static readonly Dictionary<string, Type> Parts = new()
    {
        ["application"] = typeof(ApplicationInfoDTO),
        ["host"] = typeof(HostDTO),
        ["app"] = typeof(AppClientCompatibilityDTO),
        ["plannedUpdates"] = typeof(List<PlannedUpdateDTO>),
        ["startupMessages"] = typeof(List<StartupMessageDTO>),
    };

    private static readonly JsonSerializerOptions Strict =
        new(RecordJson.Default.Options) { UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow };

    private static readonly JsonDocumentOptions Once = HostFile.Lenient with { AllowDuplicateProperties = false };

    private readonly string path;
    private readonly JsonObject usual = JsonNode.Parse(Packaged.Text("service/" + FileName))!.AsObject();
    private readonly Lock gate = new();

    /// <summary>The file as it was read last.</summary>
    private byte[] file = [];

    /// <summary>Why the file can't be opened; null if it can.</summary>
    private string? obstacle;

    /// <summary>What holds at the moment, the file's words and the usual ones together.</summary>
    private readonly Dictionary<string, byte[]> said;

    public Notices(string folder)
    {
        path = Path.Combine(folder, FileName);
        said = Parts.Keys.ToDictionary(part => part, part => Write(usual[part]));
    }

    public T Get<T>(string part)
    {
        lock (gate)
        {
            Refresh();
            return RecordJson.Read<T>(said[part]);
        }
    }

    /// <summary>Reads the file if it has changed.</summary>
    public void Refresh()
    {
        lock (gate)
        {
            try
            {
                var now = File.Exists(path) ? File.ReadAllBytes(path) : [];
                obstacle = null;
                if (now.AsSpan().SequenceEqual(file))
                    return;
                file = now;
                var all = now.Length == 0 ? [] : JsonNode.Parse(HostFile.Read(now), documentOptions: Once) as JsonObject;
                Read(all ?? throw new JsonException("It has to begin with \"{\"."));
            }
            catch (Exception error) when (error is JsonException or InvalidOperationException or IOException or UnauthorizedAccessException)
            {
                if (obstacle != error.Message)
                    Log.Warning($"{path} can't be read, so apps are told nothing new: {Mistake.Locate(error)}");
                obstacle = error.Message;
            }
        }
    }

    private void Read(JsonObject all)
    {
        foreach (var (name, _) in all.Where(part => !Parts.ContainsKey(part.Key)))
            Log.Warning($"{path} has a part \"{name}\", which means nothing. The parts are {string.Join(", ", Parts.Keys)}.");
        foreach (var part in Parts.Keys)
        {
            try
            {
                if (all[part] is JsonArray list && list.Contains(null))
                    throw new JsonException("A list can't contain null.");
                var notice = Write(Complete(all[part], usual[part]));
                RecordJson.Read(notice, Parts[part]);
                said[part] = notice;
                WarnOfNames(part);
                if (part == "host")
                    WarnOfLinks();
            }
            catch (JsonException error)
            {
                var place = part + error.Path?.TrimStart('$');
                Log.Warning($"{path} has a mistake in \"{place}\", so apps are told nothing new of \"{part}\": {Mistake.Explain(error)}");
            }
        }
    }

    /// <summary>Names that mean nothing are passed over, as those from another version are. Most are misspelt.</summary>
    private void WarnOfNames(string part)
    {
        try
        {
            JsonSerializer.Deserialize(said[part], Parts[part], Strict);
        }
        catch (JsonException error)
        {
            Log.Warning($"{path} has a name in \"{part}\" that means nothing: {error.Path?.TrimStart('$', '.')}");
        }
    }

    private void WarnOfLinks()
    {
        var links = RecordJson.Read<HostDTO>(said["host"]).Links ?? [];
        foreach (var (name, address) in links)
        {
            if (!HostDTO.LinkNames.Contains(name))
                Log.Warning($"{path} has a link \"{name}\", which apps don't show. They show {string.Join(", ", HostDTO.LinkNames)}.");
            else if (!Web.IsAddress(address, out _))
                Log.Warning($"{path} has the link \"{address}\", which apps don't show. It has to begin with \"https://\" or \"http://\".");
        }
    }

    private static byte[] Write(JsonNode? notice) => JsonSerializer.SerializeToUtf8Bytes(notice);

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
