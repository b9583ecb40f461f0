using System.Text.Json;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.News;

/// <summary>Receives a server's events, as server-sent events. After a lost connection, it asks for those that it has missed.</summary>
/// <param name="settings">Holds the backend's address.</param>
/// <param name="handler">Sends the request.</param>
public sealed class EventConnection(Configuration settings, HttpMessageHandler handler)
{
    /// <summary>The server sends something every 15 s, if only a comment. After a longer silence, the connection counts as lost.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(25);

    private readonly HttpClient client = new(handler) { Timeout = TimeSpan.FromSeconds(30) };
    private string lastId = "";

    /// <summary>Reports the events. Returns or fails when the connection is lost.</summary>
    public async Task Listen(string pushToken, Action<IReadOnlyDictionary<string, string>> tell, CancellationToken ct)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, $"{settings.BasePath}/message/events/{Uri.EscapeDataString(pushToken)}");
        if (lastId.Length > 0)
            request.Headers.TryAddWithoutValidation("Last-Event-ID", lastId);
        using var reply = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, ct);
        reply.EnsureSuccessStatusCode();
        Log.Info($"[{nameof(EventConnection)}] The connection is open");

        // The framework's parser for events hides the comments that the server
        // sends. Without them, a connection without events looks like a lost one.
        using var lines = new StreamReader(await reply.Content.ReadAsStreamAsync(ct));
        while (await lines.ReadLineAsync(ct).AsTask().WaitAsync(LongestSilence, ct) is { } line)
        {
            if (line.StartsWith("id: ", StringComparison.Ordinal))
                lastId = line["id: ".Length..];
            else if (line.StartsWith("data: ", StringComparison.Ordinal))
                tell(Read(line["data: ".Length..]));
        }
    }

    /// <summary>Data that can't be read gives an event without entries.</summary>
    private static Dictionary<string, string> Read(string json)
    {
        try
        {
            return JsonSerializer.Deserialize<Dictionary<string, string>>(json) ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}
