using System.Globalization;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>Sends one device its events as server-sent events, for as long as it is connected.</summary>
internal sealed class EventStream
{
    /// <summary>After so long without an event, a comment is sent. Only writing shows whether the device is gone.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(15);

    /// <summary>
    /// The events that are still to be sent, by what has happened. Only the last of each kind counts, so a device that reads slowly doesn't fill the
    /// memory.
    /// </summary>
    private readonly Dictionary<string, ServiceEvent> waiting = [];
    private readonly SemaphoreSlim news = new(0);

    public static async Task Send(HttpContext context, ZorvikService service)
    {
        var pushToken = Routes.PathOf(context.Request).Split("/message/events/") is [_, var text] ? Uri.UnescapeDataString(text) : "";
        if (pushToken.Length == 0)
        {
            context.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        string? known = context.Request.Headers["Last-Event-ID"];
        // If the device sends something that is no number, it may have missed any event.
        var last = string.IsNullOrEmpty(known) ? service.FindLastEvent() : long.TryParse(known, CultureInfo.InvariantCulture, out var id) ? id : 0;
        var events = new EventStream();
        using var listening = service.Listen(pushToken, last, events.Add);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(
            context.RequestAborted, context.RequestServices.GetRequiredService<IHostApplicationLifetime>().ApplicationStopping);
        context.Response.ContentType = "text/event-stream";
        context.Response.Headers.CacheControl = "no-store";
        // Otherwise, a proxy such as nginx holds events back until it has some kilobytes of them.
        context.Response.Headers["X-Accel-Buffering"] = "no";
        long? user = null;
        try
        {
            // With this id, a device that loses the connection before the first event can still ask for what it has missed.
            await Write($"id: {last}\n\n");
            while (true)
            {
                // A new device has no user until its first request that contains the push token.
                user ??= service.FindUserAt(pushToken);
                Routes.ShareOf(context)?.GiveTo(Routes.SenderOf(context.Request) ?? "", user ?? 0);
                var next = await events.TakeAll(end.Token);
                await Write(next.Count == 0 ? ":\n\n" : string.Concat(next.Select(one => $"id: {one.Id}\ndata: {one.ToJson()}\n\n")));
            }
        }
        catch (OperationCanceledException)
        {
            // The device has disconnected, or the server is stopping.
        }

        async Task Write(string text)
        {
            await context.Response.WriteAsync(text, end.Token);
            await context.Response.Body.FlushAsync(end.Token);
        }
    }

    internal void Add(ServiceEvent one)
    {
        lock (waiting)
        {
            if (waiting.Count == 0)
                news.Release();
            waiting[one.Event] = one;
        }
    }

    /// <summary>The next events, in their order; none after a long silence.</summary>
    internal async Task<IReadOnlyList<ServiceEvent>> TakeAll(CancellationToken ct)
    {
        await news.WaitAsync(LongestSilence, ct);
        lock (waiting)
        {
            ServiceEvent[] all = [.. waiting.Values.OrderBy(one => one.Id)];
            waiting.Clear();
            return all;
        }
    }
}
