/*
 * Collects events in a queue from which a test takes them in order. They arrive either through
 * Hear, called in process, or through Read, which follows the stream of a server in the
 * background; both pass them to Add. Last lets a later connection resume.
 */
using System.Text.Json;
using System.Threading.Channels;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>A device that receives events, in process or over HTTP.</summary>
internal sealed class EventListener : IAsyncDisposable
{
    private readonly Channel<(string Uuid, string Event)> heard = Channel.CreateUnbounded<(string, string)>();

    public IDisposable? End { get; set; }

    /// <summary>The last event, from which the next connection goes on.</summary>
    public long Last { get; private set; }

    /// <summary>The names of all events since the last call.</summary>
    public IEnumerable<string> All
    {
        // Doesn't wait, and takes events out only while the result is enumerated.
        get
        {
            while (heard.Reader.TryRead(out var one))
                yield return one.Event;
        }
    }

    public void Hear(ServiceEvent one)
    {
        Last = one.Id;
        Add(one.ToJson());
    }

    /// <summary>
    /// Waits for an event that is still to come, but fails after ten seconds instead of hanging.
    /// </summary>
    public async Task<(string Uuid, string Event)> Next() => await heard.Reader.ReadAsync().AsTask().WaitAsync(TimeSpan.FromSeconds(10));

    /// <summary>Reads the stream of a server, line by line.</summary>
    public async Task<IDisposable> Read(string address, long? last)
    {
        var client = new HttpClient();
        if (last is not null)
            client.DefaultRequestHeaders.Add("Last-Event-ID", $"{last}");
        // The stream stays open, so waiting for the whole body would not return.
        var reply = await client.GetAsync(address, HttpCompletionOption.ResponseHeadersRead);
        Assert.Equal("text/event-stream", $"{reply.Content.Headers.ContentType}");
        Assert.Equal(["no"], reply.Headers.GetValues("X-Accel-Buffering"));
        var lines = new StreamReader(await reply.Content.ReadAsStreamAsync());
        // Runs on while the test acts, until the stream ends or the returned client is disposed.
        _ = Task.Run(async () =>
        {
            while (await lines.ReadLineAsync() is { } line)
            {
                if (line.StartsWith("id: "))
                    Last = long.Parse(line["id: ".Length..]);
                if (line.StartsWith("data: "))
                    Add(line["data: ".Length..]);
            }
        });
        return client;
    }

    public ValueTask DisposeAsync()
    {
        End?.Dispose();
        return ValueTask.CompletedTask;
    }

    /// <summary>
    /// Checks the timestamp before the event is queued. The queue has no limit, so writing never
    /// waits.
    /// </summary>
    private void Add(string json)
    {
        var one = JsonDocument.Parse(json).RootElement;
        Assert.True(one.GetProperty("timestamp").TryGetDateTime(out _));
        heard.Writer.TryWrite((one.GetProperty("uuid").GetString()!, one.GetProperty("event").GetString()!));
    }
}
