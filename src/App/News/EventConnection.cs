using System.Text.Json;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.News;

/// <summary>
/// How a server tells of events: as server-sent events. After a lost connection it asks for those that it has missed.
/// </summary>
/// <param name="settings">Where the backend is.</param>
/// <param name="handler">The way there.</param>
public sealed class EventConnection(Configuration settings, HttpMessageHandler handler)
{
    /// <summary>The server says something every 15 s, if only that it is still there.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(25);

    private readonly HttpClient client = new(handler) { Timeout = TimeSpan.FromSeconds(30) };
    private string lastId = "";

    /// <summary>Ends, well or badly, when the connection is lost.</summary>
    public async Task Listen(string pushToken, Action<IReadOnlyDictionary<string, string>> tell, CancellationToken ct)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, $"{settings.BasePath}/message/events/{Uri.EscapeDataString(pushToken)}");
        if (lastId.Length > 0)
            request.Headers.TryAddWithoutValidation("Last-Event-ID", lastId);
        using var reply = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, ct);
        reply.EnsureSuccessStatusCode();
        Log.Info($"[{nameof(EventConnection)}] The connection is open");

        // The framework's parser keeps quiet about comments, which alone tell a silent connection from a lost one.
        using var lines = new StreamReader(await reply.Content.ReadAsStreamAsync(ct));
        while (await lines.ReadLineAsync(ct).AsTask().WaitAsync(LongestSilence, ct) is { } line)
        {
            if (line.StartsWith("id: ", StringComparison.Ordinal))
                lastId = line["id: ".Length..];
            else if (line.StartsWith("data: ", StringComparison.Ordinal))
                tell(Read(line["data: ".Length..]));
        }
    }

    /// <summary>What can't be read says nothing.</summary>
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
