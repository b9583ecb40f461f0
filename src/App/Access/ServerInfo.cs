using System.Text.Json.Nodes;
using Tavorin.Nimbrel.Engine.Net;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.App.Access;

/// <summary>
/// What a file on the web says about the servers, such as while they are closed. It can say something else to each version of the app:
/// <c>{"serverStatus": {"type": "live", "status": {"2.1.0": {…}, "default": {"status": "Maintenance", "message": "Back at noon"}}}}</c>
/// </summary>
/// <param name="Status">Whether the servers are open.</param>
/// <param name="Message">A text for the user.</param>
/// <param name="BasePath">The backend's address.</param>
/// <param name="JsonPath">The address of a further file.</param>
public sealed record ServerInfo(ServerStatus Status, string? Message, string? BasePath = null, string? JsonPath = null)
{
    public static readonly ServerInfo Empty = new(ServerStatus.Undetermined, "The server status has not been fetched");
    public static readonly ServerInfo InvalidJson = new(ServerStatus.Undetermined, "Server status json has invalid format");

    private static readonly JsonNodeOptions AnyCase = new() { PropertyNameCaseInsensitive = true };

    /// <summary>The name of the servers that the file is about.</summary>
    public string? Environment { get; init; } = "unknown";

    /// <summary>Reads the file at an address. It never fails: the status tells why there is none.</summary>
    public static async Task<ServerInfo> Get(string infoPath, Web web, CancellationToken ct)
    {
        if (IsLocalHost(infoPath))
            return new ServerInfo(ServerStatus.Ok, "Ok");
        try
        {
            Log.Info($"Getting server status json from '{infoPath}'");
            return Read(await web.Text(infoPath, ct));
        }
        catch (DownloadException error)
        {
            Log.Exception(error);
            return new ServerInfo(ServerStatus.InfoUnreachable, "No server status found");
        }
        catch (Exception error)
        {
            Log.Exception(error);
            return InvalidJson;
        }
    }

    /// <summary>Whether an address is on this machine, where a developer's own server is always open.</summary>
    public static bool IsLocalHost(string infoPath) => Web.IsAddress(infoPath, out var address) && address.Host == "localhost";

    private static ServerInfo Read(string text)
    {
        if (JsonNode.Parse(text, AnyCase)?["serverStatus"] is not JsonObject servers || servers["status"] is not JsonObject versions)
            return InvalidJson;
        if ((versions[AppVersion.Text] as JsonObject ?? versions["default"] as JsonObject) is not { } info)
            return InvalidJson;
        return new ServerInfo(
            Enum.Parse<ServerStatus>($"{info["status"] ?? "Undetermined"}", ignoreCase: true),
            (string?)info["message"],
            (string?)info["basePath"],
            (string?)info["jsonPath"])
        {
            Environment = (string?)servers["type"],
        };
    }

    public override string ToString() => $"{Environment}-server ({Status})\n{Message}\nurl: {BasePath}";
}
