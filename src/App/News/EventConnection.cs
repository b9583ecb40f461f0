using System.Runtime.CompilerServices;
using System.Text;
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

    /// <summary>The most bytes of a line. The server's are much shorter, and a line without an end must not fill the memory.</summary>
    private const int LongestLine = 64 * 1024;

    /// <summary>
    /// The most events of one connection. The next one brings the others, after a pause, so that a server can't send them faster than the app
    /// handles them.
    /// </summary>
    private const int MostEvents = 200;

    private readonly HttpClient client = new(handler) { Timeout = TimeSpan.FromSeconds(30) };
    private string lastId = "";

    /// <summary>Reports the events. Returns or fails when the connection is lost, and returns after <see cref="MostEvents"/>.</summary>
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
        await using var stream = await reply.Content.ReadAsStreamAsync(ct);
        var events = 0;
        await foreach (var line in Lines(stream, ct))
        {
            if (line.StartsWith("id: ", StringComparison.Ordinal))
                lastId = line["id: ".Length..];
            if (!line.StartsWith("data: ", StringComparison.Ordinal))
                continue;
            tell(Read(line["data: ".Length..]));
            if (++events == MostEvents)
                return;
        }
    }

    private static async IAsyncEnumerable<string> Lines(Stream stream, [EnumeratorCancellation] CancellationToken ct)
    {
        var bytes = new byte[LongestLine];
        var length = 0;
        while (await stream.ReadAsync(bytes.AsMemory(length), ct).AsTask().WaitAsync(LongestSilence, ct) is > 0 and var added)
        {
            length += added;
            var start = 0;
            for (int end; (end = Array.IndexOf(bytes, (byte)'\n', start, length - start)) >= 0; start = end + 1)
                yield return Encoding.UTF8.GetString(bytes, start, end - start).TrimEnd('\r');
            length -= start;
            Array.Copy(bytes, start, bytes, 0, length);
            if (length == bytes.Length)
                throw new InvalidDataException($"The server has sent an event of more than {LongestLine} bytes.");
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
